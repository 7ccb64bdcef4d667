import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startForTest } from './engine/testing';

const folder = mkdtempSync(join(tmpdir(), 'velmora-'));
afterAll(() => rmSync(folder, { recursive: true }));

interface Report {
  report_status: string;
  csv_link?: string;
}

test("an interrupted report is generated after a restart, and one that can't be generated is marked as failed", async () => {
  const start = () => startForTest(undefined, join(folder, 'data.db'));
  const { app: stopped, ask: askFirst, signIn } = start();
  const { headers } = await signIn('rajesh', '');
  const period = { garage_id: 1, from: '2024-03-05T00:00:00', to: '2024-03-05T23:59:59' };
  for (const type of ['CUSTOMER', 'NOBODY']) await askFirst('POST analytics/reports/master/detail', { ...period, type }, headers);
  await stopped.close();

  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const { app, ask } = start();
  const finishedReport = (type: string) =>
    vi.waitFor(
      async () => {
        const address = `GET analytics/reports/v3/garage/1?type=${type}_MASTER_DETAIL_REPORT`;
        const [report] = (await ask<{ content: Report[] }>(address, undefined, headers)).body.content;
        expect(report!.report_status).not.toBe('GENERATING');
        return report!;
      },
      { timeout: 50_000, interval: 200 },
    );
  const { report_status, csv_link = '' } = await finishedReport('CUSTOMER');
  expect(report_status).toBe('SUCCESS');
  const { body } = await app.inject({ url: new URL(csv_link).pathname });
  expect(body).toContain('"Customer","Mobile number"');
  expect(await finishedReport('NOBODY')).toMatchObject({ report_status: 'FAIL' });
  expect(logged).toHaveBeenCalledOnce();
  logged.mockRestore();
  await app.close();
});
