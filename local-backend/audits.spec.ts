import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startForTest } from './engine/testing';

const { app, ask, signIn } = startForTest();
const { headers } = await signIn('anita');
const send = async <T = Record<string, unknown>>(address: string, body?: unknown) => ask<T>(address, body, headers);
const get = async <T = Record<string, unknown>>(address: string) => (await send<T>(`GET ${address}`)).body;
const { garage_vendor_id: vendor_id } = (
  await send<{ garage_vendor_id: number }>('POST oms/garage_vendor', { garage_id: 1, vendor_name: 'Wheel House' })
).body;

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());
const pass = (seconds: number) => vi.advanceTimersByTime(seconds * 1000);

interface Line {
  stock_audit_part_map_id: number;
  part_id: number;
  current_stock: number;
  actual_stock: number | null;
  comment: string | null;
}

let parts = 0;
/** Creates a part with this stock. */
async function shelve(running_stock: number) {
  const part_name = `Audited ${++parts}`;
  const { part_id } = (await send<{ part_id: number }>('POST oms/part', { garage_id: 1, part_name, mrp: 10 })).body;
  const { stock_master_id } = (await send<{ stock_master_id: number }>('POST oms/stock', { garage_id: 1, part_id, running_stock })).body;
  return {
    part_id,
    part_name,
    stock: async () => (await get<{ running_stock: number }[]>(`oms/stock?garage_id=1&part_ids=${part_id}`))[0]!.running_stock,
    correct: (typed: number) => send(`PUT oms/stock/${stock_master_id}`, { garage_id: 1, part_id, running_stock: typed }),
    receive: (purchase_quantity: number) =>
      send('POST oms/stock_purchase/v1', {
        garage_id: 1,
        vendor_id,
        purchase_date: '2026-03-05T04:50:30',
        expenses: [],
        purchase_items: [{ part_id, purchase_quantity, purchase_price: 0, mrp_per_quantity: 0, tax_value: 0 }],
        payment_amount: 0,
        tax_amount: 0,
        paid_amount: 0,
        payment_mode: 'CASH',
      }),
  };
}
type Shelf = Awaited<ReturnType<typeof shelve>>;

async function begin() {
  const { stock_audit_id: id } = (
    await send<{ stock_audit_id: number }>('POST oms/stock_audit', { garage_id: 1, status: 'DRAFT', is_partial: true })
  ).body;
  const line = async ({ part_id }: Shelf, query = '') =>
    (
      await get<{ stock_audit_part_maps: Line[] }>(`oms/stock_audit/${id}?garage_id=1&part_name=Audited${query}`)
    ).stock_audit_part_maps.find((map) => map.part_id === part_id);
  const enter = async (shelf: Shelf, entry: object) => {
    const { actual_stock: _counted, comment: _remark, ...stored } = (await line(shelf))!;
    return send(`PUT oms/stock_audit/part/${id}`, [{ ...stored, ...entry, stock_master: null }]);
  };
  return {
    id,
    line,
    enter,
    count: (shelf: Shelf, actual_stock: number | null, counted_ago = 0) => enter(shelf, { actual_stock, counted_ago }),
    finish: () => send(`PUT oms/stock_audit/${id}`, { garage_id: 1, parts_list: [], is_partial: true, status: 'COMPLETED' }),
  };
}

test('stock movements after a count are kept, and a cleared count changes nothing', async () => {
  const [bulb, horn] = [await shelve(10), await shelve(10)];
  const { id, line, enter, count, finish } = await begin();
  pass(60);
  await bulb.receive(1);
  pass(60);
  // the bulbs are counted now, but the count arrives a minute later
  pass(60);
  await bulb.receive(1);
  await count(bulb, 9, 60);
  await count(horn, 3);
  pass(60);
  await bulb.receive(3);
  // the same count again, because the first response was lost
  await count(bulb, 9, 120);
  await enter(bulb, { comment: 'Rusty' });
  await count(horn, null);
  expect(await line(bulb)).toMatchObject({ actual_stock: 9, current_stock: 11, comment: 'Rusty' });
  expect(await line(bulb, '&empty_only=true')).toBeUndefined();
  expect(await line(horn, '&empty_only=true')).toMatchObject({ actual_stock: null, current_stock: 10 });
  expect((await count(bulb, -1)).status).toBe(400);

  expect((await finish()).status).toBe(200);
  expect((await finish()).status).toBe(400);
  expect([await bulb.stock(), await horn.stock()]).toEqual([13, 10]);
  expect((await send(`DELETE oms/stock_audit/${id}`)).status).toBe(400);
});

test("two audits don't correct the same difference twice, and the latest count applies", async () => {
  const [same, fewer, confirmed, byHand] = [await shelve(43), await shelve(43), await shelve(43), await shelve(70)];
  const [early, late] = [await begin(), await begin()];
  for (const shelf of [same, fewer]) await early.count(shelf, 40);
  await early.count(confirmed, 33);
  await early.count(byHand, 68);
  await byHand.correct(68);
  pass(60);
  await same.receive(5);
  await late.count(same, 45);
  await late.count(fewer, 38);
  await late.count(confirmed, 43);
  await late.finish();
  expect([await same.stock(), await fewer.stock()]).toEqual([45, 38]);
  await early.finish();
  expect([await same.stock(), await fewer.stock(), await confirmed.stock(), await byHand.stock()]).toEqual([45, 38, 43, 68]);
});

test("a count that arrives late doesn't replace a newer one", async () => {
  const [engine, horn] = [await shelve(339), await shelve(10)];
  const { line, enter, count, finish } = await begin();
  pass(60);
  await count(engine, 338);
  await count(horn, 9);
  await enter(engine, { actual_stock: 33, counted_ago: 50, comment: 'Dusty' });
  // corrected immediately, within the same second
  await count(horn, 8, 1);
  expect(await line(engine)).toMatchObject({ actual_stock: 338, comment: 'Dusty' });
  await finish();
  expect([await engine.stock(), await horn.stock()]).toEqual([338, 8]);
});

test('differences have as many decimals as the stock', async () => {
  const oil = await shelve(43);
  const { id, count, finish } = await begin();
  await count(oil, 43.2);
  await finish();
  expect(await get(`oms/stock_outflow/history?garage_id=1&part_id=${oil.part_id}`)).toContainEqual(
    expect.objectContaining({ modified_by_type: 'STOCK_AUDIT', quantity: 0.2 }),
  );
  await send(`POST oms/stock_audit/report/${id}`);
  pass(5);
  const { pathname } = new URL(await get<string>(`oms/stock_audit/report/${id}`));
  expect((await app.inject({ url: pathname, headers })).body).toContain(`"${oil.part_name}",43,43.2,0.2,`);
});

test('a count is stored in the garage of its audit, even if the owner has switched to another garage', async () => {
  const owner = await signIn('rajesh');
  const shelf = await shelve(1);
  const { id, line, finish } = await begin();
  const { stock_audit_part_map_id } = (await line(shelf))!;
  const elsewhere = { ...owner.headers, 'x-garage-id': '4' };
  await ask(`PUT oms/stock_audit/part/${id}`, [{ stock_audit_part_map_id, actual_stock: 3 }], elsewhere);
  expect(await line(shelf)).toMatchObject({ current_stock: 1, actual_stock: 3 });
  await finish();
  expect(await shelf.stock()).toBe(3);
});
