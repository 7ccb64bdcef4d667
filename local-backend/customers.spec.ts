/*
 * Checks customers, their vehicles, credit, QR codes and insurers through requests to a service
 * started for the tests. The tests share its data, and several take the first customer or order of
 * a list and change it, so a later test may see a different owner or credit than the initial data
 * had. They therefore read the ids they need instead of fixing them. The tests about insurers
 * create their own companies, which keeps other orders out of the totals.
 */
import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';
import type { customerView } from './records/customers';

type Customer = ReturnType<typeof customerView>;
const { ask, signIn } = startForTest();
const { headers } = await signIn('anita');
const get = async <T>(address: string) => (await ask<T>(`GET ${address}`, undefined, headers)).body;

test('a new customer is found by name, phone number and registration number, and keeps members that a later request leaves out', async () => {
  // The map address is sent only here, so that the change below can show that it is kept.
  const address = { address_line1: '1 Main Road', city: 'Mysuru', map_url: 'https://maps.example/1' };
  const input = { garage_id: 1, display_name: 'Zubin Mistry', mobile_number: '919811122233', email: 'z@example.com', address };
  const { user_id } = (await ask<Customer>('POST customer/customer/', input, headers)).body;
  await ask(`POST customer/customer/${user_id}/user_car`, { garage_id: 1, reg_number: 'KA09ZZ0042' }, headers);

  // The texts differ from what is stored: a name in small letters, the phone number without its
  // leading 91, the end of the registration number, and its beginning with spaces and mixed case.
  for (const text of ['zubin', '9811122233', 'zz0042', 'ka%2009%20ZZ']) {
    const found = await get<Customer[]>(`customer/customer/search/v3?search_string=${text}&garage_id=1&page=0`);
    expect(found, text).toMatchObject([{ user_id, reg_number: 'KA09ZZ0042' }]);
  }
  // A leading 0 in place of the 91 must lead to the same customer.
  expect(await get(`customer/customer/search/mobile_number?garage_id=1&mobile_number=09811122233`)).toMatchObject({
    customer_list: [{ user_id }],
  });
  // The name alone finds the customer, but together with a status it doesn't: no order was made
  // for them.
  expect(await get<Customer[]>(`customer/customer/search/v3?search_string=zubin&garage_id=1&statuses=CREATED`)).toEqual([]);

  // A member can be left out or sent as null, and neither may erase what is stored. The email goes
  // by another name here, `primary_email`, but is returned as `email`.
  const form = { display_name: null, primary_email: 'new@example.com', address: { address_line1: '2 Main Road', city: null } };
  const { body } = await ask<Customer>(`PUT customer/customer/${user_id}`, form, headers);
  expect(body).toMatchObject({ display_name: 'Zubin Mistry', email: 'new@example.com', mobile_number: input.mobile_number });
  // The whole address is compared: only the first line is new, while the city, sent as null, and
  // the map address, not sent at all, are still there.
  expect(body.customer_details.customer_address).toEqual({ ...address, address_line1: '2 Main Road' });
});

test("setting a customer's credit again doesn't overwrite what a colleague has stored in the meantime", async () => {
  const { customer_list } = await get<{ customer_list: Customer[] }>('customer/customer/search/v2?garage_id=1');
  const customer_id = customer_list[0]!.user_id;
  const set = (terms: object) => ask('POST oms/credit', { customer_id, garage_id: 1, ...terms }, headers);
  // This answer is what the first user still has on the screen when a colleague stores the next
  // terms.
  const { body: seen } = await set({ enabled: false, credit_limit: 5000 });
  await set({ enabled: true, credit_limit: 7000 });
  // Sends the first answer back after it has become outdated. Status 412 means that a precondition
  // failed, here that the credit is still as it was seen.
  expect((await set({ ...(seen as object), enabled: true })).status).toBe(412);
  // The colleague's limit must remain; 5000 would mean that the outdated answer was written over
  // it.
  expect(await get(`oms/credit?customerId=${customer_id}`)).toMatchObject({ credit_limit: 7000 });
});

test('when a vehicle gets a new owner, its orders, appointments, reminders, contract and codes move as well', async () => {
  interface Orders {
    orders: { customer_id: number; user_car_id: number; order_id: number }[];
  }
  // The zeros only satisfy the type for an empty list. The test needs an order with a vehicle.
  const [{ customer_id, user_car_id, order_id } = { customer_id: 0, user_car_id: 0, order_id: 0 }] = (
    await get<Orders>('oms/order/search/v3?garage_id=1')
  ).orders;
  const others = (await get<{ customer_list: Customer[] }>('customer/customer/search/v2?garage_id=1')).customer_list;
  // The new owner can be any customer but the present one, or the move would prove nothing.
  const { user_id } = others.find((other) => other.user_id !== customer_id)!;
  // These details name the previous owner. They create the records that must move, and are sent
  // again after the sale to show that they are then refused.
  const details = { customer_id, vehicle_id: user_car_id };
  await ask('POST customer/reminder', { ...details, next_schedule: '2030-01-01T10:00:00' }, headers);
  await ask('POST oms/customer_amc_package', details, headers);
  await ask('POST oms/appointment', { ...details, garage_id: 1, scheduled_date: '2030-01-01T06:00:00' }, headers);
  const { inspection_id } = (await ask<{ inspection_id: number }>('POST oms/inspection', { ...details, garage_id: 1 }, headers)).body;
  await ask(`POST customer/qr_code?garage_id=1&customer_id=${customer_id}&vehicle_id=${user_car_id}&code=moved`, {}, headers);
  const line = { service_name: 'Wash', quantity: 1, unit_price: 500 };
  const order = { garage_id: 1, customer_id, user_car_id, order_type: 'REPAIR_ORDER', services_break_up: [line], parts_break_up: [] };
  // The fixed `uuid` marks repeated sending of the same order, as from a page that never got its
  // answer.
  const send = async () => (await ask<{ order_id: number }>('POST oms/order/order', { ...order, uuid: 'no answer' }, headers)).body;
  const first = await send();
  await ask(`PUT customer/customer/user_car/${user_car_id}/owner?to_customer_id=${user_id}`, {}, headers);
  const { orders } = await get<Orders>(`oms/order/search/v3?garage_id=1&user_id=${user_id}`);
  // The order that existed before the test has moved, not only the one just created.
  expect(orders.map((order) => order.order_id)).toContain(order_id);
  expect(await get<unknown[]>(`customer/customer/${user_id}/user_car`)).toContainEqual(expect.objectContaining({ user_car_id }));
  const ownerQuery = `garage_id=1&customer_id=${user_id}&vehicle_id=${user_car_id}`;
  const { reminder_responses } = await get<{ reminder_responses: { next_schedule: string }[] }>(`customer/reminder/v2?${ownerQuery}`);
  expect(reminder_responses.map(({ next_schedule }) => next_schedule)).toContain('2030-01-01T10:00:00');
  // Inactive packages are included, so the check is about the owner of the contract and not about
  // its state.
  expect(await get(`oms/customer_amc_package?${ownerQuery}&include_inactive=true`)).toHaveProperty('customer_package_id');
  expect(await get(`customer/qr_code?${ownerQuery}`)).toMatchObject({ qr_codes: [{ code: 'moved' }] });
  // The appointment must name the new owner itself, not just be found by the new owner's id.
  expect(await get(`oms/appointment?${ownerQuery}&statuses=SCHEDULED&from=2030-01-01T00:00:00`)).toMatchObject({
    appointments: [{ customer: { user_id } }],
  });
  expect(await get(`oms/inspection?garage_id=1&inspection_id=${inspection_id}`)).toMatchObject({
    inspection_list: [{ customer: { user_id } }],
  });
  // a page that was opened before the sale still sends the previous owner
  expect(await ask('POST oms/order/order', order, headers)).toMatchObject({ status: 400 });
  // The body still names the previous owner, but its `uuid` belongs to an order already stored.
  // The answer is that order with its new owner, not a refusal or a second order.
  expect(await send()).toMatchObject({ order_id: first.order_id, customer_id: user_id });
  // A contract for the vehicle can no longer be made with the previous owner.
  expect(await ask('POST oms/customer_amc_package', details, headers)).toMatchObject({ status: 400 });
  // Without the `uuid` and with the new owner the same order is accepted, so the refusal above was
  // due to the owner.
  expect(await ask('POST oms/order/order', { ...order, customer_id: user_id }, headers)).toMatchObject({ status: 200 });
});

test("a QR code leads to its vehicle and can't be assigned to another one", async () => {
  const [owner] = (await get<{ customer_list: Customer[] }>('customer/customer/search/v2?garage_id=1&name=logistics')).customer_list;
  const { user_id, customer_details } = owner!;
  // The code goes to the second vehicle on purpose. With the first one, the order checked below
  // would be the same whether or not the service moves the vehicle to the front.
  const [other, car] = customer_details.user_cars;
  // The code is "A&B". Its "&" must be written as %26, or it would end the parameter after "A".
  const attach = (vehicle_id: number) =>
    ask(`POST customer/qr_code?garage_id=1&customer_id=${user_id}&vehicle_id=${vehicle_id}&code=A%26B`, {}, headers);
  expect((await attach(car!.user_car_id)).status).toBe(200);
  expect((await attach(other!.user_car_id)).status).toBe(400);
  const found = await get<Customer>('customer/qr_code/customer?garage_id=1&code=A%26B');
  // The vehicle with the code comes first, and the others follow in their previous order.
  expect(found.customer_details.user_cars.map(({ user_car_id }) => user_car_id)).toEqual([
    car!.user_car_id,
    ...customer_details.user_cars.map(({ user_car_id }) => user_car_id).filter((id) => id !== car!.user_car_id),
  ]);
  // An unknown code isn't an error; the answer is an empty object.
  expect(await get('customer/qr_code/customer?garage_id=1&code=unknown')).toEqual({});
});

test('an insurer is owed what it paid for a void invoice, which no longer counts as billed', async () => {
  const send = async <T>(address: string, body?: object) => (await ask<T>(address, body, headers)).body;
  const insurer = { garage_id: 1, insurance_company_name: 'Harbour Mutual' };
  const { id: insurance_company_id } = await send<{ id: number }>('POST customer/insurance', insurer);
  const [{ customer_id, user_car_id } = {}] = (
    await get<{ orders: { customer_id: number; user_car_id: number }[] }>('oms/order/search/v3?garage_id=1')
  ).orders;
  // The insurer bears 50 percent, so a sale of 800 bills it 400. `paid` is what it pays towards
  // that share, which may be less.
  const sell = async (unit_price: number, paid: number) => {
    const services_break_up = [{ service_id: 1, service_name: 'Dent', quantity: 1, unit_price, insurance_percentage: 50 }];
    const details = { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, user_car_id, insurance_company_id };
    const { order_id } = await send<{ order_id: number }>('POST oms/order/order', {
      ...details,
      services_break_up,
      total_invoice_amount: unit_price,
    });
    // Splitting the bill gives the insurer an invoice of its own, and the payment must name that
    // invoice to count as the insurer's.
    const bills = await send<{ invoice_id: number; invoice_type: string }[]>('POST oms/invoice/split_bill', { invoice_data: { order_id } });
    const { invoice_id } = bills.find(({ invoice_type }) => invoice_type === 'INSURANCE')!;
    await send('POST oms/payment/v2', [{ order_id, invoice_id, amount: paid, payment_channel: 'UPI' }]);
    return { order_id, invoice_id };
  };
  await sell(800, 300);
  const withdrawn = await sell(1000, 500);
  // Returns the number of invoices, the amount billed to the insurer, and what it has paid and
  // overpaid.
  const account = async () => {
    const totals = await get<{ insuranceCompanyId: number; amount: number; invoiceCount: number }[]>('oms/insurance/company?garage_id=1');
    const { amount, invoiceCount } = totals.find(({ insuranceCompanyId }) => insuranceCompanyId === insurance_company_id)!;
    return [invoiceCount, amount, await get(`oms/insurance/company/paid/${insurance_company_id}?garage_id=1`)];
  };
  // Billed are 400 for the first sale and 500 for the second, together 900. Paid are 300 and 500,
  // together 800.
  expect(await account()).toEqual([2, 900, { amount: 800, overpaid: 0 }]);

  await get(`oms/invoice/void?garage_id=1&order_id=${withdrawn.order_id}&cancel_reason=Withdrawn`);
  // Without the void invoice 400 remain billed and 300 paid. The 500 paid for it aren't lost but
  // count as overpaid.
  expect(await account()).toEqual([1, 400, { amount: 300, overpaid: 500 }]);
  const insurerOrders = await get<{ orders: object[] }>(`oms/order/search/v3?garage_id=1&insurance_company_id=${insurance_company_id}`);
  // The cancelled order is still listed under its insurer. The other one stays due because only
  // 300 of its 800 are paid.
  expect(insurerOrders.orders).toMatchObject([
    { order_id: withdrawn.order_id, order_status: 'CANCELLED' },
    { order_status: 'PAYMENT_DUE' },
  ]);
  // A negative amount pays money back. `withdrawn` supplies the order and the invoice, so the 500
  // are taken from the payment they belong to.
  await send('POST oms/payment/v2', [{ ...withdrawn, amount: -500, payment_channel: 'UPI' }]);
  expect(await account()).toEqual([1, 400, { amount: 300, overpaid: 0 }]);

  // refunded amounts no longer count as billed either
  const { order_id } = await sell(600, 300);
  // The customer's half of the 600 is paid without naming an invoice, so it must not add to what
  // the insurer paid.
  await send('POST oms/payment/v2', [{ order_id, amount: 300, payment_channel: 'CASH' }]);
  // The third sale adds 300 to both sides: 400 + 300 = 700 billed and 300 + 300 = 600 paid.
  expect(await account()).toEqual([2, 700, { amount: 600, overpaid: 0 }]);
  // The return covers the whole sale, with the same 50 percent, so half of the 600 goes back to
  // the insurer.
  const services_break_up = [{ service_id: 1, service_name: 'Dent', quantity: 1, unit_price: 600, insurance_percentage: 50 }];
  const returnRequest = {
    garage_id: 1,
    parent_order_id: order_id,
    services_break_up,
    labour_amount: 600,
    total_amount: 600,
    payment_method: 'UPI',
  };
  expect(await send('POST oms/order_return', returnRequest)).toHaveProperty('order_return_id');
  // Billed falls from 700 to 400 and paid from 600 to 300. The invoice is still counted, unlike a
  // void one, and nothing is overpaid.
  expect(await account()).toEqual([2, 400, { amount: 300, overpaid: 0 }]);
});

test('an order keeps the insurer that has paid for it, even if the vehicle has a new one', async () => {
  // Adds the garage to an object. The payments below are a list, which spreading would turn into
  // an object, so they use `ask` directly.
  const send = async <T>(address: string, body: object) => (await ask<T>(address, { garage_id: 1, ...body }, headers)).body;
  const insure = async (insurance_company_name: string) =>
    (await send<{ id: number }>('POST customer/insurance', { insurance_company_name })).id;
  const [first, second] = [await insure('Old Harbour'), await insure('New Harbour')];
  const [{ customer_id } = {}] = (await get<{ orders: { customer_id: number }[] }>('oms/order/search/v3?garage_id=1')).orders;
  const services_break_up = [{ service_id: 1, service_name: 'Dent', quantity: 1, unit_price: 800, insurance_percentage: 50 }];
  const { order_id } = await send<{ order_id: number }>('POST oms/order/order', {
    order_type: 'REPAIR_ORDER',
    customer_id,
    insurance_company_id: first,
    services_break_up,
    total_invoice_amount: 800,
  });
  const bills = await send<{ invoice_id: number; invoice_type: string }[]>('POST oms/invoice/split_bill', { invoice_data: { order_id } });
  const { invoice_id } = bills.find(({ invoice_type }) => invoice_type === 'INSURANCE')!;
  const pay = (amount: number) => ask('POST oms/payment/v2', [{ order_id, invoice_id, amount, payment_channel: 'UPI' }], headers);
  // Each edit asks for the second insurer and returns the one that the order has afterwards, by id
  // and by name.
  const insurerAfterEdit = async () => {
    const changes = { services_break_up, total_invoice_amount: 800, insurance_company_id: second };
    type Insured = { insurance_company_id: number; insured_by?: { insurance_company: string } };
    const after = await send<Insured>(`PUT oms/order/${order_id}`, changes);
    return [after.insurance_company_id, after.insured_by?.insurance_company];
  };
  await pay(300);
  // With 300 paid by the first insurer, the request for the second one succeeds but leaves the
  // insurer as it was.
  expect(await insurerAfterEdit()).toEqual([first, 'Old Harbour']);
  await pay(-300);
  // Once the 300 are paid back, nothing ties the order to the first insurer, and the same edit now
  // changes it.
  expect(await insurerAfterEdit()).toEqual([second, undefined]);
});
