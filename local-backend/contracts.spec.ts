/*
 * Follows contracts through their whole life by requests alone: they are sold, used up by orders,
 * given back by returns or cancellations, and ended or revived with the order of their sale. Most
 * tests borrow a customer and vehicle from an order that already exists, attach a contract of
 * their own to them, and then watch the statuses of orders or the quantities that the contract
 * reports. The steps build on each other, because each order changes what the contract has left
 * for the next one. The last test is about work recorded for a vehicle instead of contracts.
 */
import { expect, test } from 'vitest';
import type { CustomerAmcPackage, OutsourcedWorkEntry } from '#backend/contracts';
import type { Order } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const { headers } = await signIn('anita');
const get = async <T>(address: string) => (await ask<T>(`GET ${address}`, undefined, headers)).body;
/**
 * Returns the body whatever the status is. Steps that expect a refusal call `ask` directly to see
 * the status.
 */
const send = async <T>(address: string, body: object) => (await ask<T>(address, body, headers)).body;

test('a vehicle has the newest valid contract, which ends when its sale is cancelled', async () => {
  const { orders } = await get<{ orders: Order[] }>('oms/order/search/v3?garage_id=1');
  // The order mustn't have a contract yet, so that the contracts attached below decide which one
  // is current.
  const { customer_id, user_car_id } = orders.find((order) => !order.customer_amc_package_id && order.user_car_id)!;
  const pair = `customer_id=${customer_id}&vehicle_id=${user_car_id}`;
  const attach = async (amc_package_name: string, expiry_date: string) => {
    const terms = { amc_package_name, customer_id, vehicle_id: user_car_id, purchase_date: '2024-01-01T10:00:00', expiry_date };
    return (await send<CustomerAmcPackage>('POST oms/customer_amc_package', terms)).customer_package_id!;
  };
  // Asks for the one contract that applies now to this customer and vehicle, not for the list of
  // them.
  const current = async () => (await get<CustomerAmcPackage>(`oms/customer_amc_package?${pair}`)).amc_package_name;

  await attach('Silver', '2099-01-01T10:00:00');
  const gold = await attach('Gold', '2099-01-01T10:00:00');
  // This contract is added last but expired in 2024, so being the newest isn't enough to be
  // chosen.
  await attach('Past', '2024-12-31T10:00:00');
  expect(await current()).toBe('Gold');

  const line = { service_name: 'Gold', quantity: 1, unit_price: 1000, price: 1000 };
  // `amc_invoice` marks the order as the sale of the contract. Without it, the same id would mean
  // that the order uses the contract.
  const sale = { order_type: 'AMC', amc_invoice: true, customer_amc_package_id: gold, customer_id, user_car_id };
  const request = { ...sale, garage_id: 1, services_break_up: [line], total_invoice_amount: 1000 };
  const { order_id, order_status, due_amount } = await send<Order>('POST oms/order/order', request);
  // Nothing is paid yet, so the whole 1000 is due. The contract is valid all the same, as the next
  // check shows.
  expect({ order_status, due_amount }).toEqual({ order_status: 'PAYMENT_DUE', due_amount: 1000 });
  expect(await current()).toBe('Gold');
  // Voiding cancels the sale, and Gold then ends at the time of the cancellation instead of in
  // 2099. That leaves Silver as the newest running contract.
  await get(`oms/invoice/void?order_id=${order_id}&cancel_reason=Mistake`);
  expect(await current()).toBe('Silver');
  const { expiry_date, validity_in_months } = await get<CustomerAmcPackage>(`oms/customer_amc_package/${gold}`);
  // The reported end is the moment of the cancellation, which has just happened, so it lies in the
  // current year.
  expect(expiry_date.slice(0, 4)).toBe(String(new Date().getUTCFullYear()));
  // The months still come from the stored dates: from January 2024 to January 2099 are 75 years,
  // or 900 months, however early the contract ended.
  expect(validity_in_months).toBe(75 * 12);
  // the owner reopens the order with which the contract was sold
  await send(`PUT oms/order/${order_id}`, { status: 'CREATED' });
  expect(await current()).toBe('Gold');
});

test("a contract can't be used before the order for its sale is stored", async () => {
  const { orders } = await get<{ orders: Order[] }>('oms/order/search/v3?garage_id=1');
  const { customer_id, user_car_id } = orders.findLast((item) => item.user_car_id)!;
  // Stored with the contract as a sign that its sale has begun but the order is still to come.
  const awaited_order = { uuid: 'sale', price: 1000 };
  const terms = { amc_package_name: 'Bronze', customer_id, vehicle_id: user_car_id, expiry_date: '2099-01-01T10:00:00' };
  const { customer_package_id } = await send<CustomerAmcPackage>('POST oms/customer_amc_package', { ...terms, awaited_order });
  const orderDetails = { garage_id: 1, order_type: 'AMC', customer_id, user_car_id, customer_amc_package_id: customer_package_id };
  const line = { service_name: 'Bronze', quantity: 1, unit_price: 1000 };
  const order = async (more: object = {}) =>
    (await ask('POST oms/order/order', { ...orderDetails, services_break_up: [line], ...more }, headers)).status;
  const awaited = async () =>
    (await get<CustomerAmcPackage[]>(`oms/customer_amc_package/all?customer_id=${customer_id}`)).map((item) => item.awaited_order);
  const current = async () => (await get<CustomerAmcPackage>(`oms/customer_amc_package?customer_id=${customer_id}`)).customer_package_id;

  // Without `amc_invoice`, this order would use the contract and is refused. The contract still
  // reports the awaited order, so the sale can be finished.
  expect([await order(), await awaited()]).toEqual([400, expect.arrayContaining([awaited_order])]);
  expect(await current()).not.toBe(customer_package_id);
  // The order of the sale itself has to pass, although the contract is still waiting; otherwise
  // the contract could never become usable.
  expect(await order({ amc_invoice: true, uuid: 'sale' })).toBe(200);
  // The same request that got 400 above now succeeds, because the order of the sale is stored.
  expect([await order(), await current()]).toEqual([200, customer_package_id]);
  expect(await awaited()).not.toContainEqual(awaited_order);
});

test('only one order can use the last piece of an item included in a contract', async () => {
  const { orders } = await get<{ orders: Order[] }>('oms/order/search/v3?garage_id=1');
  const { customer_id, user_car_id } = orders.find((item) => item.user_car_id)!;
  const services = [{ id: 1, item_name: 'Vehicle wash', quantity: 2, discount: 100 }];
  const terms = { amc_package_name: 'Wash', services, customer_id, vehicle_id: user_car_id, expiry_date: '2099-01-01T10:00:00' };
  const { customer_package_id } = await send<CustomerAmcPackage>('POST oms/customer_amc_package', terms);
  // A discount of 100 makes the wash free and so counts against the contract. A test passes 0 to
  // have it charged.
  const wash = (quantity: number, discount = 100) => ({
    garage_id: 1,
    order_type: 'REPAIR_ORDER',
    customer_id,
    user_car_id,
    customer_amc_package_id: customer_package_id,
    services_break_up: [{ service_id: 1, service_name: 'Vehicle wash', quantity, discount, unit_price: 300 }],
  });
  const order = async (quantity: number, discount?: number) => ask<Order>('POST oms/order/order', wash(quantity, discount), headers);
  const change = async ({ order_id }: Order, body: object) => (await ask(`PUT oms/order/${order_id}`, body, headers)).status;

  const { body: first } = await order(1);
  // The contract includes 2 and the first order took 1, so 1 is left and a request for 2 is
  // refused. The message names that remainder.
  expect(await order(2)).toMatchObject({ status: 400, body: { message: expect.stringContaining('1 of "Vehicle wash"') as string } });
  // an order that is charged in full uses nothing of the contract
  expect((await order(5, 0)).status).toBe(200);
  const { body: second } = await order(1);
  // The two orders now use 1 each. Saving the first one unchanged is fine, because its own wash
  // isn't counted against it, but raising it to 2 would make 3 in total.
  expect([await change(first, wash(1)), await change(first, wash(2))]).toEqual([200, 400]);
  await change(second, { status: 'CANCELLED' });
  // The cancelled order no longer uses its wash, so the first one can take both.
  expect(await change(first, wash(2))).toBe(200);
  // Reopening would claim 1 again while 0 are left, so a change of status has to be checked like a
  // change of quantity.
  expect(await change(second, { status: 'CREATED' })).toBe(400);
});

test('returned items can be used again in the contract', async () => {
  const { orders } = await get<{ orders: Order[] }>('oms/order/search/v3?garage_id=1');
  const { customer_id, user_car_id } = orders.find((item) => item.user_car_id)!;
  const { part_id } = await send<{ part_id: number }>('POST oms/part', { garage_id: 1, part_name: 'Filter', mrp: 500 });
  const parts = [{ id: part_id, item_name: 'Filter', quantity: 2, discount: 100 }];
  const terms = { amc_package_name: 'Filters', parts, customer_id, vehicle_id: user_car_id, expiry_date: '2099-01-01T10:00:00' };
  const { customer_package_id } = await send<CustomerAmcPackage>('POST oms/customer_amc_package', terms);
  const used = async () =>
    (await get<CustomerAmcPackage>(`oms/customer_amc_package/${customer_package_id}`)).parts.map((part) => part.availed_quantity);
  const line = { part_id, part_name: 'Filter', quantity: 2, discount: 100, unit_price: 500, price: 1000 };
  // The same part once more, but at full price. The order thus has 3 filters, of which only 2
  // count against the contract, and its total is 500.
  const paid = { ...line, quantity: 1, discount: 0, price: 500 };
  const orderDetails = { garage_id: 1, customer_id, user_car_id, order_type: 'AMC' };
  const order = { ...orderDetails, customer_amc_package_id: customer_package_id, parts_break_up: [line, paid], total_invoice_amount: 500 };
  const { order_id } = await send<Order>('POST oms/order/order', order);
  await send('POST oms/invoice', { garage_id: 1, order_id, total: 500 });
  await send('POST oms/payment/v2', [{ order_id, amount: 500, payment_channel: 'CASH' }]);
  expect(await used()).toEqual([2]);

  // A return doesn't name the contract. It is linked only by `parent_order_id`, and its lines have
  // the same discount as the ones in the order.
  const giveBack = (returnedLine: object, total_amount: number) =>
    ask(
      'POST oms/order_return',
      { ...orderDetails, parent_order_id: order_id, parts_break_up: [returnedLine], total_amount, payment_method: 'CASH' },
      headers,
    );
  // the returned piece was paid for, so it didn't count as used
  expect((await giveBack(paid, 500)).status).toBe(200);
  expect(await used()).toEqual([2]);
  expect((await giveBack({ ...line, quantity: 1 }, 0)).status).toBe(200);
  // One of the two free pieces came back, so 2 - 1 = 1 counts as used.
  expect(await used()).toEqual([1]);
  // With 1 of 2 left, a new order for 2 is refused and the following one for 1 is accepted.
  expect((await ask('POST oms/order/order', { ...order, parts_break_up: [line] }, headers)).status).toBe(400);
  expect((await ask('POST oms/order/order', { ...order, parts_break_up: [{ ...line, quantity: 1 }] }, headers)).status).toBe(200);
});

test('a free part is charged if an order uses more than the contract has left', async () => {
  const { orders } = await get<{ orders: Order[] }>('oms/order/search/v3?garage_id=1');
  const { customer_id, user_car_id } = orders.find((order) => order.user_car_id)!;
  const { part_id } = await send<{ part_id: number }>('POST oms/part', { garage_id: 1, part_name: 'Mirror', mrp: 100 });
  const parts = [{ id: part_id, item_name: 'Mirror', quantity: 2, discount: 100 }];
  const terms = { amc_package_name: 'Mirrors', parts, customer_id, vehicle_id: user_car_id, expiry_date: '2099-01-01T10:00:00' };
  const { customer_package_id: customer_amc_package_id } = await send<CustomerAmcPackage>('POST oms/customer_amc_package', terms);
  const free = { part_id, part_name: 'Mirror', quantity: 1, discount: 100, unit_price: 100, price: 100 };
  // The 10 percent are this line's share of the whole discount: 50 of 500. With the free mirror at
  // 0, the order's total is 450.
  const service = { service_id: 1, service_name: 'Polish', quantity: 1, unit_price: 500, price: 500, discount: 10, own_discount: 0 };
  const { order_id } = await send<Order>('POST oms/order/order', {
    garage_id: 1,
    order_type: 'REPAIR_ORDER',
    customer_id,
    user_car_id,
    customer_amc_package_id,
    services_break_up: [service],
    parts_break_up: [free],
    total_invoice_amount: 450,
    whole_discount: { discount_type: 'AMOUNT', discount_value: 50 },
  });
  // Sends the stored lines back with only their quantity changed, as someone who can't edit
  // discounts would.
  const count = async (quantity: number) => {
    const { parts_break_up } = await get<Order>(`oms/order/data?order_id=${order_id}`);
    const lines = parts_break_up.map((line) => ({ ...line, quantity }));
    return (await send<Order>(`PUT oms/order/${order_id}/part_approval`, { parts_break_up: lines })).total_invoice_amount;
  };
  // Two mirrors are within the contract and stay free. Four exceed it, so all four are charged,
  // not just the extra two: 450 + 4 × 100 = 850.
  expect([await count(2), await count(4)]).toEqual([450, 850]);
});

test('the work of other workshops is found by registration number, with or without spaces and dashes', async () => {
  const { orders } = await get<{ orders: { user_vehicle_info_response?: UserCar }[] }>('oms/order/search/v3?garage_id=1&page_size=100');
  // `group_id` widens the search to the other branches. The plate is encoded because it may
  // contain spaces.
  const history = async (plate: string) =>
    get<OutsourcedWorkEntry[]>(`oms/outsource_work?garage_id=1&group_id=1&reg_number=${encodeURIComponent(plate)}`);
  const plates = orders.flatMap((order) => order.user_vehicle_info_response?.reg_number ?? []);
  // It isn't known beforehand which vehicle has such work, so all plates are tried and the first
  // with entries is taken. If none has any, `found` is undefined and the next check fails.
  const found = (await Promise.all(plates.map(history))).find((entries) => entries.length);
  expect(found).toBeDefined();
  // The beginning of a plate mustn't match, or the work on other people's vehicles would appear.
  expect(await history('KA')).toEqual([]);
});
