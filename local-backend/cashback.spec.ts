import { afterEach, expect, test, vi } from 'vitest';
import type { LoyaltyTransaction, LoyaltyWallet } from '#backend/discounts';
import { startForTest } from './engine/testing';
import type { orderView } from './records/order-view';

type Order = ReturnType<typeof orderView>;
const { ask, signIn } = startForTest();
// before the sign-in, because a session ends after 30 unused days
const now = Date.now();
const { headers } = await signIn('anita');
const send = async <T = object>(address: string, body: object = {}) => {
  const { status, body: answer } = await ask<T>(address, address.startsWith('GET') ? undefined : { garage_id: 1, ...body }, headers);
  expect(status, address).toBe(200);
  return answer;
};
const pay = (order_id: number, amount: number, payment_channel = 'CASH') =>
  ask('POST oms/payment/v2', [{ order_id, amount, payment_channel }], headers);

const cashback = { is_discount_in_loyalty: true, loyalty_discount_type: 'PERCENTAGE', loyalty_discount_value: 10 };
const code = { ...cashback, discount_code: 'BACK', status: true, unlimited: true, valid_from: '2024-01-01T00:00:00' };
const { discount_code_id } = await send<{ discount_code_id: number }>('POST coupon/discount_code', code);

/** The same code, with cashback that expires after this number of days. */
const codeFor = async (loyalty_validity: number) => {
  const limited = { ...code, discount_code: `BACK${loyalty_validity}`, loyalty_validity };
  const { discount_code_id } = await send<{ discount_code_id: number }>('POST coupon/discount_code', limited);
  return { discount_code_id };
};
const passDays = (days: number) => vi.useFakeTimers({ toFake: ['Date'], now: now + days * 24 * 3600_000 });
afterEach(() => void vi.useRealTimers());

const line = { service_id: 1, service_name: 'Polish', quantity: 3, unit_price: 33.35 };
/** Creates a customer without points. Each order is for 100.05, which earns 10.01 points. */
async function customer() {
  const person = { display_name: 'Joseph', mobile_number: '9845123456', country_phone_code: '91' };
  const { user_id } = await send<{ user_id: number }>('POST customer/customer', person);
  const log = `GET loyalty/loyalty_transaction_log?garage_id=1&customer_id=${user_id}`;
  return {
    points: async () =>
      (await send<{ loyalty_response: LoyaltyWallet[] }>(`GET loyalty/loyalty?garage_id=1&customer_id=${user_id}`)).loyalty_response[0]
        ?.point_balance,
    history: async () =>
      (await send<{ loyalty_transaction_logs: LoyaltyTransaction[] }>(log)).loyalty_transaction_logs
        .map(({ transaction_type, balance_used, reason }) => [transaction_type === 'CREDIT' ? balance_used : -balance_used, reason])
        .reverse(),
    buy: async (more: object = { discount_code_id }) => {
      const sale = { order_type: 'REPAIR_ORDER', customer_id: user_id, services_break_up: [line], total_invoice_amount: 100.05 };
      const { order_id } = await send<Order>('POST oms/order/order', { ...sale, ...more });
      await send('POST oms/invoice', { order_id });
      await pay(order_id, 100.05);
      return order_id;
    },
  };
}
const reopen = (order_id: number) => send(`PUT oms/order/${order_id}`, { status: 'CREATED' });
/** Completes the order without a payment, because it was paid before. */
async function billAgain(order_id: number) {
  await send('POST oms/invoice', { order_id });
  await send('PUT oms/payment/complete_order', { id: order_id });
}

test('returning items one by one takes back exactly the cashback that was earned with them', async () => {
  const { buy, points, history } = await customer();
  const returnRequest = { parent_order_id: await buy(), payment_method: 'CASH', total_amount: 33.35 };
  for (let piece = 0; piece < 3; piece++)
    await send('POST oms/order_return', { ...returnRequest, services_break_up: [{ ...line, quantity: 1 }] });
  expect(await points()).toBe(0);
  expect(await history()).toEqual([[10.01, undefined], ...[-3.34, -3.33, -3.34].map((share) => [share, 'ITEMS_RETURNED'])]);
});

test('cashback is taken back when the invoice becomes invalid, and earned again with the next invoice', async () => {
  const { buy, points, history } = await customer();
  const order_id = await buy();
  await reopen(order_id);
  expect(await points()).toBe(0);
  await billAgain(order_id);
  expect(await points()).toBe(10.01);
  await send(`GET oms/invoice/void?order_id=${order_id}&cancel_reason=Mistake`);
  expect(await history()).toEqual([10.01, -10.01, 10.01, -10.01].map((moved) => [moved, moved < 0 ? 'INVOICE_CHANGED' : undefined]));
});

test('cashback that was already spent is neither taken back nor earned twice', async () => {
  const { buy, points } = await customer();
  const order_id = await buy();
  const dearer = { services_break_up: [line, { ...line, quantity: 1, unit_price: 10 }], total_invoice_amount: 110.05 };
  await pay(await buy(dearer), 8, 'LOYALTY_POINT');
  expect(await points()).toBe(2.01);
  await reopen(order_id);
  expect(await points()).toBe(0);
  await billAgain(order_id);
  expect(await points()).toBe(2.01);
});

test('when points are refunded for a cancelled order, the cashback that it still owes is taken back', async () => {
  const { buy, points } = await customer();
  await buy();
  const dearer = { services_break_up: [line, { ...line, quantity: 1, unit_price: 10 }], total_invoice_amount: 110.05 };
  const order_id = await buy({ ...dearer, discount_code_id });
  await pay(order_id, 10, 'LOYALTY_POINT');
  await pay(await buy(dearer), 10, 'LOYALTY_POINT');
  await send(`GET oms/invoice/void?order_id=${order_id}&cancel_reason=Mistake`);
  expect(await points()).toBe(0);
  await pay(order_id, -10, 'LOYALTY_POINT');
  expect(await points()).toBe(0.01);
});

test.each([
  ['that never expire', 0],
  ['that expire', 90],
  ['that are valid for thousands of years', 4_000_000],
])('a customer who returns both the items that earned points and those paid with them keeps no points %s', async (_, days) => {
  const { buy, points, history } = await customer();
  const limited = await codeFor(days);
  const [earning, returned] = [await buy(limited), await buy(limited)];
  expect(await points()).toBe(20.02);
  const dearer = { services_break_up: [line, { ...line, quantity: 1, unit_price: 20 }], total_invoice_amount: 120.05 };
  const paid = await buy(dearer);
  await pay(paid, 20, 'LOYALTY_POINT');
  await send(`GET oms/invoice/void?order_id=${earning}&cancel_reason=Mistake`);
  const returnRequest = { payment_method: 'CASH', services_break_up: [line] };
  await send('POST oms/order_return', { ...returnRequest, parent_order_id: returned, total_amount: 100.05 });
  expect(await points()).toBe(0);
  await pay(paid, -5, 'LOYALTY_POINT');
  expect(await points()).toBe(0);
  await send(`GET oms/invoice/void?order_id=${paid}&cancel_reason=Mistake`);
  await pay(paid, -15, 'LOYALTY_POINT');
  expect(await points()).toBe(0);
  expect((await history()).reduce((sum, [moved]) => sum + Math.round(Number(moved) * 100), 0)).toBe(0);
});

test("cashback expires after the number of days set in its code, and expired points aren't taken back when the order is reopened", async () => {
  const { buy, points, history } = await customer();
  const order_id = await buy(await codeFor(30));
  await buy();
  passDays(30);
  expect(await points()).toBe(20.02);
  passDays(31);
  const movements = [10.01, 10.01, -10.01];
  expect((await history()).map(([moved]) => moved)).toEqual(movements);
  expect(await points()).toBe(10.01);
  const returnRequest = { parent_order_id: order_id, payment_method: 'CASH', total_amount: 33.35 };
  await send('POST oms/order_return', { ...returnRequest, services_break_up: [{ ...line, quantity: 1 }] });
  await reopen(order_id);
  expect((await history()).slice(2)).toEqual([[-10.01, 'LAPSED']]);
  await billAgain(order_id);
  expect(await points()).toBe(10.01);
});

test('points that expire first are spent first, and keep their expiry date when they are refunded', async () => {
  const { buy, points, history } = await customer();
  for (const days of [20, 10]) await buy(await codeFor(days));
  const order_id = await buy({ services_break_up: [line, { ...line, quantity: 1, unit_price: 20 }], total_invoice_amount: 120.05 });
  await pay(order_id, 12, 'LOYALTY_POINT');
  passDays(11);
  expect(await points()).toBe(8.02);
  const find = `GET oms/order/search/v3?garage_id=1&order_id=${order_id}&include_payment=true`;
  expect(await send(find)).toMatchObject({ orders: [{ lapsed_points: 10.01 }] });
  await pay(order_id, -5, 'LOYALTY_POINT');
  expect(await points()).toBe(10.01);
  passDays(21);
  expect(await points()).toBe(0);
  expect((await history()).slice(2).map(([moved]) => moved)).toEqual([-12, 5, -3.01, -1.99, -8.02]);
});
