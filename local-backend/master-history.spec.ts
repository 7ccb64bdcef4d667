import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const anita = await signIn('anita');
const headers = { ...anita.headers, 'page-url': 'http://localhost:8100/tabs/private/new-add-part/mjk2v1ab?from=list' };

interface Entry {
  action: string;
  user_name: string;
  screen?: string;
}

test("a part's history begins with its state before the first change", async () => {
  const { body } = await ask<{ part_response_list: { part_id: number; mrp: number }[] }>('GET oms/part/v3?garage_id=1', undefined, headers);
  const { part_id, mrp } = body.part_response_list[0]!;
  const history = async () =>
    (await ask<Entry[] | null>(`GET activity/master_audit/GLOBAL?garage_id=1&type=PART&type_id=${part_id}`, undefined, headers)).body;
  expect(await history()).toBeNull();

  for (const price of [mrp + 20, mrp + 50]) await ask(`PUT oms/part/${part_id}`, { garage_id: 1, mrp: price }, headers);
  const entries = (await history())!;
  expect(entries.map(({ action }) => (JSON.parse(action) as { mrp: number }).mrp)).toEqual([mrp, mrp + 20, mrp + 50]);
  expect(entries.map(({ action }) => (JSON.parse(action) as { updated_at?: string }).updated_at)).not.toContain(undefined);
  expect(entries.map(({ screen }) => screen ?? '')).toEqual(['', 'new add part', 'new add part']);
});
