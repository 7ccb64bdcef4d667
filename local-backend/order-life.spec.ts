import { expect, test } from 'vitest';
import { round } from '#rules/money/rounding';
import { startForTest } from './engine/testing';
import { utcToLocal } from './engine/times';
import type { orderView } from './records/order-view';

type Order = ReturnType<typeof orderView>;
const { ask, signIn } = startForTest();

const tax_category = { tax_category_id: 1, total_value: 18, tax_component_list: [{ tax_component_name: 'GST', value: 18 }] };
const service = { service_id: 1, service_name: 'Brake overhaul', quantity: 1, unit_price: 1000, discount: 10, tax_category };

/** Opens separate data for a test, with functions to send and read orders. */
async function garage(space: string) {
  const { headers } = await signIn('rajesh', space);
  const send = async <T = Order>(address: string, body: unknown = {}) => ask<T>(address, body, headers);
  const get = async <T>(address: string) => (await ask<T>(`GET ${address}`, undefined, headers)).body;
  const [{ customer_id, user_car_id } = {} as Order] = (await get<{ orders: Order[] }>('oms/order/search/v3?garage_id=1')).orders;
  const request = {
    garage_id: 1,
    order_type: 'REPAIR_ORDER',
    customer_id,
    user_car_id,
    services_break_up: [service],
    total_invoice_amount: 1062,
  };
  const create = async (changes: object = {}) => (await send('POST oms/order/order', { ...request, ...changes })).body;
  const read = async (id: number) =>
    (await get<{ orders: Order[] }>(`oms/order/search/v3?garage_id=1&order_id=${id}&include_invoice=true`)).orders[0]!;
  return { headers, send, get, create, read, request };
}

test('an order that is sent again after a lost response is stored only once', async () => {
  const { create, get } = await garage('twice');
  const countOrders = async () => (await get<{ total_elements: number }>('oms/order/search/v3?garage_id=1')).total_elements;
  const before = await countOrders();
  const first = await create({ uuid: 'a-1' });
  await create({ uuid: 'a-1', odometer_reading: 48000 });
  const again = await create({ uuid: 'a-1', total_invoice_amount: 1180, services_break_up: [{ ...service, discount: 0 }] });
  const other = await create({ uuid: 'a-2' });
  // the changes in between are kept
  expect(again).toMatchObject({ order_id: first.order_id, due_amount: 1180, services_break_up: [{ discount: 0 }] });
  expect(other.external_order_id).toBe(first.external_order_id! + 1);
  expect(await countOrders()).toBe(before + 2);
  expect(first).toMatchObject({ order_status: 'CREATED', paid_amount: 0, due_amount: 1062, discount: 0 });
});

test.each<[string, string, unknown, boolean]>([
  ['has added a tag', 'tags', [1], false],
  ['has added a tag, even if its creator was the last to change it', 'tags', [1], true],
  [
    'has marked its work as done, even if its creator was the last to change it',
    'progress',
    { services_break_up: [{ ...service, done: true }] },
    true,
  ],
])('a correction that is sent as the same order again is refused if a colleague %s', async (space, path, work, isTouchedAgain) => {
  const { create, headers, read, request } = await garage(space);
  const { order_id } = await create({ uuid: 'c-1' });
  const { headers: colleague } = await signIn('imran', space);
  const send = (changes: object) => ask<Order>('POST oms/order/order', { ...request, uuid: 'c-1', ...changes }, headers);
  await ask(`PUT oms/order/${order_id}/${path}`, work, colleague);
  if (isTouchedAgain) await ask(`PUT oms/order/sub_status?order_id=${order_id}&status=Washed`, {}, headers);
  const before = await read(order_id);
  expect(await send({})).toMatchObject({ status: 200, body: { order_id } });
  const taxed = [{ ...service, tax_category: { ...tax_category, total_value: 28 } }];
  for (const correction of [
    { services_break_up: taxed, total_invoice_amount: 1152 },
    { odometer_reading: 48000 },
    { pre_service_images: ['a.png'] },
  ])
    expect(await send(correction)).toMatchObject({
      status: 400,
      body: { message: expect.stringContaining('has changed since') as string },
    });
  expect(await read(order_id)).toEqual(before);
});

test("an order that is no longer in progress doesn't keep its sub-status, such as waiting for parts", async () => {
  const { create, send } = await garage('sub-status');
  const { order_id } = await create({ uuid: 's-1' });
  const changeStatus = async (status: string) => (await send<Order>(`PUT oms/order/${order_id}`, { status })).body.order_sub_status;
  await changeStatus('IN_PROGRESS');
  await send(`PUT oms/order/sub_status?order_id=${order_id}&status=Waiting`, {});
  expect([await changeStatus('VEHICLE_READY'), await changeStatus('IN_PROGRESS')]).toEqual(['', '']);
});

test.each([
  ['inspection', 'inspection_id', {}],
  ['appointment', 'appointment_id', { scheduled_date: '2030-03-04T10:00:00' }],
])('an %s can only lead to a second order if the first one is cancelled', async (origin, id, details) => {
  const { create, request, send } = await garage(`origin-${origin}`);
  const { customer_id, user_car_id: vehicle_id } = request;
  const { body: created } = await send(`POST oms/${origin}`, { garage_id: 1, customer_id, vehicle_id, ...details });
  const order = { ...request, [id]: (created as unknown as Record<string, number>)[id] };
  const { order_id } = await create({ ...order, uuid: 'o-1' });
  expect((await create({ ...order, uuid: 'o-1' })).order_id).toBe(order_id);
  const { status, body } = await send('POST oms/order/order', { ...order, uuid: 'o-2' });
  expect([status, body]).toMatchObject([400, { message: `This ${origin} already has a repair order` }]);
  await send(`PUT oms/order/${order_id}`, { status: 'CANCELLED' });
  expect((await create({ ...order, uuid: 'o-3' })).order_id).toBeGreaterThan(order_id);
});

test('a counter sale that is sent again is billed as sent last, and its parts are booked off only once', async () => {
  const { get, read, request, send } = await garage('counter');
  const { headers: adviser } = await signIn('imran', 'counter');
  const { part_id } = (await send<{ part_id: number }>('POST oms/part', { garage_id: 1, part_name: 'Tow hook', mrp: 118 })).body;
  await send('POST oms/stock', { garage_id: 1, part_id, running_stock: 5 });
  const sell = async (quantity: number) => {
    const line = { part_id, part_name: 'Tow hook', quantity, unit_price: 100, discount: 10, tax_category };
    const lines = { services_break_up: [], parts_break_up: [line] };
    const sale = { ...request, ...lines, uuid: 's-1', order_type: 'COUNTER_SALE', user_car_id: undefined };
    return (await ask<Order>('POST oms/order/order', { ...sale, total_invoice_amount: 106.2 * quantity }, adviser)).body;
  };
  const { order_id } = await sell(2);
  // the discount isn't deducted from the total yet, as for every billed order
  const billed = { total_invoice_amount: 348.6, discount: 30, due_amount: 318.6 };
  expect(await sell(3)).toMatchObject({ order_id, order_status: 'PAYMENT_DUE', ...billed });
  const { invoice } = await read(order_id);
  expect(invoice).toMatchObject({ total: 318.6, gst_amount: 48.6, parts_list: [{ quantity: 3 }] });
  const stock = () => get(`oms/stock?garage_id=1&part_ids=${part_id}`);
  expect(await stock()).toMatchObject([{ running_stock: 2 }]);
  // a colleague has corrected the bill, which may have been handed to the customer already
  const { headers: colleague } = await signIn('anita', 'counter');
  await ask('POST oms/invoice', { order_id, uuid: 'corrected', total: 317.6, adjustment: -1 }, colleague);
  expect((await read(order_id)).invoice?.invoice_date).toBe(invoice?.invoice_date ?? 'a date');
  expect(await sell(3)).toMatchObject({ order_id, ...billed, due_amount: 317.6 });
  // the response must not suggest that a fourth piece was sold
  expect(await sell(4)).toMatchObject({ status: 400, message: expect.stringContaining('has changed since') as string });
  expect((await read(order_id)).invoice).toMatchObject({ uuid: 'corrected', total: 317.6 });
  await send('POST oms/payment/v2', [{ order_id, amount: 317.6, uuid: 's-2', payment_channel: 'CASH' }]);
  expect(await sell(3)).toMatchObject({ order_status: 'PAYMENT_DONE', ...billed, due_amount: 0 });
  expect(await sell(1)).toMatchObject({ status: 400 });
  expect(await stock()).toMatchObject([{ running_stock: 2 }]);
});

test('a counter sale that is sent again for another customer moves to them, or is a new sale if the first customer has paid', async () => {
  const { create, get, read, request, send } = await garage('another customer');
  const { orders } = await get<{ orders: Order[] }>('oms/order/search/v3?garage_id=1');
  const { customer_id, user_car_id } = orders.find((order) => order.customer_id !== request.customer_id)!;
  await send('POST oms/credit', { garage_id: 1, customer_id, enabled: true });
  await send('POST oms/credit', { garage_id: 1, customer_id: request.customer_id, enabled: false });
  const sale = { uuid: 's-3', order_type: 'COUNTER_SALE' };
  const { order_id } = await create(sale);
  for (const buyer of [{ customer_id, user_car_id }, {}, { customer_id, user_car_id: undefined }]) {
    const { customer_id: payer, user_car_id: vehicle } = { ...request, ...buyer };
    const { order_id: id, ...sold } = await create({ ...sale, ...buyer });
    const isCredit = Number(payer === customer_id);
    expect([id, sold.customer_id, sold.user_car_id, sold.credit_order]).toEqual([order_id, payer, vehicle, isCredit]);
  }
  await send('POST oms/payment/v2', [{ order_id, amount: 100, uuid: 's-4', payment_channel: 'CASH' }]);
  const paid = await read(order_id);
  expect(await create({ ...sale, customer_id, user_car_id: undefined })).toMatchObject({ order_id });
  const { order_id: next } = await create(sale);
  expect(next).not.toBe(order_id);
  expect(await create(sale)).toMatchObject({ order_id: next, customer_id: request.customer_id });
  expect(await read(order_id)).toEqual(paid);
});

test('an order goes from the estimate through the invoice to the last payment', async () => {
  const { send, get, create, read, request } = await garage('life');
  const { order_id } = await create();
  const address = `PUT oms/order/${order_id}`;

  await send(`${address}/progress`, { services_break_up: [{ ...service, unit_price: 1, done: true }] });
  expect((await read(order_id)).services_break_up).toMatchObject([{ unit_price: 1000, done: true }]);
  const ready = (await send(address, { status: 'VEHICLE_READY' })).body;
  // this editor was opened earlier, and doesn't deduct the discount from the total
  await send(address, { ...request, status: 'CREATED', total_invoice_amount: 1162 });
  expect(await read(order_id)).toMatchObject({
    order_status: 'VEHICLE_READY',
    total_invoice_amount: 1162,
    discount: 100,
    due_amount: 1062,
  });
  expect(ready.order_fulfilment_date).toBeTruthy();

  const pay = (uuid: string, amount: number) =>
    send<unknown[]>('POST oms/payment/v2', [{ order_id, amount, uuid, payment_channel: 'CASH', transaction_status: 'SUCCESS' }]);
  await pay('p-1', 62);
  const bill = { order_id, garage_id: 1, uuid: 'i-1', total: 1062, discount: null };
  const { body: first } = await send<{ invoice_id: number; invoice_link: string }>('POST oms/invoice', bill);
  expect(first.invoice_link).toMatch(/\/files\/1\/invoice-\d+-[\da-f-]{36}\.pdf$/);
  expect(await read(order_id)).toMatchObject({ order_status: 'PAYMENT_DUE', invoice_id: first.invoice_id, due_amount: 1000 });

  await pay('p-2', 999.5);
  // the client sends the payment and the invoice again because it got no response
  await pay('p-2', 999.5);
  await send('POST oms/invoice', bill);
  expect(await read(order_id)).toMatchObject({ order_status: 'PAYMENT_DONE', due_amount: 0.5 });
  await pay('p-3', -500);
  expect(await read(order_id)).toMatchObject({ order_status: 'PAYMENT_DUE', due_amount: 500.5 });

  const steps = await get<{ order_status: string }[]>(`oms/order_history/${order_id}`);
  expect(steps.map(({ order_status }) => order_status)).toEqual([
    'CREATED',
    'VEHICLE_READY',
    'VEHICLE_READY',
    'PAYMENT_DUE',
    'PAYMENT_DONE',
    'PAYMENT_DUE',
  ]);
});

test('a split bill charges customer and insurer their shares, and is settled when both have paid', async () => {
  const { send, get, create, read } = await garage('split');
  const line = { ...service, quantity: 2, unit_price: 100, discount: 0, insurance_percentage: 80 };
  const part = { part_id: 1, part_name: 'Horn', quantity: 1, unit_price: 50, insurance_percentage: 0 };
  const { order_id } = await create({ services_break_up: [line], parts_break_up: [part], total_invoice_amount: 286 });
  const split = (salvage_charge: number) =>
    send('POST oms/invoice/split_bill?garage_id=1', {
      invoice_data: { order_id, garage_id: 1, uuid: 's', salvage_charge, claim_charge: 30 },
    });
  expect((await split(131)).status).toBe(400);
  const load = () =>
    get<{ invoice_id: number; invoice_number: number; invoice_type: string; total: number }[]>(
      `oms/invoice/v2?order_id=${order_id}&garage_id=1`,
    );
  await split(20);
  // the order is now billed only to its customer, and then split again
  await send('POST oms/invoice', { order_id, uuid: 'w', total: 286 });
  expect(await load()).toMatchObject([{ invoice_type: 'CUSTOMER', total: 286 }]);
  await split(20);
  const bills = await load();
  const billTo = (type: string) => bills.find(({ invoice_type }) => invoice_type === type)!;
  expect([billTo('CUSTOMER').total, billTo('INSURANCE').total]).toEqual([147.2, 138.8]);
  // insurers ask for the number on their own bill
  const named = `oms/order/search/history?garage_id=1&invoice_id=${billTo('INSURANCE').invoice_number}`;
  expect((await get<{ orders: object[] }>(named)).orders).toMatchObject([{ order_id }]);
  for (const [side, status] of [
    ['INSURANCE', 'PAYMENT_DUE'],
    ['CUSTOMER', 'PAYMENT_DONE'],
  ] as const) {
    const { invoice_id, total } = billTo(side);
    await send('PUT oms/payment/all', [{ order_id, amount: total, uuid: side, invoice_id, payment_channel: 'CASH' }]);
    expect((await read(order_id)).order_status).toBe(status);
  }
});

test("an insurer's payment is never counted as the customer's, even if the bill is voided or split again", async () => {
  const { send, get, create, read } = await garage('payers');
  const line = { ...service, discount: 0, insurance_percentage: 80 };
  const { order_id, customer_id } = await create({ services_break_up: [line], total_invoice_amount: 1180 });
  const split = async (uuid: string) => {
    await send('POST oms/invoice/split_bill?garage_id=1', { invoice_data: { order_id, garage_id: 1, uuid } });
    return read(order_id);
  };
  const pay = async (amount: number, invoice_id?: number) =>
    send('POST oms/payment/v2', [{ order_id, amount, uuid: `${amount}/${invoice_id}`, payment_channel: 'CASH', invoice_id }]);
  const reopen = async () => {
    await get(`oms/invoice/void?cancel_reason=A&garage_id=1&order_id=${order_id}`);
    const cancelled = await read(order_id);
    await send(`PUT oms/order/${order_id}`, { status: 'VEHICLE_READY' });
    return cancelled;
  };
  const insurerPaid = { paid_amount_customer: 0, paid_amount_insurance: 944, due_amount: 236 };
  await pay(944, (await split('first')).insurance_invoice_id);
  await send('POST oms/invoice', { order_id, uuid: 'whole', total: 1180 });
  expect(await split('again')).toMatchObject(insurerPaid);
  expect(await reopen()).toMatchObject({ order_status: 'CANCELLED', due_amount: 0 });
  const splitAgain = await split('reopened');
  expect(splitAgain).toMatchObject(insurerPaid);
  // a voided order has no invoices, and both sides are refunded
  const overpaid = async () => (await get<{ total_overpaid: number }>(`oms/payment/customer/${customer_id}/summary`)).total_overpaid;
  const before = await overpaid();
  await pay(100, splitAgain.invoice_id);
  await get(`oms/invoice/void?cancel_reason=A&garage_id=1&order_id=${order_id}`);
  expect(round((await overpaid()) - before)).toBe(100);
  expect((await pay(-944)).status).toBe(400);
  await pay(-944, splitAgain.insurance_invoice_id);
  await pay(-100);
  const payments = await get<{ payer: string; amount: number }[]>(`oms/payment?garage_id=1&order_id=${order_id}`);
  expect(payments.map(({ payer, amount }) => `${payer} ${amount}`)).toEqual([
    'CUSTOMER -100',
    'INSURANCE -944',
    'CUSTOMER 100',
    'INSURANCE 944',
  ]);
  expect(await overpaid()).toBe(before);
  await send(`PUT oms/order/${order_id}`, { status: 'VEHICLE_READY' });
  expect(await split('last')).toMatchObject({ paid_amount_customer: 0, paid_amount_insurance: 0, due_amount: 1180 });
});

test("overpaying one order doesn't reduce what is due for others", async () => {
  const { send, get, create, read } = await garage('accounts');
  const [insurer] = await get<{ id: number }[]>('customer/insurance?garage_id=1');
  const line = { ...service, discount: 0, insurance_percentage: 50 };
  const { customer_id } = await create();
  const account = async () => {
    const summary = await get<Record<string, number>>(`oms/payment/customer/${customer_id}/summary`);
    const totals = await get<{ insuranceCompanyId: number; amount: number }[]>('oms/insurance/company?garage_id=1');
    const paid = await get<Record<string, number>>(`oms/insurance/company/paid/${insurer!.id}?garage_id=1`);
    const billed = totals.find(({ insuranceCompanyId }) => insuranceCompanyId === insurer!.id)?.amount ?? 0;
    return [summary['total_due']!, summary['total_overpaid']!, billed - paid['amount']!, paid['overpaid']!];
  };
  const bill = async (uuid: string, order_id: number) => {
    await send('POST oms/invoice/split_bill?garage_id=1', { invoice_data: { order_id, garage_id: 1, uuid } });
    return read(order_id);
  };
  const before = await account();
  const order = { services_break_up: [line], total_invoice_amount: 1180, insurance_company_id: insurer!.id };
  await bill('unpaid', (await create(order)).order_id);
  const { order_id, invoice_id, insurance_invoice_id } = await bill('paid', (await create(order)).order_id);
  for (const paid of [invoice_id, insurance_invoice_id])
    await send('POST oms/payment/v2', [{ order_id, amount: 590, uuid: `${paid}`, payment_channel: 'CASH', invoice_id: paid }]);
  await send(`PUT oms/order/${order_id}`, { ...order, services_break_up: [{ ...line, unit_price: 100 }], total_invoice_amount: 118 });
  await bill('smaller', order_id);
  const after = await account();
  expect(after.map((amount, index) => round(amount - before[index]!))).toEqual([590, 531, 590, 531]);
});

test('a payment for several orders is stored once and completely, or not at all', async () => {
  const { send, get, create } = await garage('many');
  const bill = async () => {
    const line = { service_id: 1, service_name: 'Wash', quantity: 1, unit_price: 100 };
    const { order_id } = await create({ services_break_up: [line], parts_break_up: [], total_invoice_amount: 100 });
    await send('POST oms/invoice', { order_id, total: 100 });
    return order_id;
  };
  const ids = [await bill(), await bill()];
  const pay = (who: string, ...order_ids: number[]) =>
    send(
      'PUT oms/payment/all',
      order_ids.map((order_id) => ({ order_id, amount: 100, payment_channel: 'CASH', uuid: `${who}${order_id}` })),
    );
  const paid = async () => Promise.all(ids.map(async (id) => (await get<object[]>(`oms/payment?order_id=${id}`)).length));
  await pay('colleague', ids[1]!);
  expect((await pay('cashier', ...ids)).status).toBe(400);
  expect(await paid()).toEqual([0, 1]);
  for (const time of ['first', 'again']) expect([time, (await pay('cashier', ids[0]!)).status]).toEqual([time, 200]);
  expect(await paid()).toEqual([1, 1]);
});

test('an order with an invoice is cancelled by voiding the invoice, an order without one directly', async () => {
  const { send, get, create, read } = await garage('ends');
  const { order_id } = await create();
  await send('POST oms/invoice', { order_id, uuid: 'v' });
  expect((await send(`PUT oms/order/${order_id}`, { status: 'CANCELLED' })).status).toBe(400);
  await get(`oms/invoice/void?cancel_reason=A%26B&garage_id=1&order_id=${order_id}`);
  expect(await read(order_id)).toMatchObject({ order_status: 'CANCELLED', cancel_reason: 'A&B' });
  expect(await get(`oms/invoice?order_id=${order_id}`)).toEqual({});

  // an order that was reopened after billing can be cancelled, which also voids its invoice
  const turn = (status: string) => send(`PUT oms/order/${order_id}`, { status });
  await turn('CREATED');
  await send('POST oms/invoice', { order_id, uuid: 'w' });
  await turn('CREATED');
  const { invoice_number } = await read(order_id);
  expect(invoice_number).toBeGreaterThan(0);
  // users can still find the order by the number of the void bill
  expect((await turn('CANCELLED')).body).toMatchObject({ invoice_number, order_status: 'CANCELLED' });
  expect((await read(order_id)).invoice_id).toBeUndefined();
  expect(await get(`oms/invoice?order_id=${order_id}`)).toEqual({});
});

test('each row is marked as done separately, even if several rows have the same item', async () => {
  const { send, create } = await garage('ticks');
  const lines = [1, 2, 1].map((service_id, index) => ({ ...service, service_id, quantity: index + 1 }));
  const { order_id } = await create({ services_break_up: lines, total_invoice_amount: undefined });
  const tick = async (...done: boolean[]) => {
    const services_break_up = lines.map((line, index) => ({ ...line, done: done[index] }));
    const { body } = await send(`PUT oms/order/${order_id}/progress`, { services_break_up });
    return body.services_break_up!.map((line) => !!line.done);
  };
  expect(await tick(true, false, false)).toEqual([true, false, false]);
  expect(await tick(false, false, true)).toEqual([false, false, true]);
});

test('due orders can be filtered by customer and by the day of the invoice', async () => {
  const { headers } = await signIn('anita', 'dues');
  const search = async (query: string) =>
    (
      await ask<{ orders: Order[] }>(
        `GET oms/invoice/search?garage_id=1&page_size=50&include_invoice=true&statuses=PAYMENT_DUE${query}`,
        undefined,
        headers,
      )
    ).body.orders;
  const all = await search('');
  const { customer_id, invoice } = all.at(-1)!;
  const ids = (orders: Order[]) => orders.map(({ order_id }) => order_id);
  expect(ids(await search(`&customer_id=${customer_id}`))).toEqual(ids(all.filter((item) => item.customer_id === customer_id)));
  const day = utcToLocal(invoice!.created_at!, 'Asia/Kolkata').slice(0, 10);
  const ofDay = all.filter((item) => utcToLocal(item.invoice!.created_at!, 'Asia/Kolkata').startsWith(day));
  expect(ids(await search(`&date_from=${day}T00:00:00&date_to=${day}T23:59:59`))).toEqual(ids(ofDay));
});

test.each([
  ['a price below 0', { services_break_up: [{ ...service, unit_price: -1000 }], total_invoice_amount: -1062 }],
  ['a discount above 100 %', { services_break_up: [{ ...service, discount: 101 }], total_invoice_amount: 0 }],
  ['a discount below 0', { services_break_up: [{ ...service, discount: -10 }], total_invoice_amount: 1298 }],
  ["an insurer's share above 100 %", { services_break_up: [{ ...service, insurance_percentage: 150 }] }],
  ['an infinite quantity', { services_break_up: [{ ...service, quantity: 'Infinity' }] }],
  ['a total below what its rows cost', { total_invoice_amount: 1061 }],
])('an order with %s is refused', async (name, figures) => {
  const { send, create, request } = await garage(name);
  expect((await send('POST oms/order/order', { ...request, ...figures })).status).toBe(400);
  const { order_id } = await create();
  expect((await send(`PUT oms/order/${order_id}`, { ...request, ...figures })).status).toBe(400);
  // the discounts of the rows, 100 before tax, aren't deducted from this total
  expect((await send(`PUT oms/order/${order_id}`, { ...request, total_invoice_amount: 1162 })).status).toBe(200);
});

test("a bill can't be overpaid, and can only be completed when it is paid", async () => {
  const { send, create, read } = await garage('completed');
  const { order_id } = await create();
  const pay = async (amount: number) =>
    (await send('POST oms/payment', { order_id, amount, payment_channel: 'CASH', uuid: `${amount}` })).status;
  const complete = async () => (await send('PUT oms/payment/complete_order', { id: order_id })).status;
  const bill = async (total: number, adjustment: number) => (await send('POST oms/invoice', { order_id, total, adjustment })).status;
  expect(await pay(62)).toBe(200);
  const cheaper = { order_id, total: 1, labour_list: [{ ...service, quantity: 1, unit_price: 1, discount: 0, tax_category: null }] };
  expect((await send('POST oms/invoice', cheaper)).status).toBe(400);
  expect([await bill(1, 0), await bill(62, -1000), await bill(1060, -2)]).toEqual([400, 400, 200]);
  expect([await complete(), await pay(999), await pay(997.5)]).toEqual([400, 400, 200]);
  expect(await read(order_id)).toMatchObject({ order_status: 'PAYMENT_DONE', due_amount: 0.5 });
});

test("users may change a bill if they may edit invoices, or if they created it and it isn't paid", async () => {
  const { send, create, read, request, headers: owner } = await garage('corrected');
  const { user_id, headers: adviser } = await signIn('imran', 'corrected');
  const cheaper = { ...request, services_break_up: [{ ...service, unit_price: 5 }], total_invoice_amount: 5.31 };
  const dearer = { ...request, services_break_up: [{ ...service, unit_price: 1100 }], total_invoice_amount: 1168.2 };
  const write = async (order_id: number, body: object) => (await ask(`PUT oms/order/${order_id}`, body, adviser)).status;
  const bill = async (order_id: number, uuid: string, headers = adviser) =>
    (await ask('POST oms/invoice', { order_id, uuid }, headers)).status;

  const { order_id: otherOrder } = await create();
  await bill(otherOrder, 'theirs', owner);
  expect([await write(otherOrder, cheaper), await write(otherOrder, request), await write(otherOrder, { comments: 'x' })]).toEqual([
    400, 400, 400,
  ]);
  expect(await bill(otherOrder, 'mine')).toBe(400);

  const { order_id } = await create();
  const pay = (amount: number) => send('POST oms/payment', { order_id, amount, payment_channel: 'CASH', uuid: `${amount}` });
  await pay(62);
  // the client got no response, and the customer wants something else meanwhile
  for (const body of [request, request, dearer]) expect([await write(order_id, body), await bill(order_id, 'first')]).toEqual([200, 200]);
  expect(await bill(order_id, 'second')).toBe(200);
  expect((await read(order_id)).invoice).toMatchObject({ uuid: 'second', total: 1168.2 });
  await pay(100);
  expect([await write(order_id, dearer), await bill(order_id, 'second')]).toEqual([200, 200]);
  expect([await write(order_id, cheaper), await bill(order_id, 'third')]).toEqual([400, 400]);
  expect(await read(order_id)).toMatchObject({ order_status: 'PAYMENT_DUE', due_amount: 1006.2 });

  // after a refund nothing is paid; the same applies if the invoice was created again after the payment
  await pay(-100);
  await send(`GET oms/invoice/generate?order_id=${order_id}`);
  expect([await write(order_id, request), await bill(order_id, 'third')]).toEqual([200, 200]);
  await pay(200);
  expect(await write(order_id, cheaper)).toBe(400);
  await send(`PUT oms/order/${order_id}`, { status: 'VEHICLE_READY' });
  expect([await bill(order_id, 'fourth'), await write(order_id, dearer), await bill(order_id, 'fifth')]).toEqual([200, 200, 200]);

  await send('PUT customer/garage/user/update', { user_id, roles: ['EDIT_INVOICE'] });
  expect([await write(otherOrder, dearer), await bill(otherOrder, 'mine')]).toEqual([200, 200]);
});

test("an order without a bill can't become due or paid, and only the owner can reopen a billed order", async () => {
  const { create, request, headers: owner } = await garage('statuses');
  const { headers: adviser } = await signIn('imran', 'statuses');
  const { order_id } = await create();
  const turn = async (status: string, headers = owner) => (await ask(`PUT oms/order/${order_id}`, { status }, headers)).status;
  for (const status of ['PAYMENT_DUE', 'PAYMENT_DONE', 'COMPLETED', 'ANYTHING'])
    expect([status, await turn(status)]).toEqual([status, 400]);
  await ask('POST oms/invoice', { order_id }, adviser);
  expect([await turn('PAYMENT_DONE'), await turn('COMPLETED')]).toEqual([400, 400]);
  await ask('POST oms/payment', { order_id, amount: 1062, payment_channel: 'CASH' }, owner);
  expect([await turn('PAYMENT_DUE', adviser), await turn('PAYMENT_DUE')]).toEqual([400, 200]);
  expect([await turn('IN_PROGRESS', adviser), await turn('IN_PROGRESS')]).toEqual([400, 200]);
  // it still has its bill
  expect([await turn('PAYMENT_DONE', adviser), await turn('VEHICLE_READY', adviser)]).toEqual([400, 200]);

  await turn('CANCELLED');
  const write = async (headers: typeof owner) => (await ask(`PUT oms/order/${order_id}`, request, headers)).status;
  expect([await write(adviser), await write(owner)]).toEqual([400, 200]);
});
