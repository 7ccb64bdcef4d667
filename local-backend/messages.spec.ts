import { expect, test } from 'vitest';
import { linesOfPdf, startForTest } from './engine/testing';
import type { Invoice } from './records/invoices';
import type { orderView } from './records/order-view';

type Order = ReturnType<typeof orderView>;
const { app, ask, signIn } = startForTest();
const { headers } = await signIn('rajesh');
const send = async <T = Order>(address: string, body?: unknown) => (await ask<T>(address, body, headers)).body;
const [existing] = (await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1')).orders;
const line = { service_name: 'Polish', quantity: 1, unit_price: 500, insurance_percentage: 40 };

const create = async () => {
  const { customer_id, user_car_id } = existing!;
  return send('POST oms/order/order', { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, user_car_id, services_break_up: [line] });
};
/** Returns the messages that the customer gets because of an action. */
async function messagesDuring(action: () => Promise<unknown>): Promise<string[]> {
  const outbox = async () => send<{ data: string }[]>('GET _test/outbox');
  const before = (await outbox()).length;
  await action();
  const all = await outbox();
  return all.slice(0, all.length - before).map(({ data }) => data.split('\n')[1]!);
}
const pay = (order_id: number, ...paid: object[]) =>
  send<{ payment_receipt_link: string }[]>(
    'POST oms/payment/v2?is_notification_required=true',
    paid.map((item, index) => ({ order_id, payment_channel: 'CASH', uuid: `${order_id} ${index} ${JSON.stringify(item)}`, ...item })),
  );
const offeredText = (name: string, order_id: number) =>
  send<string>(`GET oms/template/whatsapp?garage_id=1&name=${name}&order_id=${order_id}`).then((text) => text.split('\n')[1]);

test('customers get one message for their own payments, and one for a refund', async () => {
  const { order_id, external_order_id: number } = await create();
  const thanks = `We have received your payment for order ${number}.`;
  expect(await messagesDuring(() => pay(order_id, { amount: 100 }, { amount: 200, payment_channel: 'UPI' }))).toEqual([thanks]);

  const back = await messagesDuring(async () => {
    const [{ payment_receipt_link } = { payment_receipt_link: '' }] = await pay(order_id, { amount: -50 });
    const receipt = linesOfPdf((await app.inject({ url: new URL(payment_receipt_link).pathname, headers })).rawPayload);
    expect(receipt).toContain('Paid back 50.00');
  });
  expect(back).toEqual([`We have paid you back INR 50.00 for order ${number}.`]);

  await send('POST oms/invoice/split_bill?garage_id=1', { invoice_data: { order_id, garage_id: 1, uuid: 's' } });
  const bills = await send<Invoice[]>(`GET oms/invoice/v2?order_id=${order_id}&garage_id=1`);
  const { invoice_id } = bills.find(({ invoice_type }) => invoice_type === 'INSURANCE')!;
  // the customer's share is 300, of which 250 are paid
  expect(await offeredText('PAYMENT_DUE', order_id)).toContain('Amount due: INR 50.00');
  expect(await messagesDuring(() => pay(order_id, { amount: 200, invoice_id }))).toEqual([]);
  await pay(order_id, { amount: 50 });
  expect(await offeredText('PAYMENT_DUE', order_id)).toContain('fully paid');
});

test('a payment is confirmed even if the order is on hold', async () => {
  const { order_id, external_order_id: number } = await create();
  await send(`PUT oms/order/${order_id}`, { status: 'ON_HOLD' });
  expect(await messagesDuring(() => pay(order_id, { amount: 100 }))).toEqual([`We have received your payment for order ${number}.`]);
});

test('messages contain no links that only open on this machine', async () => {
  const { order_id } = await create();
  const message = await send<string>(`GET oms/template/whatsapp?garage_id=1&name=CREATED&order_id=${order_id}`);
  expect(message).toContain('We have opened order');
  expect(message).not.toContain('http');
});

test('a message that is all a user asks for is refused if no email can be sent', async () => {
  const { customer_id, user_car_id: vehicle_id, obfuscated_order_id } = await create();
  const groups = { inspection_groups: [{ group_name: 'Wheels', inspection_task_requests: [{ task_desc: 'Tyres', value: 'green' }] }] };
  const sheet = { garage_id: 1, status: 'CREATED', customer_id, vehicle_id, ...groups };
  const { inspection_id } = await send<{ inspection_id: number }>('POST oms/inspection', sheet);
  const requests: [string, object][] = [
    ['POST oms/order_feedback', { customer_id, obfuscated_order_id, garage_id: 1 }],
    [`POST oms/inspection/notify/${inspection_id}?garage_id=1`, {}],
  ];
  const statuses = () => Promise.all(requests.map(async ([address, body]) => (await ask(address, body, headers)).status));
  expect(await statuses()).toEqual([400, 400]);
  await send(`PUT customer/customer/${customer_id}`, { primary_email: 'asha@customer.example' });
  expect(await statuses()).toEqual([200, 200]);
});

test("the message for a cancelled order says that it is cancelled, in the garage's language", async () => {
  const { order_id, external_order_id: number } = await create();
  await send(`PUT oms/order/${order_id}`, { status: 'CANCELLED', cancel_reason: 'Sold' });
  expect(await offeredText('PAYMENT_DONE', order_id)).toMatch(new RegExp(`^Order ${number} for your .* is cancelled.$`));
  await send('PUT customer/garage/1', { ...(await send<object>('GET customer/garage/1')), language_code: 'sp' });
  expect(await offeredText('PAYMENT_DONE', order_id)).toMatch(new RegExp(`^La orden ${number} de su .* está cancelada.$`));
});
