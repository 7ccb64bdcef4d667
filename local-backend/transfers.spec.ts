import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const { headers } = await signIn('rajesh');
const [GIVER, ASKS] = [1, 4];

interface Transfer {
  status: string;
  stock_in_request_id: number;
  stock_out_request_id: number;
  parts_list: { part_id: number; received_quantity?: number; status?: string; dispatched_quantity?: number }[];
}
const path = (garage: number, kind: string) => `oms/garage/${garage}/inter_branch_transfer/stock_${kind}_request`;
const send = async <T = Transfer>(address: string, body?: object) => ask<T>(address, body, headers);

/** A part that both branches have. */
async function shared(part_name: string, running_stock: number) {
  const ids: number[] = [];
  for (const garage_id of [GIVER, ASKS]) {
    const { part_id } = (
      await send<{ part_id: number }>(`POST oms/part?garage_id=${garage_id}`, { part_name, part_number: part_name, mrp: 10 })
    ).body;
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

test('a part is here, on the way or there, also when a step is sent twice', async () => {
  const [filter, horn] = [await shared('T-100', 10), await shared('T-200', 5)];
  const wanted = [filter, horn].map(({ ids }) => ({ part_id: ids[0], requested_quantity: 4 }));
  const { stock_in_request_id: id } = (
    await send(`POST ${path(ASKS, 'in')}/`, { to_garage_id: GIVER, status: 'REQUESTED', comment: '', parts_list: wanted })
  ).body;
  const answer = async (status: string, ...ticked: boolean[]) => {
    const { parts_list } = await delivery(id);
    const lines = parts_list.map((line, index) => ({ ...line, dispatched_quantity: 4, status: ticked[index] ? 'CHECKED' : 'UNCHECKED' }));
    return send(`PUT ${path(GIVER, 'out')}/${id}`, { status, comment: '', parts_list: lines });
  };
  const receive = (status: string) => send(`PUT ${path(ASKS, 'in')}/${id}`, { status, comment: '', parts_list: [] });

  expect((await answer('TRANSIT', true, true)).status).toBe(400);
  expect((await answer('RESERVED', true, false)).body.status).toBe('PARTIAL_RESERVED');
  expect((await receive('RECEIVED')).status).toBe(400);
  expect((await answer('TRANSIT', true, false)).body.status).toBe('PARTIAL_TRANSIT');
  expect([await filter.stocks(), await horn.stocks()]).toEqual([
    [6, 0],
    [5, 0],
  ]);
  // nothing new is ticked
  expect((await answer('PARTIAL_TRANSIT', true, false)).status).toBe(400);
  expect((await receive('PARTIAL_RECEIVED')).body).toMatchObject({
    status: 'PARTIAL_RECEIVED',
    parts_list: [{ received_quantity: 4 }, {}],
  });
  expect((await receive('PARTIAL_RECEIVED')).status).toBe(400);
  expect(await filter.stocks()).toEqual([6, 4]);

  await answer('RESERVED', true, true);
  await answer('TRANSIT', true, true);
  expect((await receive('RECEIVED')).body.status).toBe('RECEIVED');
  expect([await filter.stocks(), await horn.stocks()]).toEqual([
    [6, 4],
    [1, 4],
  ]);
});

test('a delivery that nobody asked for is seen once it is on its way, and never holds more than there is', async () => {
  const { ids, stocks } = await shared('T-300', 3);
  const give = async (quantity: number) => {
    const line = { part_id: ids[0], requested_quantity: quantity, dispatched_quantity: quantity };
    const given = await send(`POST ${path(GIVER, 'out')}?garage_id=${GIVER}`, {
      ...{ garage_id: ASKS, status: 'RESERVED', comment: '', parts_list: [line] },
    });
    return given.body;
  };
  const go = ({ stock_out_request_id, parts_list }: Transfer) =>
    send(`PUT ${path(GIVER, 'out')}/${stock_out_request_id}`, { status: 'TRANSIT', comment: '', parts_list });
  const seen = async () =>
    (await send<{ stock_in_request_list: Transfer[] }>(`GET ${path(ASKS, 'in')}?page_size=99`)).body.stock_in_request_list[0]!;
  const tooMany = await give(4);
  expect((await go(tooMany)).status).toBe(400);
  const some = await give(3);
  expect((await seen()).stock_in_request_id).not.toBe(some.stock_out_request_id);
  await go(some);
  expect(await seen()).toMatchObject({ stock_in_request_id: some.stock_out_request_id, status: 'DIRECT_DELIVERY_TRANSIT' });
  await send(`PUT ${path(ASKS, 'in')}/${some.stock_out_request_id}`, { status: 'DIRECT_DELIVERY_RECEIVED', comment: '', parts_list: [] });
  expect(await stocks()).toEqual([0, 3]);
});

test('nobody acts for a branch where he does not work', async () => {
  const anita = await signIn('anita');
  expect((await ask(`GET ${path(ASKS, 'in')}`, undefined, anita.headers)).status).toBe(400);
  expect((await ask(`GET ${path(GIVER, 'in')}`, undefined, anita.headers)).status).toBe(200);
});
