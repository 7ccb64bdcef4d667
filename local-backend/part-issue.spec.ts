import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';
import type { orderView } from './records/order-view';

type Order = ReturnType<typeof orderView>;
const { ask, signIn } = startForTest();

/** Creates a part with 5 pieces in stock, and an order that needs `quantity` of them. */
async function orderOf(garage_id: number, space: string, quantity: number) {
  const { headers } = await signIn('rajesh', space);
  const send = async <T = Order>(address: string, body: unknown = {}) => {
    const fullBody = Array.isArray(body) ? body : { garage_id, ...(body as object) };
    return ask<T>(address, address.startsWith('GET') ? undefined : fullBody, headers);
  };
  const { body: part } = await send<{ part_id: number }>('POST oms/part', { part_name: 'Wing mirror', mrp: 100, purchase_price: 60 });
  await send('POST oms/stock', { part_id: part.part_id, running_stock: 5 });
  const inStock = async () =>
    (await ask<{ running_stock: number }[]>(`GET oms/stock?garage_id=${garage_id}&part_ids=${part.part_id}`, undefined, headers)).body[0]!
      .running_stock;
  const [{ customer_id } = {} as Order] = (
    await ask<{ orders: Order[] }>(`GET oms/order/search/v3?garage_id=${garage_id}`, undefined, headers)
  ).body.orders;
  const line = { part_id: part.part_id, part_name: 'Wing mirror', quantity, unit_price: 100 };
  const order = { order_type: 'REPAIR_ORDER', customer_id, parts_break_up: [line] };
  const { body: created } = await send('POST oms/order/order', order);
  return { send, inStock, line, order, created, address: `PUT oms/order/${created.order_id}` };
}

test('parts leave the shelf when they are added to an order, and return when it is cancelled', async () => {
  const { send, inStock, line, order, address } = await orderOf(1, 'at once', 2);
  expect(await inStock()).toBe(3);
  await send(address, { ...order, parts_break_up: [{ ...line, quantity: 4 }] });
  expect(await inStock()).toBe(1);
  await send(address, { status: 'CANCELLED' });
  expect(await inStock()).toBe(5);
  const history = await send<{ stock_flow: string; quantity: number }[]>(
    `GET oms/stock_outflow/history?part_id=${line.part_id}`,
    undefined,
  );
  expect(history.body.map(({ stock_flow, quantity }) => `${stock_flow} ${quantity}`)).toEqual([
    'STOCK_IN 4',
    'STOCK_OUT 2',
    'STOCK_OUT 2',
    'STOCK_IN 5',
  ]);
});

test("the parts desk issues parts one by one, and an order with issued parts can't be cancelled", async () => {
  const { send, inStock, line, order, created, address } = await orderOf(2, 'issued', 3);
  const approve = (part_stock_status: string, quantity: number, issuer = {}, to = address) =>
    send(`${to}/part_approval`, {
      parts_break_up: [{ ...line, quantity, part_stock_status }],
      issuer_detail: { [line.part_id]: issuer },
    });
  // 3 of the 5 pieces are reserved for the first order
  const second = (await send('POST oms/order/order', order)).body;
  expect([created, second].map(({ parts_break_up }) => parts_break_up![0]!.part_stock_status)).toEqual(['RESERVED', 'REQUESTED']);
  expect((await send('POST oms/invoice', { order_id: created.order_id })).status).toBe(400);
  expect((await approve('ISSUED', 6)).status).toBe(400);
  expect((await approve('ISSUED', 2, { issuer_id: 1, issuer_name: 'Farida Begum' })).body).toMatchObject({ total_invoice_amount: 200 });
  expect(await inStock()).toBe(3);
  // this editor was opened before the parts were issued
  expect((await send(address, order)).body).toMatchObject({ status: 400, names: { items: '2 × Wing mirror' } });
  expect((await send(address, { status: 'CANCELLED' })).status).toBe(400);
  // the order takes a third piece, and then more than there are in stock
  await approve('ISSUED', 3);
  expect(await inStock()).toBe(2);
  expect((await approve('ISSUED', 6)).status).toBe(400);
  // the second order now needs fewer pieces than there are, so they are reserved
  const reserved = await approve('REQUESTED', 1, {}, `PUT oms/order/${second.order_id}`);
  expect(reserved.body.parts_break_up).toMatchObject([{ quantity: 1, part_stock_status: 'RESERVED' }]);
  await approve('RETURNED', 3, { comment: 'Wrong side' });
  expect((await approve('ISSUED', 3)).status).toBe(400);
  expect(await inStock()).toBe(5);
  // the latest is last
  expect((await send(`GET oms/stock_outflow/order_history?order_id=${created.order_id}`)).body).toMatchObject([
    { part_stock_status: 'ISSUED', issuer_name: 'Farida Begum' },
    { part_stock_status: 'RETURNED', comment: 'Wrong side' },
  ]);
});

test('the parts desk can only change quantity and status, and not if the parts of the order have changed meanwhile', async () => {
  const { send, line, created, address } = await orderOf(2, 'old picture', 1);
  const approve = (...parts_break_up: object[]) => send(`${address}/part_approval`, { parts_break_up });
  const dearer = { ...line, unit_price: 500, price: 500, part_stock_status: 'ISSUED' };
  expect((await approve(dearer, { ...line, part_id: line.part_id - 1 })).status).toBe(400);
  expect((await approve()).status).toBe(400);
  expect((await approve({ ...line, quantity: -1 })).status).toBe(400);
  expect((await approve(dearer)).body).toMatchObject({ total_invoice_amount: 100, parts_break_up: [{ unit_price: 100 }] });
  expect((await send('POST oms/invoice', { order_id: created.order_id, total: 100 })).status).toBe(200);
  expect((await approve({ ...line, part_stock_status: 'RETURNED' })).status).toBe(400);
});

test("a part that still has to be issued can't be added to a bill, only to the reopened order", async () => {
  const { send, line, order, created, address } = await orderOf(2, 'corrected bill', 2);
  const { order_id } = created;
  const approve = (...parts_break_up: object[]) => send(`${address}/part_approval`, { parts_break_up });
  const issued = { ...line, part_stock_status: 'ISSUED' };
  const added = { ...line, quantity: 1, unit_price: 250 };
  const read = async () => (await send(`GET oms/order/data?order_id=${order_id}`)).body;
  await approve(issued);
  await send('POST oms/invoice', { order_id, total: 200 });
  const billed = await read();
  const refused = await send<{ message: string }>(address, { ...order, parts_break_up: [issued, added] });
  expect([refused.status, refused.body.message]).toEqual([400, expect.stringContaining('reopen the order')]);
  expect(await read()).toEqual(billed);

  await send(address, { status: 'VEHICLE_READY' });
  await send(address, { ...order, parts_break_up: [issued, added] });
  // an old record: due, with a part that can no longer be issued
  await send(address, { status: 'PAYMENT_DUE' });
  expect(await read()).toMatchObject({ order_status: 'PAYMENT_DUE', parts_break_up: [{}, { part_stock_status: 'RESERVED' }] });
  expect((await send(address, { ...order, parts_break_up: [issued] })).body).toMatchObject({ due_amount: 200 });

  await send(address, { status: 'VEHICLE_READY' });
  await send(address, { ...order, parts_break_up: [issued, added] });
  expect((await approve(issued, { ...added, part_stock_status: 'ISSUED' })).status).toBe(200);
  expect((await send('POST oms/invoice', { order_id, total: 450 })).status).toBe(200);
  expect(await read()).toMatchObject({ order_status: 'PAYMENT_DUE', due_amount: 450 });
});

test('parts that a customer returned stay on the bill, and the parts desk can issue them again', async () => {
  const { send, inStock, line, created, address } = await orderOf(2, 'returned', 3);
  const { order_id } = created;
  const approve = (part_stock_status: string, quantity = 3) =>
    send(`${address}/part_approval`, { parts_break_up: [{ ...line, quantity, part_stock_status }] });
  const bill = () => send('POST oms/invoice', { order_id, total: 300 });
  await approve('ISSUED');
  await bill();
  await send('POST oms/payment/v2', [{ order_id, amount: 300, payment_channel: 'CASH' }]);
  const returnRequest = { parts_break_up: [{ ...line, quantity: 1 }], total_amount: 100, payment_method: 'CASH' };
  expect((await send('POST oms/order_return', { parent_order_id: order_id, ...returnRequest })).status).toBe(200);
  await send(address, { status: 'VEHICLE_READY' });
  expect(await inStock()).toBe(3);
  await approve('RETURNED');
  expect(await inStock()).toBe(5);
  expect((await approve('RETURNED', 0)).status).toBe(400);
  // only two of the three pieces come from the shelf
  const [stock] = (await send<{ stock_master_id: number }[]>(`GET oms/stock?garage_id=2&part_ids=${line.part_id}`)).body;
  await send(`PUT oms/stock/${stock!.stock_master_id}`, { running_stock: 2 });
  expect((await approve('ISSUED')).status).toBe(200);
  expect(await inStock()).toBe(0);
  expect((await bill()).status).toBe(200);
});

test('the parts desk can take back one line of a part if the customer has returned the other', async () => {
  const { send, inStock, line, order, created, address } = await orderOf(2, 'returned twice', 1);
  const { order_id } = created;
  const lines = (...statuses: string[]) => [
    { ...line, quantity: 2, discount: 50, part_stock_status: statuses[0] },
    { ...line, quantity: 3, part_stock_status: statuses[1] },
  ];
  await send(address, { ...order, parts_break_up: lines() });
  const approve = (...statuses: string[]) => send(`${address}/part_approval`, { parts_break_up: lines(...statuses) });
  await approve('ISSUED', 'ISSUED');
  await send('POST oms/invoice', { order_id, total: 400 });
  await send('POST oms/payment/v2', [{ order_id, amount: 400, payment_channel: 'CASH' }]);
  const returnRequest = { parts_break_up: lines().slice(0, 1), total_amount: 100, payment_method: 'CASH' };
  expect((await send('POST oms/order_return', { parent_order_id: order_id, ...returnRequest })).status).toBe(200);
  await send(address, { status: 'VEHICLE_READY' });
  expect(await inStock()).toBe(2);
  // these pieces are back on the shelf already
  expect((await approve('RETURNED', 'ISSUED')).status).toBe(200);
  expect(await inStock()).toBe(2);
  await approve('RETURNED', 'RETURNED');
  expect(await inStock()).toBe(5);
});

test("stock isn't reserved twice for a part with two lines, and lines that aren't issued can be removed", async () => {
  const { send, line, order, address } = await orderOf(2, 'two lines', 5);
  const [free, paid] = [
    { ...line, quantity: 2, discount: 100 },
    { ...line, quantity: 4 },
  ];
  const save = async (...parts_break_up: object[]) => {
    const { status, body } = await send(address, { ...order, parts_break_up });
    return status === 200 ? body.parts_break_up!.map(({ quantity, part_stock_status }) => `${quantity} ${part_stock_status}`) : status;
  };
  expect(await save(free, paid)).toEqual(['2 RESERVED', '4 REQUESTED']);
  const [waits, issued] = [
    { ...free, part_stock_status: 'RESERVED' },
    { ...paid, quantity: 3 },
  ];
  expect(await save(waits, issued)).toEqual(['2 RESERVED', '3 RESERVED']);
  await send(`${address}/part_approval`, { parts_break_up: [waits, { ...issued, part_stock_status: 'ISSUED' }] });
  expect(await save({ ...issued, part_stock_status: 'ISSUED' })).toEqual(['3 ISSUED']);
  expect(await save(waits)).toBe(400);
});

test.each([
  ['was only reserved when the order was loaded', ['2 RESERVED', '3 RESERVED'], ['2 ISSUED', '3 RESERVED'], [0, 1]],
  ['has moved behind the other', ['2 ISSUED', '3 ISSUED'], ['2 ISSUED', '3 ISSUED'], [1, 0]],
])('if a part has two lines, an issued line that %s stays unchanged', async (name, read, stored, sequence) => {
  const { send, line, order, address } = await orderOf(2, name, 5);
  const lines = (texts: string[]) =>
    texts.map((text) => ({
      ...line,
      quantity: Number(text[0]),
      part_stock_status: text.slice(2),
      discount: text.startsWith('2') ? 10 : 0,
    }));
  await send(address, { ...order, parts_break_up: lines(['2 RESERVED', '3 RESERVED']) });
  await send(`${address}/part_approval`, { parts_break_up: lines(stored) });
  const { body } = await send(address, { ...order, parts_break_up: sequence.map((index) => lines(read)[index]!) });
  expect(body.parts_break_up).toMatchObject(sequence.map((index) => lines(stored)[index]!));
});

test('the parts desk reserves stock for both lines of a part together', async () => {
  const { send, line, order, address } = await orderOf(2, 'two lines at the desk', 5);
  const lines = (...quantities: number[]) => quantities.map((quantity) => ({ ...line, quantity }));
  await send(address, { ...order, parts_break_up: lines(2, 2) });
  const approve = async (...input: [quantity: number, part_stock_status: string][]) => {
    const parts_break_up = input.map(([quantity, part_stock_status]) => ({ ...line, quantity, part_stock_status }));
    const { body } = await send(`${address}/part_approval`, { parts_break_up });
    return body.parts_break_up!.map(({ quantity, part_stock_status }) => `${quantity} ${part_stock_status}`);
  };
  // 5 pieces are in stock
  expect(await approve([2, 'RESERVED'], [4, 'RESERVED'])).toEqual(['2 RESERVED', '4 REQUESTED']);
  expect(await approve([2, 'RESERVED'], [3, 'REQUESTED'])).toEqual(['2 RESERVED', '3 RESERVED']);
  expect(await approve([2, 'ISSUED'], [4, 'RESERVED'])).toEqual(['2 ISSUED', '4 REQUESTED']);
});

test('one line of a part can be issued while the other is returned, each with its own note', async () => {
  const { send, line, order, created, address } = await orderOf(2, 'both ways', 5);
  const lines = (...statuses: string[]) => statuses.map((part_stock_status) => ({ ...line, quantity: 2, part_stock_status }));
  await send(address, { ...order, parts_break_up: lines('RESERVED', 'RESERVED') });
  await send(`${address}/part_approval`, { parts_break_up: lines('ISSUED', 'RESERVED') });
  const issuer_detail = { [line.part_id]: { issuer_id: 1, issuer_name: 'Farida Begum', comment: 'Wrong side' } };
  await send(`${address}/part_approval`, { parts_break_up: lines('RETURNED', 'ISSUED'), issuer_detail });
  const { body } = await send<object[]>(`GET oms/stock_outflow/order_history?order_id=${created.order_id}`);
  const { part_id } = line;
  expect(body.slice(1)).toEqual([
    { part_id, part_stock_status: 'RETURNED', comment: 'Wrong side' },
    { part_id, part_stock_status: 'ISSUED', issuer_name: 'Farida Begum' },
  ]);
});

const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const TWO_FOR_ONE = { buy_type: 'PART', buy_item_number: 'WM', buy_quantity: 1, get_type: 'PART', get_item_number: 'WM', get_quantity: 1 };
test.each([
  // 100 is a larger share of 500 + 2 x 100 than of 500 + 4 x 100
  ['a fixed amount stays the same', { discount_type: 'AMOUNT', discount_value: 100 }, 100 / 7, 944],
  ['a percentage stays the same', { discount_type: 'PERCENTAGE', discount_value: 10 }, 10, 955.8],
  ['one piece is free, not half of the pieces', { promotion_rule: { ...TWO_FOR_ONE, discount: 100 } }, 50, 944],
])(
  'a discount on the whole order is shared again when a technician or the parts desk changes a quantity: %s',
  async (name, input, share, total) => {
    for (const garage_id of [1, 2]) {
      const { send, line, order, created } = await orderOf(garage_id, name, 2);
      const lines = {
        services_break_up: [{ service_id: 1, quantity: 1, unit_price: 500, tax_category, discount: share, own_discount: 0 }],
        parts_break_up: [{ ...line, part_number: 'WM', tax_category, discount: share, own_discount: 0 }],
      };
      const { order_id, created_by: user_id } = created;
      await send(`PUT oms/order/${order_id}`, { ...order, ...lines, whole_discount: input });
      if (garage_id === 2) await send(`PUT oms/order/${order_id}/part_approval`, { parts_break_up: [{ ...line, quantity: 4 }] });
      else {
        const used = { order_id, user_id, item_id: line.part_id, type: 'PART', quantity: 4, end_time: '2026-01-05T06:00:00' };
        await send('POST oms/activity_log', used);
      }
      expect((await send(`GET oms/order/data?order_id=${order_id}`)).body).toMatchObject({
        total_invoice_amount: total,
        due_amount: total,
      });
    }
  },
);

test("orders that are older than the garage's parts desk don't need it", async () => {
  const { send, inStock, created, address } = await orderOf(1, 'from before', 2);
  await send('PUT customer/garage/1', { part_issuance_enabled: true });
  expect(created.parts_break_up![0]!.part_stock_status).toBeUndefined();
  await send(address, { status: 'CANCELLED' });
  expect(await inStock()).toBe(5);
});
