import { expect, test } from 'vitest';
import type { VendorDue } from '#backend/vendors';
import { startReports } from './report-tables/testing';

const { send, made, report, booked } = await startReports('2031-03-05T10:00:00Z');
// the garage's time zone is 5:30 hours ahead of UTC
const today = { from: '2031-03-04T18:30:00', to: '2031-03-05T18:29:59' };
const always = { from: '2030-01-01T00:00:00', to: today.to };
const { garage_vendor_id: vendor_id } = await send('POST oms/garage_vendor', { vendor_name: 'Nova Wheels' });

// 300 of the rent are still due. Two rims arrive for 118, one of them is returned, and a part of its price pays for the rent
const { expense_id: rent } = await send('POST oms/expense', {
  expense_head: 'RENT',
  garage_vendor_id: vendor_id,
  expense_date: '2031-03-03T08:00:00',
  amount: 500,
  paid_amount: 200,
  payment_mode: 'BANK_TRANSFER',
  payment_date: '2031-03-03T08:00:00',
});
const { part_id } = await send('POST oms/part', { part_name: 'Rim', mrp: 80 });
const rim = { part_id, purchase_price: 59 };
const [{ purchase_order_id } = {}] = await send<{ purchase_order_id?: number }[]>('POST oms/stock_purchase/v1', {
  vendor_id,
  purchase_items: [{ ...rim, purchase_quantity: 2, mrp_per_quantity: 80, tax_value: 18 }],
  purchase_date: '2031-03-05T08:00:00',
  payment_amount: 118,
  tax_amount: 18,
  purchase_item_tax: 18,
  paid_amount: 0,
  payment_mode: 'CASH',
});
await send('POST oms/vendor_credit_note', {
  purchase_order_id,
  vendor_id,
  total_amount: 59,
  tax_amount: 9,
  items: [{ ...rim, part_name: 'Rim', purchase_quantity: 1, total_amount_return: 59, total_tax: 9 }],
});
await send('POST oms/outgoing_payment/v2', [{ expense_id: rent, payment_channel: 'CREDIT_POINT', amount: 40 }]);
const { expense_id: mistake } = await send('POST oms/expense', {
  expense_head: 'RENT',
  garage_vendor_id: vendor_id,
  expense_date: '2031-03-05T08:00:00',
  amount: 70,
  paid_amount: 70,
  payment_mode: 'CASH',
});
await send(`DELETE oms/expense/${mistake}?garage_id=1`);

/** The balances as the vendor's page shows them. */
async function balances() {
  const dues = await send<{ vendor_due_responses: { garage_vendor_id: number; total_due_amount: number }[] }>(
    'GET oms/expense/vendor/due?garage_id=1&page_size=99',
  );
  const { garage_vendors } = await send<{ garage_vendors: { credit_amount: number }[] }>(
    `GET oms/garage_vendor/v2?garage_id=1&vendor_ids=${vendor_id}`,
  );
  const { total_due_amount } = dues.vendor_due_responses.find(({ garage_vendor_id }) => garage_vendor_id === vendor_id)!;
  return [total_due_amount, garage_vendors[0]!.credit_amount];
}

test("a vendor's ledger begins with the opening balance and ends with the balance on the vendor's page", async () => {
  const requested = { vendor_id, from: '2031-03-05T00:00:00', to: '2031-03-05T23:59:59' };
  expect(await balances()).toEqual([378, 19]);
  expect(await report('VENDOR_LEDGER', 'What for, Bought, Paid, Returned, Due, Credit', requested)).toEqual([
    'Opening balance 0 0 0 300 0',
    'PART PURCHASE 118 0 0 418 0',
    'Vendor memo 0 0 59 418 59',
    'Payment from credit 0 40 0 378 19',
  ]);
  expect((await made('VENDOR_LEDGER', requested)).csv).toContain('"Total","","","","118.00","40.00","59.00","378.00","19.00"');
});

test("the vendor's balance in Tally is the same as in the app", async () => {
  const [due = 0, credit = 0] = await balances();
  const { accounts, vouchers } = await booked(always, '/expense');
  expect(accounts['Nova Wheels']).toBe(due - credit);
  expect(accounts['Bank transfer']).toBeGreaterThanOrEqual(200);
  expect(new Set(vouchers)).toEqual(new Set(['Journal', 'Payment', 'Receipt', 'Debit Note']));
  const taxed = (await report('TAX_INPUT_REPORT', 'Tax', always)).reduce((sum, tax) => sum + Number(tax), 0);
  expect(-accounts['Input tax']!).toBeCloseTo(taxed, 2);
  expect(await report('TAX_INPUT_REPORT', 'Head, Amount without tax, Tax, Amount', today)).toEqual([
    'PART PURCHASE 100 18 118',
    'Vendor memo -50 -9 -59',
  ]);
});

test("returned goods aren't an expense, and payments from their credit aren't counted as money", async () => {
  const period = { from: '2031-03-02T18:30:00', to: today.to };
  const [date_from, date_to] = [period.from, period.to];
  const sum = (amounts: string[]) => amounts.reduce((total, amount) => total + Number(amount), 0);
  expect(sum(await report('REVENUE_REPORT', 'Expense', period))).toBe(500 + 118 - 59);
  expect(sum(await report('TAX_INPUT_REPORT', 'Amount', period))).toBe(559);
  const { csv } = await made('GENERAL', { ...period, include_income: false });
  expect(csv).toContain('"Total","","","","","0.00","559.00","200.00","40.00","378.00"');

  const requested = { date_from, date_to, garage_ids: ['1'] };
  const { expense_statistics } = await send<Record<string, object>>('POST analytics/stats', { ...requested, expense_statistics: true });
  expect(expense_statistics).toEqual({ total_expense: 559, total_paid: 200, total_from_credit: 40, total_due: 378 });
  const { expense_details } = await send<Record<string, Record<string, object>>>('POST analytics/stats/grouped', {
    ...requested,
    grouped_by: 'DAY',
  });
  expect(expense_details!['expense_stats_per_garage_per_interval']).toMatchObject({ 1: { '05-03-2031': { total_expense: 118 - 59 } } });
  const accounts = (part_purchase: boolean) =>
    send(`GET oms/expense/summary?garage_id=1&part_purchase=${part_purchase}&date_from=${date_from}&date_to=${date_to}`);
  expect([await accounts(false), await accounts(true)]).toMatchObject([{ total_paid: 200, total_from_credit: 40 }, { total_paid: 0 }]);
});

test('expense reports show how expenses were paid, with vendor credit apart from money', async () => {
  const { csv } = await made('GENERAL', { from: '2031-03-02T18:30:00', to: today.to, include_income: false });
  expect(csv).toContain('"Nova Wheels","Bank transfer, Vendor credit","0.00","500.00","200.00","40.00","260.00"');
  expect(csv).toContain('"Nova Wheels","","0.00","118.00","0.00","0.00","118.00"');
  expect(await report('OUTGOING_PAYMENT', 'Paid by, Amount, From vendor credit', today)).toEqual([
    'Vendor credit 0 40',
    'Cash 70 0',
    'Cash -70 0',
  ]);
});

test('an overpaid delivery is shown next to what is due until the money is returned', async () => {
  const { garage_vendor_id } = await send('POST oms/garage_vendor', { vendor_name: 'Star Parts' });
  const delivery = (purchase_quantity: number, more: object = {}) => ({
    vendor_id: garage_vendor_id,
    purchase_date: '2031-03-05T08:00:00',
    purchase_items: [{ ...rim, purchase_quantity }],
    payment_amount: 59 * purchase_quantity,
    expenses: [],
    ...more,
  });
  const stockIn = 'POST oms/stock_purchase/v1';
  const [paid = {}] = await send<Record<string, number>[]>(stockIn, delivery(3, { paid_amount: 177, payment_mode: 'CASH' }));
  await send(stockIn, delivery(1));
  const { purchase_order_id: order, stock_purchase_id } = paid;
  const purchase_items = [{ ...rim, purchase_quantity: 1, stock_purchase_id }];
  await send('PUT oms/stock_purchase/v1', delivery(1, { purchase_order_id: order, purchase_items }));

  const account = async () => {
    const address = `GET oms/expense/vendor/due?garage_id=1&vendor_ids=${garage_vendor_id}`;
    const { vendor_due_responses } = await send<{ vendor_due_responses: VendorDue[] }>(address);
    const ledger = await report('VENDOR_LEDGER', 'Due, Overpaid', { vendor_id: garage_vendor_id, ...always });
    return { account: vendor_due_responses[0]!, ledger: ledger.at(-1) };
  };
  const before = await account();
  expect(before).toMatchObject({ account: { total_due_amount: 59, overpaid_purchases: [{ purchase_order_id: order }] }, ledger: '59 118' });
  const summary = 'GET oms/expense/summary?garage_id=1&part_purchase=true';
  expect(await send(`${summary}&vendor_ids=${garage_vendor_id}`)).toMatchObject({ total_paid: 177, total_due: 59, total_overpaid: 118 });

  const { expense_id } = before.account.overpaid_purchases![0]!;
  await send('POST oms/outgoing_payment/v2', [{ expense_id, payment_channel: 'CASH', amount: -118 }]);
  expect(await account()).toEqual({ account: { garage_vendor_id, vendor_name: 'Star Parts', total_due_amount: 59 }, ledger: '59 0' });
});

test('credit stays with the vendor who gave it, even if the expense it paid moves to another vendor', async () => {
  const { garage_vendor_id } = await send('POST oms/garage_vendor', { vendor_name: 'New Landlord' });
  const [due = 0, credit = 0] = await balances();
  await send(`PUT oms/expense/${rent}`, { expense_head: 'RENT', garage_vendor_id, expense_date: '2031-03-03T08:00:00', amount: 500 });
  const last = async (vendor_id: number | undefined) => (await report('VENDOR_LEDGER', 'Due, Credit', { vendor_id, ...always })).at(-1);
  expect(await last(vendor_id)).toBe(`${due - 260} ${credit}`);
  expect(await last(garage_vendor_id)).toBe('260 0');
  expect((await booked(always, '/expense')).accounts).toMatchObject({ 'Nova Wheels': due - 260 - credit, 'New Landlord': 260 });
});
