import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';
import type { orderView } from './records/order-view';

type Order = ReturnType<typeof orderView>;
interface Lines {
  services_break_up: { discount?: number }[];
  parts_break_up: { discount?: number }[];
}
const { ask, signIn } = startForTest();
const { headers } = await signIn('anita');
const send = async <T = { discount_code_id: number }>(address: string, body: object = {}) =>
  ask<T>(address, address.startsWith('GET') ? undefined : { garage_id: 1, ...body }, headers);
const person = { display_name: 'Meera', mobile_number: '919000000021', country_phone_code: '91' };
const { user_id: customer_id } = (await send<{ user_id: number }>('POST customer/customer', person)).body;
const car = { reg_number: 'KA01ZZ21' };
const { user_car_id } = (await send<{ user_car_id: number }>(`POST customer/customer/${customer_id}/user_car`, car)).body;

const code = { status: true, valid_from: '2024-01-01T00:00:00', unlimited: true };
const service = (service_number: string, quantity: number) => ({ service_id: 1, service_number, quantity, unit_price: 100 });
const part = (part_number: string, quantity: number) => ({ part_id: 1, part_number, quantity, unit_price: 100 });

test('each order with a code counts as one use, and earns the cashback once', async () => {
  const cashback = { is_discount_in_loyalty: true, loyalty_discount_type: 'PERCENTAGE', loyalty_discount_value: 10, max_cashback: 40 };
  const { discount_code_id } = (await send('POST coupon/discount_code', { ...code, ...cashback, discount_code: 'MONSOON' })).body;
  expect((await send('POST coupon/discount_code', { ...code, discount_code: 'monsoon' })).status).toBe(400);
  const order = { customer_id, user_car_id, order_type: 'REPAIR_ORDER', services_break_up: [service('S-1', 5)], total_invoice_amount: 500 };
  const create = async () => (await send<Order>('POST oms/order/order', { ...order, discount_code_id, discount_code: 'MONSOON' })).body;
  const [kept, cancelled] = [await create(), await create()];
  await send(`PUT oms/order/${cancelled.order_id}`, { status: 'CANCELLED' });
  expect((await send('GET coupon/discount_code/validate?garage_id=1&discount_code=MONSOON')).body).toMatchObject({ used_count: 1 });

  await send('POST oms/invoice', { order_id: kept.order_id });
  const pay = (amount: number, payment_channel = 'CASH') =>
    ask('POST oms/payment/v2', [{ order_id: kept.order_id, amount, payment_channel, uuid: `${amount}${payment_channel}` }], headers);
  const wallet = async () =>
    (await send<{ loyalty_response: object[] }>(`GET loyalty/loyalty?garage_id=1&customer_id=${customer_id}`)).body.loyalty_response;
  await pay(500);
  await pay(-100);
  for (const id of [null, discount_code_id]) await send(`PUT oms/order/${kept.order_id}`, { ...order, discount_code_id: id });
  await pay(60);
  expect(await wallet()).toMatchObject([{ point_balance: 40 }]);
  expect((await pay(41, 'LOYALTY_POINT')).status).toBe(400);
  await pay(40, 'LOYALTY_POINT');
  expect(await wallet()).toMatchObject([{ point_balance: 0 }]);
});

test("an appointment can't be booked with a code that is no longer active", async () => {
  const ended = { ...code, status: false, discount_code: 'ENDED', discount_type: 'PERCENTAGE', discount_value: 10 };
  const { discount_code_id } = (await send('POST coupon/discount_code', ended)).body;
  const appointment = { customer_id, vehicle_id: user_car_id, scheduled_date: '2030-03-04T10:00:00' };
  expect((await send('POST oms/appointment', { ...appointment, discount_code_id })).status).toBe(400);
  expect((await send('POST oms/appointment', appointment)).status).toBe(200);
});

const ANY_ITEM = { buy_item_number: '0', buy_quantity: 0, get_type: 'SERVICE', get_item_number: 'S-1' };
test.each([
  ['another item', { get_type: 'PART', get_item_number: 'P-1' }, [service('S-1', 2)], [part('P-1', 1)], [undefined, 50]],
  [
    'another item, with more pieces than are discounted',
    { get_type: 'PART', get_item_number: 'P-1' },
    [service('S-1', 2)],
    [part('P-1', 4)],
    [undefined, 12.5],
  ],
  ['too few items bought', { get_type: 'PART', get_item_number: 'P-1' }, [service('S-1', 1)], [part('P-1', 1)], [undefined, undefined]],
  ['any item bought', { buy_type: 'PART', ...ANY_ITEM }, [service('S-1', 1)], [part('P-1', 1)], [50, undefined]],
  ['any item bought, but there is none', { buy_type: 'PART', ...ANY_ITEM }, [service('S-1', 1)], [], [undefined]],
  ['the same item', { get_type: 'SERVICE', get_item_number: 'S-1' }, [service('S-1', 3)], [], [16.6667]],
  ['the same item, with none left to discount', { get_type: 'SERVICE', get_item_number: 'S-1' }, [service('S-1', 2)], [], [undefined]],
  [
    'any part',
    { get_type: 'PART', get_item_number: '0' },
    [service('S-1', 2)],
    [part('P-7', 1), part('P-8', 1)],
    [undefined, 50, undefined],
  ],
])(
  '"buy two services, get one item for half the price" gives the correct discounts: %s',
  async (name, gift, services_break_up, parts_break_up, discounts) => {
    const promotion_rule = { buy_type: 'SERVICE', buy_item_number: 'S-1', buy_quantity: 2, get_quantity: 1, discount: 50, ...gift };
    const { discount_code_id } = (
      await send('POST coupon/discount_code/v1', { ...code, type: 'PROMOTION', discount_code: name, promotion_rule })
    ).body;
    const { body } = await send<Lines>('POST coupon/discount_code/promotion/apply', {
      discount_code_id,
      services_break_up,
      parts_break_up,
    });
    expect([...body.services_break_up, ...body.parts_break_up].map(({ discount }) => discount)).toEqual(discounts);
  },
);

test('an order keeps its promotion rule, even if the garage has changed the promotion since', async () => {
  const rule = { buy_type: 'SERVICE', buy_item_number: 'S-1', buy_quantity: 2, get_type: 'PART', get_item_number: 'P-1', discount: 50 };
  const created = await send('POST coupon/discount_code/v1', { ...code, type: 'PROMOTION', discount_code: 'LESS', promotion_rule: rule });
  const lines = { services_break_up: [service('S-1', 2)], parts_break_up: [part('P-1', 1)] };
  const promised = { ...lines, discount_code_id: created.body.discount_code_id, promotion_rule: { ...rule, discount: 100 } };
  const priced = async (is_update: boolean) =>
    (await send<Lines>('POST coupon/discount_code/promotion/apply', { ...promised, is_update })).body.parts_break_up[0]!.discount;
  // for a new order, the rule in the request is ignored
  expect([await priced(true), await priced(false)]).toEqual([100, 50]);
});

test.each([
  ['switched off', { status: false }],
  ['expired', { valid_till: '2024-02-01T00:00:00' }],
  ['only valid on other days', { applicable_days: ['NEVER'] }],
  ['only for another customer', { customer_ids: [customer_id + 1] }],
  ['only for larger orders', { minimum_order_amount: 1000 }],
])('a code that is %s is refused', async (name, limits) => {
  const { discount_code_id } = (await send('POST coupon/discount_code', { ...code, ...limits, discount_code: name })).body;
  const order = { discount_code_id, customer_id, total_order_amount: 999, services_break_up: [service('S-1', 1)] };
  expect((await send('POST coupon/discount_code/promotion/apply', order)).status).toBe(400);
});

test("an order can't get a code that isn't valid, but keeps the code that it has already", async () => {
  const order = { customer_id, user_car_id, order_type: 'REPAIR_ORDER', services_break_up: [service('S-1', 1)], total_invoice_amount: 100 };
  const created = await send('POST coupon/discount_code', { ...code, discount_code: 'ONCE', unlimited: false, max_usage_count: 1 });
  const { discount_code_id } = created.body;
  const create = (uuid: string) => send<Order>('POST oms/order/order', { ...order, uuid, discount_code_id, discount_code: 'ONCE' });
  const { order_id } = (await create('first')).body;
  expect((await create('first')).body.order_id).toBe(order_id);
  const second = await create('second');
  expect([second.status, second.body]).toMatchObject([400, { message: 'You have exhausted all discount code' }]);

  await send(`PUT coupon/discount_code/${discount_code_id}`, { status: false });
  const save = (codeMembers: object) => send(`PUT oms/order/${order_id}`, { ...order, ...codeMembers });
  expect((await save({ discount_code_id, discount_code: 'ONCE' })).status).toBe(200);
  expect((await save({ discount_code_id: null, discount_code: null })).status).toBe(200);
  expect((await save({ discount_code_id, discount_code: 'ONCE' })).status).toBe(400);
  expect((await send('GET coupon/discount_code/validate?garage_id=1&discount_code=ONCE')).body).toMatchObject({ used_count: 0 });
});

test.each([
  // the line already has a discount of 20 %
  ['a percent', { discount_type: 'PERCENTAGE', discount_value: 10 }, 28, 40],
  ['an amount', { discount_type: 'AMOUNT', discount_value: 40 }, 28, 40],
  ['only cashback', { is_discount_in_loyalty: true, loyalty_discount_value: 5 }, 20, 0],
])('the log of a code shows the discount without that of the line: %s', async (name, terms, discount, expected) => {
  const { discount_code_id } = (await send('POST coupon/discount_code', { ...code, ...terms, discount_code: name })).body;
  const lines = { services_break_up: [{ ...service('S-1', 5), discount }] };
  await send('POST oms/order/order', { customer_id, order_type: 'REPAIR_ORDER', ...lines, discount_code_id });
  const { body } = await send<{ content: object[] }>(`GET coupon/discount_code_usage_log?discount_code_id=${discount_code_id}`);
  expect(body.content).toMatchObject([{ discount_amount: expected }]);
});

test('a cancelled order can only be reopened if its code can still be used', async () => {
  const order = { customer_id, order_type: 'REPAIR_ORDER', services_break_up: [service('S-1', 1)], total_invoice_amount: 100 };
  const created = await send('POST coupon/discount_code', { ...code, discount_code: 'LAST', unlimited: false, max_usage_count: 1 });
  const { discount_code_id } = created.body;
  const create = async () => (await send<Order>('POST oms/order/order', { ...order, discount_code_id })).body.order_id;
  const move = async (id: number, status: string) => (await send(`PUT oms/order/${id}`, { status })).status;
  const first = await create();
  expect([await move(first, 'CANCELLED'), await move(first, 'CREATED'), await move(first, 'CANCELLED')]).toEqual([200, 200, 200]);
  const second = await create();
  expect(await move(first, 'CREATED')).toBe(400);
  expect([await move(second, 'CANCELLED'), await move(first, 'CREATED')]).toEqual([200, 200]);
});

test('promotions are suggested for the item that must be bought', async () => {
  const rule = { buy_type: 'SERVICE', buy_item_number: 'S-77', buy_quantity: 2, get_type: 'PART', get_item_number: '0', get_quantity: 1 };
  await send('POST coupon/discount_code/v1', {
    ...code,
    type: 'PROMOTION',
    discount_code: 'OFFER',
    promotion_rule: { ...rule, discount: 50 },
  });
  const offers = async (service_number: string) =>
    (
      await send<object[]>('POST coupon/discount_code/promotion/suggest', {
        buy_type: 'SERVICE',
        service_id: 1,
        service_number,
        customer_id,
      })
    ).body;
  expect([await offers('S-77'), await offers('S-78')]).toMatchObject([[rule], []]);
});
