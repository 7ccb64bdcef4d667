import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { freePort, stopAll } from '../scripts/lib/processes.mjs';
import { serve } from '../scripts/lib/serve.mjs';
import { startForTest } from './engine/testing';
import { people } from './sample/people';
import { SMALL_SIZES } from './sample/sizes';

// the test runner forgives files that need each other at the moment they are loaded, Node doesn't
test('the service starts, says where it is, and ends when it is told to', { timeout: 60_000 }, async () => {
  const env = { ...process.env, PORT: '0', DATA_FILE: ':memory:' };
  const service = spawn(process.execPath, ['--import', 'tsx', 'local-backend/main.ts'], { env, stdio: ['ignore', 'pipe', 'inherit'] });
  const ended = once(service, 'close');
  const ready = await Promise.race([once(service.stdout, 'data'), ended]);
  expect(String(ready[0])).toContain('Velmora runs on');
  service.kill('SIGTERM');
  expect(await ended).toEqual([0, null]);
});

test('one service works on the data; when it is killed the next one gets in and has it all', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'velmora-'));
  const env = { DATA_FILE: join(folder, 'test.db'), TEST_SWITCHES: '1' };
  const start = async () => serve(await freePort(), { env, quiet: true });
  try {
    await startForTest(SMALL_SIZES, env.DATA_FILE).app.close();
    const first = await start();
    await expect(start()).rejects.toThrow(`Velmora runs on this data already: ${first.address}`);

    const { mobile_number } = people.anita;
    const body = JSON.stringify({ mobile_number, country_phone_code: '91' });
    expect(await fetch(`${first.address}/api/auth/g/otp`, { method: 'POST', body })).toHaveProperty('status', 200);
    first.stop('SIGKILL');
    await first.ended;
    const next = await start();
    expect(await (await fetch(`${next.address}/api/_test/outbox`)).text()).toContain(mobile_number);
  } finally {
    await stopAll();
    rmSync(folder, { recursive: true });
  }
});
