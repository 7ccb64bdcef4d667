import { expect, test, vi } from 'vitest';
import type { TransferStatus } from '#backend/value-types';
import { statusForRequester } from '#rules/transfers/steps';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const { headers } = await signIn('rajesh');
const [GIVER, ASKS] = [1, 4];

const ON_THE_WAY = 'These parts are already on their way';

interface Transfer {
  status: string;
  updated_at?: string;
  stock_in_request_id: number;
  stock_out_request_id: number;
  parts_list: { part_id: number; received_quantity?: number; is_received?: boolean; status?: string; dispatched_quantity?: number }[];
}
const path = (garage: number, kind: string) => `oms/garage/${garage}/inter_branch_transfer/stock_${kind}_request`;
const send = async <T = Transfer>(address: string, body?: object) => ask<T>(address, body, headers);

/** Creates a part that is in the lists of both branches. `isKept`: whether the branch that asks has a stock entry for it already. */
async function createPart(part_name: string, running_stock: number, isKept = true) {
  const ids: number[] = [];
  for (const garage_id of [GIVER, ASKS]) {
    const { part_id } = (
      await send<{ part_id: number }>(`POST oms/part?garage_id=${garage_id}`, { part_name, part_number: part_name, mrp: 10 })
    ).body;
    if (garage_id === GIVER || isKept)
      await send('POST oms/stock', { garage_id, part_id, running_stock: garage_id === GIVER ? running_stock : 0 });
    ids.push(part_id);
  }
  const stocks = async () =>
    Promise.all(
      [GIVER, ASKS].map(
        async (garage_id, index) =>
          (await send<{ running_stock: number }[]>(`GET oms/stock?garage_id=${garage_id}&part_ids=${ids[index]}`)).body[0]!.running_stock,
      ),
    );
  return { ids, stocks };
}
const delivery = async (id: number) =>
  (await send<{ stock_out_request_list: Transfer[] }>(`GET ${path(GIVER, 'out')}?page_size=99`)).body.stock_out_request_list.find(
    ({ stock_out_request_id }) => stock_out_request_id === id,
  )!;

const request = async (id: number) =>
  (await send<{ stock_in_request_list: Transfer[] }>(`GET ${path(ASKS, 'in')}?page_size=99`)).body.stock_in_request_list.find(
    ({ stock_in_request_id }) => stock_in_request_id === id,
  )!;

test('transferred parts are never counted twice, even if a step is sent twice', async () => {
  const [filter, horn] = [await createPart('T-100', 10), await createPart('T-200', 5)];
  const requestedParts = [filter, horn].map(({ ids }) => ({ part_id: ids[0], requested_quantity: 4 }));
  const { stock_in_request_id: id } = (
    await send(`POST ${path(ASKS, 'in')}/`, { to_garage_id: GIVER, status: 'REQUESTED', comment: '', parts_list: requestedParts })
  ).body;
  const answer = async (status: string, ...ticked: boolean[]) => {
    const { parts_list } = await delivery(id);
    const lines = parts_list.map((line, index) => ({ ...line, dispatched_quantity: 4, status: ticked[index] ? 'CHECKED' : 'UNCHECKED' }));
    return send(`PUT ${path(GIVER, 'out')}/${id}`, { status, comment: '', parts_list: lines });
  };
  const receive = async (status: string, seen?: Transfer) =>
    send(`PUT ${path(ASKS, 'in')}/${id}`, { status, comment: '', parts_list: (seen ?? (await request(id))).parts_list });

  expect((await answer('TRANSIT', true, true)).status).toBe(400);
  expect((await answer('RESERVED', true, false)).body.status).toBe('PARTIAL_RESERVED');
  expect((await receive('RECEIVED')).status).toBe(400);
  expect((await answer('TRANSIT', true, false)).body.status).toBe('PARTIAL_TRANSIT');
  expect([await filter.stocks(), await horn.stocks()]).toEqual([
    [6, 0],
    [5, 0],
  ]);
  // a colleague has pressed the button, too
  expect((await answer('PARTIAL_TRANSIT', true, false)).body).toMatchObject({ status: 400, message: ON_THE_WAY });
  expect((await receive('PARTIAL_RECEIVED')).body).toMatchObject({
    status: 'PARTIAL_RECEIVED',
    parts_list: [{ received_quantity: 4 }, {}],
  });
  expect((await receive('PARTIAL_RECEIVED')).status).toBe(400);
  expect(await filter.stocks()).toEqual([6, 4]);

  await answer('RESERVED', true, true);
  await answer('TRANSIT', true, true);
  expect((await answer('TRANSIT', true, true)).body).toMatchObject({ status: 400, message: ON_THE_WAY });
  expect((await request(id)).parts_list.map(({ is_received }) => is_received)).toEqual([true, false]);
  expect((await receive('RECEIVED')).body.status).toBe('RECEIVED');
  expect([await filter.stocks(), await horn.stocks()]).toEqual([
    [6, 4],
    [1, 4],
  ]);
});

test('only parts that the receiver saw in transit are received, and reserved parts can still be cancelled', async () => {
  const { ids, stocks } = await createPart('T-400', 9);
  const horn = await createPart('T-500', 9);
  const parts_list = [ids[0], horn.ids[0]].map((part_id) => ({ part_id, requested_quantity: 2 }));
  const requested = { to_garage_id: GIVER, status: 'REQUESTED', comment: '', parts_list };
  const { stock_in_request_id: id } = (await send(`POST ${path(ASKS, 'in')}/`, requested)).body;
  const give = async (status: string, count: number) => {
    const lines = (await delivery(id)).parts_list.map((line, index) => ({
      ...line,
      dispatched_quantity: 2,
      status: index < count ? 'CHECKED' : 'UNCHECKED',
    }));
    return (await send(`PUT ${path(GIVER, 'out')}/${id}`, { status, comment: '', parts_list: lines })).body.status;
  };
  const receive = ({ parts_list: seen }: Transfer) =>
    send(`PUT ${path(ASKS, 'in')}/${id}`, { status: 'PARTIAL_RECEIVED', comment: '', parts_list: seen });
  await give('RESERVED', 1);
  await give('TRANSIT', 1);
  const seen = await request(id);
  await give('TRANSIT', 2);
  expect((await receive(seen)).body.status).toBe('TRANSIT');
  expect([await stocks(), await horn.stocks()]).toEqual([
    [7, 2],
    [7, 0],
  ]);
  expect((await receive(seen)).status).toBe(400);
  expect((await receive(await request(id))).body.status).toBe('RECEIVED');
  expect(await horn.stocks()).toEqual([7, 2]);

  const { stock_in_request_id: other } = (await send(`POST ${path(ASKS, 'in')}/`, requested)).body;
  const lines = (await delivery(other)).parts_list.map((line) => ({ ...line, dispatched_quantity: 2, status: 'CHECKED' }));
  for (const status of ['RESERVED', 'CANCELLED'])
    await send(`PUT ${path(GIVER, 'out')}/${other}`, { status, comment: '', parts_list: lines });
  expect(await request(other)).toMatchObject({
    status: 'CANCELLED',
    parts_list: [{ received_quantity: null }, { received_quantity: null }],
  });
});

test('parts that arrived before the rest was rejected stay received', async () => {
  const [filter, horn] = [await createPart('T-600', 9), await createPart('T-700', 9)];
  const parts_list = [filter, horn].map(({ ids }) => ({ part_id: ids[0], requested_quantity: 3 }));
  const requested = { to_garage_id: GIVER, status: 'REQUESTED', comment: '', parts_list };
  const { stock_in_request_id: id } = (await send(`POST ${path(ASKS, 'in')}/`, requested)).body;
  const give = async (status: string) => {
    const [arrived, rest] = (await delivery(id)).parts_list.map((line) => ({ ...line, dispatched_quantity: 3 }));
    const lines = [
      { ...arrived, status: 'CHECKED' },
      { ...rest, status: 'UNCHECKED' },
    ];
    return (await send(`PUT ${path(GIVER, 'out')}/${id}`, { status, comment: '', parts_list: lines })).body.status;
  };
  await give('RESERVED');
  await give('TRANSIT');
  await send(`PUT ${path(ASKS, 'in')}/${id}`, { ...(await request(id)), status: 'PARTIAL_RECEIVED' });
  expect(await give('CANCELLED')).toBe('CANCELLED');
  const { status, parts_list: parts } = await request(id);
  expect([status, statusForRequester(status as TransferStatus, parts)]).toEqual(['CANCELLED', 'PARTIAL_RECEIVED']);
  const listed = async (garage: number, kind: 'in' | 'out', statuses: string) => {
    const { body } = await send<Record<string, Transfer[]>>(`GET ${path(garage, kind)}?page_size=99&statuses=${statuses}`);
    return body[`stock_${kind}_request_list`]!.some((transfer) => transfer[`stock_${kind}_request_id`] === id);
  };
  expect([await listed(ASKS, 'in', 'PARTIAL_RECEIVED'), await listed(ASKS, 'in', 'CANCELLED')]).toEqual([true, false]);
  expect(await listed(GIVER, 'out', 'CANCELLED')).toBe(true);
});

test("a delivery without a request becomes visible when it is sent, and can't exceed the stock", async () => {
  const { ids, stocks } = await createPart('T-300', 3);
  const give = async (quantity: number) => {
    const line = { part_id: ids[0], requested_quantity: quantity, dispatched_quantity: quantity };
    const input = await send(`POST ${path(GIVER, 'out')}?garage_id=${GIVER}`, {
      garage_id: ASKS,
      status: 'RESERVED',
      comment: '',
      parts_list: [line],
    });
    return input.body;
  };
  const go = ({ stock_out_request_id, parts_list }: Transfer) =>
    send(`PUT ${path(GIVER, 'out')}/${stock_out_request_id}`, { status: 'TRANSIT', comment: '', parts_list });
  const tooMany = await give(4);
  expect((await go(tooMany)).status).toBe(400);
  // parts that were reserved by mistake are released, and the other branch never sees them
  const { status } = (await send(`PUT ${path(GIVER, 'out')}/${tooMany.stock_out_request_id}`, { status: 'CANCELLED', comment: '' })).body;
  expect([status, await request(tooMany.stock_out_request_id)]).toEqual(['CANCELLED', undefined]);
  const some = await give(3);
  expect(await request(some.stock_out_request_id)).toBeUndefined();
  await go(some);
  const sent = await request(some.stock_out_request_id);
  expect(sent.status).toBe('DIRECT_DELIVERY_TRANSIT');
  await send(`PUT ${path(ASKS, 'in')}/${some.stock_out_request_id}`, { ...sent, status: 'DIRECT_DELIVERY_RECEIVED', comment: '' });
  expect(await stocks()).toEqual([0, 3]);
});

test('when a branch gets a part for the first time, the pieces that its orders have used are deducted', async () => {
  const { ids, stocks } = await createPart('T-600', 3, false);
  const { orders } = (await send<{ orders: { customer_id: number }[] }>(`GET oms/order/search/v3?garage_id=${ASKS}`)).body;
  const parts_break_up = [{ part_id: ids[1], part_name: 'T-600', quantity: 1, unit_price: 10 }];
  await send('POST oms/order/order', { garage_id: ASKS, order_type: 'REPAIR_ORDER', customer_id: orders[0]!.customer_id, parts_break_up });

  const line = { part_id: ids[0], requested_quantity: 3, dispatched_quantity: 3 };
  const input = { garage_id: ASKS, status: 'RESERVED', comment: '', parts_list: [line] };
  const { stock_out_request_id: id, parts_list } = (await send(`POST ${path(GIVER, 'out')}?garage_id=${GIVER}`, input)).body;
  await send(`PUT ${path(GIVER, 'out')}/${id}`, { status: 'TRANSIT', comment: '', parts_list });
  const arrived = (await request(id)).parts_list.map((part) => ({ ...part, rack_id: 'A1' }));
  await send(`PUT ${path(ASKS, 'in')}/${id}`, { status: 'DIRECT_DELIVERY_RECEIVED', comment: '', parts_list: arrived });
  expect(await stocks()).toEqual([0, 2]);
});

test("a request can't be rejected if a colleague has changed it since it was loaded", async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T10:00:00Z') });
  const { ids } = await createPart('T-600', 5);
  const parts_list = [{ part_id: ids[0], requested_quantity: 2 }];
  const { stock_in_request_id: id } = (
    await send(`POST ${path(ASKS, 'in')}/`, { to_garage_id: GIVER, status: 'REQUESTED', comment: '', parts_list })
  ).body;
  const answer = async (status: string, { updated_at, parts_list: lines }: Transfer) => {
    vi.advanceTimersByTime(1000);
    const ticked = lines.map((line) => ({ ...line, dispatched_quantity: 2, status: 'CHECKED' }));
    return (await send(`PUT ${path(GIVER, 'out')}/${id}`, { status, comment: '', updated_at, parts_list: ticked })).status;
  };
  const seen = await delivery(id);
  expect(await answer('RESERVED', seen)).toBe(200);
  expect(await answer('CANCELLED', seen)).toBe(412);
  expect((await delivery(id)).status).toBe('RESERVED');
  expect(await answer('CANCELLED', await delivery(id))).toBe(200);
  vi.useRealTimers();
});

test('two parts with the same name stay separate in both branches', async () => {
  const add = async (garage_id: number, details: object) =>
    (await send<{ part_id: number }>(`POST oms/part?garage_id=${garage_id}`, { part_name: 'Polish', mrp: 10, ...details })).body.part_id;
  const [numbered, plain] = [await add(GIVER, { part_number: 'P-1' }), await add(GIVER, {})];
  const missing = async () => {
    const requested = [numbered, plain].map((part_id) => ({ part_id }));
    return (await send<{ part_id: number }[]>(`POST oms/part/list/present?garage_id=${ASKS}`, requested)).body.map(
      ({ part_id }) => part_id,
    );
  };
  const ourParts = [await add(ASKS, { part_number: 'P-1' })];
  // if the part without a number had no counterpart, it would be mistaken for the numbered one
  expect(await missing()).toEqual([plain]);
  ourParts.push(await add(ASKS, {}));
  expect(await missing()).toEqual([]);
  const parts_list = [numbered, plain].map((part_id, index) => ({ part_id, requested_quantity: index + 2 }));
  const asked = await send<{ parts_list: { part_id: number; part: { part_id: number } }[] }>(`POST ${path(ASKS, 'in')}/`, {
    to_garage_id: GIVER,
    status: 'REQUESTED',
    comment: '',
    parts_list,
  });
  expect(asked.body.parts_list.map(({ part_id, part }) => [part_id, part.part_id])).toEqual([
    [numbered, ourParts[0]],
    [plain, ourParts[1]],
  ]);
});

test("users can't make transfers for a branch in which they don't work", async () => {
  const anita = await signIn('anita');
  expect((await ask(`GET ${path(ASKS, 'in')}`, undefined, anita.headers)).status).toBe(400);
  expect((await ask(`GET ${path(GIVER, 'in')}`, undefined, anita.headers)).status).toBe(200);
});
