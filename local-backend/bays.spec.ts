import { expect, test } from 'vitest';
import type { Bay, BayUsage, OrderBay } from '#backend/bays';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const { headers } = await signIn('anita');
const send = <T>(address: string, body?: object) => ask<T>(address, body, headers);

const { body: found } = await send<{ orders: { order_id: number; external_order_id: number }[] }>(
  'GET oms/order/search/v3?garage_id=1&statuses=CREATED',
);
const [first, second] = found.orders as [(typeof found.orders)[0], (typeof found.orders)[0]];
const addBay = (name: string, status = true) => send<Bay>('POST token/bay', { garage_id: 1, name, status, busy: false });
const enter = ({ bay_id }: Bay, order = first) => send(`POST token/bay/assign/${bay_id}/${order.order_id}/${order.external_order_id}`, {});
const move = (from: Bay, to: Bay, { order_id, external_order_id } = first) =>
  send('POST token/bay/switch', { bay_id: to.bay_id, old_bay_id: from.bay_id, order_id, job_card_number: external_order_id });
const bayOf = async ({ order_id }: typeof first, active = true) =>
  (await send<OrderBay[]>(`GET token/bay/order?order_id=${order_id}&active=${active}`)).body.map(({ bay }) => bay.name);

test('an order can only be in one bay at a time, and a bay can only have one order', async () => {
  const { body: left } = await addBay('Left');
  const { body: right } = await addBay('Right');
  const { body: broken } = await addBay('Broken', false);
  expect((await enter(left)).status).toBe(200);
  expect((await enter(right)).status).toBe(400);
  expect((await enter(left, second)).status).toBe(400);
  expect((await enter(broken, second)).status).toBe(400);

  // the user who renames the bay has loaded it while it was free
  const renamed = await send<Bay>(`PUT token/bay/${left.bay_id}`, { garage_id: 1, name: 'Window', status: true, busy: false });
  expect(renamed.body).toMatchObject({ name: 'Window', busy: true, current_job_card_number: String(first.external_order_id) });

  expect((await move(left, broken)).status).toBe(400);
  expect(await bayOf(first)).toEqual(['Window']);
  expect((await move(left, right)).status).toBe(200);
  // a colleague's page still shows the order in its previous bay
  expect((await move(left, left)).status).toBe(400);
  expect(await bayOf(first)).toEqual(['Right']);
  expect(await bayOf(first, false)).toEqual(['Window', 'Right']);

  await send(`PUT oms/order/${first.order_id}`, { status: 'VEHICLE_READY' });
  expect(await bayOf(first)).toEqual([]);
  expect((await enter(left)).status).toBe(400);
  const { body } = await send<{ content: BayUsage[] }>(`GET token/bay_usage_history?bay_id=${right.bay_id}&page_number=0`);
  expect(body.content).toMatchObject([{ status: 'COMPLETED', check_out_time: expect.any(String) as string }]);
});

test("there can't be more active bays than the owner allows, but the others can still be changed", async () => {
  const { body: bays } = await send<Bay[]>('GET token/bay?garage_id=1&status=true');
  const limit = { garage_id: 1, property_name: 'maximumBayAllowed', property_value: String(bays.length) };
  await send('POST customer/garage/1/property/v1', limit);
  expect((await addBay('One more')).status).toBe(400);
  const { body: idle } = await addBay('Idle', false);
  const change = ({ bay_id, name }: Bay, status: boolean) => send(`PUT token/bay/${bay_id}`, { garage_id: 1, name, status, busy: false });
  expect((await change(idle, true)).status).toBe(400);
  expect((await change(bays[0]!, true)).status).toBe(200);
  await change(bays[0]!, false);
  expect((await change(idle, true)).status).toBe(200);
});
