import { afterEach, expect, test, vi } from 'vitest';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const { headers } = await signIn('anita');
const send = async <T = Record<string, unknown>>(address: string, body?: unknown) => ask<T>(address, body, headers);
const get = async <T = Record<string, unknown>>(address: string) => (await send<T>(`GET ${address}`)).body;

afterEach(() => void vi.useRealTimers());

interface Line {
  stock_audit_part_map_id: number;
  part_id: number;
  current_stock: number;
  actual_stock: number | null;
  comment: string | null;
}

test('what moves after a part was counted stays counted, and a cleared count changes nothing', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const pass = (seconds: number) => vi.advanceTimersByTime(seconds * 1000);
  const [bulb, horn] = [101, 102].map(async (number) => {
    const { part_id } = (await send<{ part_id: number }>('POST oms/part', { garage_id: 1, part_name: `Audited ${number}`, mrp: 10 })).body;
    const { body } = await send<{ stock_master_id: number }>('POST oms/stock', { garage_id: 1, part_id, running_stock: 10 });
    return { part_id, stock_master_id: body.stock_master_id };
  });
  const [one, other] = [await bulb!, await horn!];
  const stock = async (part_id: number) =>
    (await get<{ running_stock: number }[]>(`oms/stock?garage_id=1&part_ids=${part_id}`))[0]!.running_stock;
  const { stock_audit_id } = (
    await send<{ stock_audit_id: number }>('POST oms/stock_audit', { garage_id: 1, status: 'DRAFT', is_partial: true })
  ).body;
  const lines = async (query = '') =>
    (await get<{ stock_audit_part_maps: Line[] }>(`oms/stock_audit/${stock_audit_id}?garage_id=1&part_name=Audited&page_size=9${query}`))
      .stock_audit_part_maps;
  const enter = async (part_id: number, entry: object) => {
    const { actual_stock: _counted, comment: _remark, ...line } = (await lines()).find((found) => found.part_id === part_id)!;
    return send(`PUT oms/stock_audit/part/${stock_audit_id}`, [{ ...line, ...entry, stock_master: null }]);
  };
  const count = (part_id: number, actual_stock: number | null, counted_ago = 0) => enter(part_id, { actual_stock, counted_ago });

  const sell = (running_stock: number) =>
    send(`PUT oms/stock/${one.stock_master_id}`, { garage_id: 1, part_id: one.part_id, running_stock });
  pass(60);
  await sell(9);
  pass(60);
  // counted here
  pass(60);
  await sell(8);
  await count(one.part_id, 7, 60);
  await count(other.part_id, 3);
  pass(60);
  await sell(5);
  // the same count once more, after its first answer was lost
  await count(one.part_id, 7, 120);
  await enter(one.part_id, { comment: 'Rusty' });
  await count(other.part_id, null);
  expect(await lines()).toContainEqual(expect.objectContaining({ actual_stock: 7, current_stock: 9, comment: 'Rusty' }));
  expect(await lines('&empty_only=true')).toMatchObject([{ part_id: other.part_id, actual_stock: null, current_stock: 10 }]);
  expect((await count(one.part_id, -1)).status).toBe(400);

  const finish = () =>
    send(`PUT oms/stock_audit/${stock_audit_id}`, { garage_id: 1, parts_list: [], is_partial: true, status: 'COMPLETED' });
  expect((await finish()).status).toBe(200);
  expect((await finish()).status).toBe(400);
  expect([await stock(one.part_id), await stock(other.part_id)]).toEqual([3, 10]);
  expect((await send(`DELETE oms/stock_audit/${stock_audit_id}`)).status).toBe(400);
});
