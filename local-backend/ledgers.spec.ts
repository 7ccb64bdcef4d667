import { expect, test } from 'vitest';
import { round } from '#rules/money/rounding';
import type { Call } from './engine/call';
import { Store } from './engine/store';
import { startForTest } from './engine/testing';
import { Expense, ledgers, OutgoingPayment } from './ledgers';
import type { orderView } from './records/order-view';

type Order = ReturnType<typeof orderView>;
const { ask, signIn } = startForTest();
const { headers } = await signIn('anita');
const send = async <T = Record<string, unknown>>(address: string, body: object = {}) =>
  ask<T>(address, address.startsWith('GET') ? undefined : { garage_id: 1, ...body }, headers);
const balance = async (type: string) =>
  (await send<{ ledger_type: string; available_credits: number }[]>('GET oms/ledger?garage_id=1')).body.find(
    ({ ledger_type }) => ledger_type === type,
  )!.available_credits;

test('returned parts go back to stock, their price is refunded, and the order stays paid', async () => {
  const [{ customer_id } = {} as Order] = (await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1')).body.orders;
  const { part_id } = (await send('POST oms/part', { part_name: 'Tow hook', mrp: 100 })).body;
  await send('POST oms/stock', { part_id, running_stock: 5 });
  const line = { part_id, part_name: 'Tow hook', quantity: 2, unit_price: 100 };
  const { total_paid } = (await send(`GET oms/payment/customer/${customer_id}/summary`)).body;
  const sale = { order_type: 'COUNTER_SALE', customer_id, parts_break_up: [line], total_invoice_amount: 200 };
  const { order_id, order_status } = (await send<Order>('POST oms/order/order', sale)).body;
  expect(order_status).toBe('PAYMENT_DUE');
  const before = await balance('CASH');
  await ask('POST oms/payment/v2', [{ order_id, amount: 200, payment_channel: 'CASH' }], headers);

  const returnRequest = {
    parent_order_id: order_id,
    parts_break_up: [{ ...line, quantity: 1 }],
    total_amount: 100,
    payment_method: 'CASH',
  };
  expect((await send('POST oms/order_return', { ...returnRequest, parts_break_up: [line, line], total_amount: 400 })).status).toBe(400);
  expect((await send('POST oms/order_return', { ...returnRequest, total_amount: 118 })).status).toBe(400);
  expect((await send('POST oms/order_return', returnRequest)).body).toHaveProperty('pdf_link');
  await send('POST oms/order_return', returnRequest);
  expect((await send('POST oms/order_return', returnRequest)).status).toBe(400);

  const { orders } = (await send<{ orders: Order[] }>(`GET oms/order/search/v3?garage_id=1&order_id=${order_id}`)).body;
  expect(orders).toMatchObject([{ order_status: 'PAYMENT_DONE', paid_amount: 200, due_amount: 0 }]);
  expect((await send(`GET oms/stock?garage_id=1&part_ids=${part_id as number}`)).body).toMatchObject([{ running_stock: 5 }]);
  expect(await balance('CASH')).toBe(before);
  expect((await send(`GET oms/payment/customer/${customer_id}/summary`)).body).toMatchObject({ total_paid });

  // cancelling the order doesn't return these parts a second time
  for (const status of ['CREATED', 'CANCELLED']) expect((await send(`PUT oms/order/${order_id}`, { status })).status).toBe(200);
  expect((await send(`GET oms/stock?garage_id=1&part_ids=${part_id as number}`)).body).toMatchObject([{ running_stock: 5 }]);
});

test("refunds can't exceed what was paid, and points are only refunded as points", async () => {
  const person = { display_name: 'Meera', mobile_number: '919000000021', country_phone_code: '91' };
  const { user_id: customer_id } = (await send<{ user_id: number }>('POST customer/customer', person)).body;
  const cashback = { is_discount_in_loyalty: true, loyalty_discount_type: 'AMOUNT', loyalty_discount_value: 60 };
  const code = { ...cashback, discount_code: 'POINTS', status: true, unlimited: true, valid_from: '2024-01-01T00:00:00' };
  const { discount_code_id } = (await send('POST coupon/discount_code', code)).body;
  const line = { service_id: 1, service_name: 'Wash', quantity: 2, unit_price: 50 };
  const sell = async (more = {}) => {
    const sale = { order_type: 'REPAIR_ORDER', customer_id, services_break_up: [line], total_invoice_amount: 100, ...more };
    const { order_id } = (await send<Order>('POST oms/order/order', sale)).body;
    await send('POST oms/invoice', { order_id, total: 100 });
    return order_id;
  };
  const pay = async (order_id: number, amount: number, payment_channel = 'CASH') =>
    (await ask('POST oms/payment/v2', [{ order_id, amount, payment_channel }], headers)).status;
  await pay(await sell({ discount_code_id }), 100);

  const order_id = await sell();
  await pay(order_id, 60, 'LOYALTY_POINT');
  await pay(order_id, 40);
  const returnRequest = {
    parent_order_id: order_id,
    services_break_up: [{ ...line, quantity: 1 }],
    total_amount: 50,
    payment_method: 'CASH',
  };
  expect((await send('POST oms/order_return', returnRequest)).status).toBe(200);
  const wallet = await send(`GET loyalty/loyalty?garage_id=1&customer_id=${customer_id}`);
  expect(wallet.body).toMatchObject({ loyalty_response: [{ point_balance: 10 }] });

  await send(`PUT oms/order/${order_id}`, { status: 'CREATED' });
  expect(await pay(order_id, -51, 'LOYALTY_POINT')).toBe(400);
  expect(await pay(order_id, -50, 'LOYALTY_POINT')).toBe(200);
  expect(await pay(order_id, -1)).toBe(400);
});

test('only payments change the paid amount of an expense, and they are booked in the ledger of their method', async () => {
  const before = await balance('BANK');
  const rent = { expense_head: 'RENT', amount: 100, paid_amount: 40, payment_mode: 'BANK_TRANSFER', expense_date: '2024-03-05T10:00:00' };
  const { body: expense } = await send('POST oms/expense', rent);
  expect(expense).toMatchObject({ status: 'CREDIT', paid_amount: 40 });
  const { body: changed } = await send(`PUT oms/expense/${expense['expense_id'] as number}`, { paid_amount: 100 });
  const [paid] = (await ask<object[]>('PUT oms/expense/all', [{ ...changed, paid_amount: 100, payment_mode: 'CASH' }], headers)).body;
  expect(paid).toMatchObject({ status: 'PAID', paid_amount: 100 });
  expect(await balance('BANK')).toBe(before - 40);
  const payments = await send(`GET oms/outgoing_payment?expense_id=${expense['expense_id'] as number}&user_id=1`);
  expect(payments.body).toMatchObject([{ amount: 60 }, { amount: 40 }]);
});

test('a ledger shows a payment on the day when it was made, not when it was entered', async () => {
  const { expense_id } = (await send('POST oms/expense', { expense_head: 'RENT', amount: 10, expense_date: '2024-03-01T10:00:00' })).body;
  const payment = { expense_id, user_id: 1, payment_channel: 'CASH', amount: 7, transaction_date: '2024-03-04T10:00:00' };
  await ask('POST oms/outgoing_payment/v2', [payment], headers);
  const ledgers = (await send<{ ledger_id: number; ledger_type: string }[]>('GET oms/ledger?garage_id=1')).body;
  const { ledger_id } = ledgers.find(({ ledger_type }) => ledger_type === 'CASH')!;
  const thatDay = await send(`GET oms/ledger_transaction?ledger_id=${ledger_id}&from=2024-03-04&to=2024-03-04`);
  expect(thatDay.body).toMatchObject({ ledger_transactions: [{ amount: 7, transaction_type: 'DEBIT' }] });
});

test('transfers between cash and bank are exact to the cent, and the user can set a balance', async () => {
  const ledgers = (await send<{ ledger_id: number; ledger_type: string }[]>('GET oms/ledger?garage_id=1')).body;
  const [cash, bank] = ['CASH', 'BANK'].map((type) => ledgers.find(({ ledger_type }) => ledger_type === type)!.ledger_id);
  const transfer = { from_ledger_id: cash, to_ledger_id: bank, transaction_channel: 'CASH_TO_BANK' };
  const move = async (amount: unknown, more = {}) =>
    (await send('POST oms/ledger_transaction/contra', { ...transfer, ...more, amount })).status;
  const balances = async () => [await balance('CASH'), await balance('BANK')];
  const [before, inBank] = (await balances()) as [number, number];

  for (const amount of [0, -5, 0.001, 100.555, '12345678901234567890', 'Infinity', '5 rupees']) expect(await move(amount)).toBe(400);
  expect(await move(5, { to_ledger_id: cash })).toBe(400);
  expect(await balances()).toEqual([before, inBank]);
  expect(await move('100.55')).toBe(200);
  expect((await balances()).map((now, index) => round(now - [before, inBank][index]!))).toEqual([-100.55, 100.55]);

  // an amount with far too many digits
  await send('POST oms/expense', { expense_head: 'RENT', amount: 1e17, paid_amount: 1e17, payment_mode: 'CASH' });
  await send(`PUT oms/ledger/${cash}`, { available_credits: 350.5, comment: 'Counted' });
  expect(await balance('CASH')).toBe(350.5);
});

test('a payment without a time gets the current time', async () => {
  const [{ order_id } = {} as Order] = (await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1&statuses=PAYMENT_DUE')).body
    .orders;
  const payment = { order_id, amount: 1, payment_channel: 'CASH' };
  await ask('POST oms/payment/v2', [payment, { ...payment, transaction_date: null }], headers);
  const payments = (await send<{ amount: number; transaction_date?: string }[]>(`GET oms/payment?order_id=${order_id}`)).body;
  const times = payments.filter(({ amount }) => amount === 1).map(({ transaction_date = '' }) => Date.parse(`${transaction_date}Z`));
  expect(times.map((time) => Math.abs(Date.now() - time) < 60_000)).toEqual([true, true]);
});

test("the garage's own currency can't have an exchange rate", async () => {
  const store = (currency_code: string) => send('POST oms/currency/exchange/1', { currency_code, currency_symbol: '?', exchange_value: 2 });
  const { status, body } = await store('KES');
  expect([status, (await store('INR')).status]).toEqual([200, 400]);
  const change = { currency_code: 'INR', exchange_value: 2 };
  expect((await send(`PUT oms/currency/exchange/${body['exchange_id'] as number}`, change)).status).toBe(400);
});

test('if two users pay an expense or take the payment back at the same time, the second request is refused', async () => {
  const amount = 200;
  const rent = { expense_head: 'RENT', amount, expense_date: '2024-03-05T10:00:00' };
  const { expense_id } = (await send<Expense>('POST oms/expense', rent)).body;
  const stored = async () => (await send<Expense[]>('GET oms/expense?garage_id=1')).body.find((item) => item.expense_id === expense_id)!;
  const old = await stored();
  const settle = async (paid_amount: number, read = old) =>
    (await ask('PUT oms/expense/all', [{ ...read, paid_amount, payment_mode: 'CASH' }], headers)).status;
  const pay = async (paying: number) =>
    (await ask('POST oms/outgoing_payment/v2', [{ expense_id, payment_channel: 'CASH', amount: paying }], headers)).status;
  const payments = async () =>
    (await send<{ amount: number }[]>(`GET oms/outgoing_payment?expense_id=${expense_id}`)).body.map((item) => item.amount);

  expect([await settle(60), await settle(40), await settle(80)]).toEqual([200, 412, 412]);
  expect(await settle(40, await stored())).toBe(400);
  expect(await pay(amount - 59)).toBe(400);
  expect([await pay(-60), await pay(-60)]).toEqual([200, 400]);
  expect((await payments()).sort()).toEqual([-60, 60]);
});

/** Creates a vendor who owes the garage this amount for returned parts. */
async function vendorWithCredit(total_amount: number) {
  const { garage_vendor_id: vendor_id } = (await send('POST oms/garage_vendor', { vendor_name: 'Credit & Co' })).body;
  const { part_id } = (await send('POST oms/part', { part_name: 'Returned part' })).body;
  const item = { part_id, purchase_quantity: 1, purchase_price: total_amount };
  const purchase = { vendor_id, purchase_items: [item], payment_amount: total_amount, expenses: [], purchase_date: '2024-03-05T10:00:00' };
  const [{ purchase_order_id } = {}] = (await send<Record<string, number>[]>('POST oms/stock_purchase/v1', purchase)).body;
  await send('POST oms/vendor_credit_note', { purchase_order_id, vendor_id, total_amount, tax_amount: 0, items: [item] });
  return vendor_id as number;
}

test('cancelling an expense refunds each payment to where it came from, only once', async () => {
  const garage_vendor_id = await vendorWithCredit(30);
  const buy = async () =>
    (await send('POST oms/expense', { expense_head: 'RENT', amount: 100, garage_vendor_id, expense_date: '2024-03-05T10:00:00' })).body;
  const pay = ({ expense_id }: Record<string, unknown>, payment_channel: string, amount: number) =>
    ask('POST oms/outgoing_payment/v2', [{ expense_id, user_id: 1, payment_channel, amount }], headers);
  const balances = async () => {
    const address = `GET oms/garage_vendor/v2?garage_id=1&vendor_ids=${garage_vendor_id}`;
    const [vendor] = (await send<{ garage_vendors: { credit_amount: number }[] }>(address)).body.garage_vendors;
    return [await balance('CASH'), vendor!.credit_amount];
  };
  const [cash = 0, credit = 0] = await balances();
  const expense = await buy();
  await pay(expense, 'CASH', 60);
  await pay(expense, 'CREDIT_POINT', 30);
  expect(await balances()).toEqual([cash - 60, credit - 30]);

  // money is refunded as money and credit to the vendor that gave it, even if the expense has another vendor or none by now
  const put = (more: object) => send(`PUT oms/expense/${expense['expense_id'] as number}`, { expense_head: 'RENT', amount: 100, ...more });
  await put({ garage_vendor_id: await vendorWithCredit(5) });
  expect([(await pay(expense, 'CASH', -61)).status, (await pay(expense, 'CREDIT_POINT', -31)).status]).toEqual([400, 400]);
  await pay(expense, 'CREDIT_POINT', -10);
  expect(await balances()).toEqual([cash - 60, credit - 20]);
  await put({});
  for (let times = 0; times < 2; times++) {
    await send(`DELETE oms/expense/${expense['expense_id'] as number}`);
    expect(await balances()).toEqual([cash, credit]);
  }
  expect((await pay(expense, 'CASH', 10)).status).toBe(400);
});

test('expenses are filtered by days in UTC, or by exact times if the request contains them', async () => {
  const times = ['2019-02-28T18:29:59', '2019-02-28T18:30:00', '2019-03-31T18:29:59', '2019-03-31T18:30:00'];
  for (const expense_date of times) await send('POST oms/expense', { expense_head: 'RENT', amount: 10, expense_date });
  const found = async (more = '') => {
    const address = `GET oms/expense/v2?garage_id=1&date_from=2019-02-28&date_to=2019-03-31${more}`;
    return (await send<{ expenses: Expense[] }>(address)).body.expenses.map(({ expense_date }) => expense_date).reverse();
  };
  expect(await found()).toEqual(times);
  expect(await found(`&time_from=${times[1]}&time_to=${times[2]}`)).toEqual(times.slice(1, 3));
});

test('names must be unique, ignoring case and spaces', async () => {
  const { expense_head_id } = (await send('POST oms/expense/head', { expense_head_name: 'Tea' })).body;
  const refused = { status: 400, body: { message: 'This name already exists' } };
  expect(await send('POST oms/expense/head', { expense_head_name: ' tea' })).toMatchObject(refused);
  // payments with a second method of this name would be booked in the bank's ledger
  expect(await send('POST oms/payment/methods', { method_name: 'C.a.s.h', active: true })).toMatchObject(refused);
  await send('POST oms/expense/head', { expense_head_name: 'Coffee' });
  const address = `PUT oms/expense/head/${expense_head_id as number}/garage/1`;
  expect(await send(address, { expense_head_name: 'COFFEE' })).toMatchObject(refused);
  expect((await send(address, { expense_head_name: 'TEA' })).status).toBe(200);
});

test("an expense can be cancelled even if an old payment doesn't say which vendor's credit was used", () => {
  const store = new Store(':memory:');
  const call = { store, params: {}, query: {}, body: {}, user: { user_id: 1 }, garage_ids: [1], reach: [1] } as unknown as Call;
  const { expense_id } = store.add(Expense, { garage_id: 1, amount: 100, paid_amount: 30 });
  store.add(OutgoingPayment, { garage_id: 1, expense_id, payment_channel: 'CREDIT_POINT', amount: 30 });
  const cancel = () => ledgers['DELETE oms/expense/:id']!({ ...call, params: { id: String(expense_id) } });
  expect([cancel(), cancel()]).toEqual([{ lost_credit: 30 }, undefined]);
  expect(store.get(Expense, expense_id)).toMatchObject({ paid_amount: 0, is_deleted: true });
});
