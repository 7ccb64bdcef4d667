import { expect, test } from 'vitest';
import type { ReportRequest, ReportType } from '#backend/report-endpoints';
import { round } from '#rules/money/rounding';
import { linesOfPdf } from '../engine/testing';
import { startReports } from './testing';

const { send, latest, made, read, report, booked, addCar } = await startReports('2031-03-05T10:00:00Z');
// the garage's time zone is UTC+5:30
const day = (date: number) => ({ from: `2031-03-0${date - 1}T18:30:00`, to: `2031-03-0${date}T18:29:59` });
const local = { from: '2031-03-04T00:00:00', to: '2031-03-05T23:59:59' };

const customerOf = async (display_name: string, mobile_number: string) =>
  (await send('POST customer/customer', { display_name, mobile_number, country_phone_code: '91' }))['user_id'];
const [asha, bela] = [await customerOf('Asha', '9000000001'), await customerOf('Bela', '9000000002')];
const { service_id } = await send('POST oms/service', { service_name: 'Polish', price: 500 });
const { part_id } = await send('POST oms/part', { part_name: 'Wiper', mrp: 200 });

const polish = { service_id, service_name: 'Polish', quantity: 1, unit_price: 500, tax_category: { total_value: 18 } };
const wipers = { part_id, part_name: 'Wiper', quantity: 2, unit_price: 200 };
const cars = new Map([
  [asha, await addCar(asha!)],
  [bela, await addCar(bela!)],
]);
const order = (customer_id: number | undefined, total_invoice_amount: number, lines: object) =>
  send('POST oms/order/order', {
    order_type: 'REPAIR_ORDER',
    customer_id,
    user_car_id: cars.get(customer_id),
    total_invoice_amount,
    ...lines,
  });

// billed today with yesterday's date, and rounded
const backdated = await order(asha, 931, { services_break_up: [{ ...polish, discount: 10 }], parts_break_up: [wipers] });
const { invoice_number } = await send('POST oms/invoice', {
  order_id: backdated['order_id'],
  gst_amount: 81,
  total: 930.5,
  adjustment: -0.5,
  invoice_date: '2031-03-04T10:00:00',
});
// split with an insurer, who has paid
const insuredLine = { ...polish, tax_category: undefined, unit_price: 1000, insurance_percentage: 60 };
const split = await order(bela, 1000, { services_break_up: [insuredLine] });
const [, insurerInvoice] = await send<{ invoice_id: number; invoice_type: string }[]>('POST oms/invoice/split_bill', {
  invoice_data: { order_id: split['order_id'], garage_id: 1, claim_charge: 100 },
}).then((bills) => bills.sort((bill, other) => bill.invoice_type.localeCompare(other.invoice_type)));
await send('POST oms/payment/v2', [
  { order_id: split['order_id'], amount: 500, payment_channel: 'UPI', invoice_id: insurerInvoice!.invoice_id },
]);
// sold, paid and returned
const returned = await order(asha, 590, { order_type: 'COUNTER_SALE', services_break_up: [polish] });
await send('POST oms/payment/v2', [{ order_id: returned['order_id'], amount: 590, payment_channel: 'CASH' }]);
await send('POST oms/order_return', {
  parent_order_id: returned['order_id'],
  services_break_up: [polish],
  payment_method: 'CASH',
  labour_amount: 500,
  labour_tax_amount: 90,
  total_amount: 590,
});

const { garage_vendor_id: vendor_id } = await send('POST oms/garage_vendor', { vendor_name: 'Nova Wheels' });
const { expense_head_id } = await send('POST oms/expense/head', { expense_head_name: 'PARADE' });
const spend = (values: object) => send('POST oms/expense', { expense_date: '2031-03-05T08:00:00', ...values });
await spend({ expense_head: 'PARADE', amount: 800, reference_id: 'B-17' });
const bought = { expense_head: 'PART PURCHASE', garage_vendor_id: vendor_id, payment_mode: 'CASH' };
await spend({ ...bought, amount: 300, paid_amount: 100 });
const { expense_id: cancelled } = await spend({ ...bought, amount: 70 });
await send(`DELETE oms/expense/${cancelled}?garage_id=1`);

test.each<[string, ReportType, ReportRequest, string, string[]]>([
  [
    'a bill is listed on the date on it, with a row for each tax rate',
    'TAX_OUTPUT_REPORT',
    day(4),
    'Invoice number, Tax rate, Amount without tax, Tax, Adjustment, Amount',
    [`${invoice_number} 18 450 81 -0.5 530.5`, `${invoice_number} 0 400 0 0 400`],
  ],
  [
    'refunds reduce the tax, too',
    'TAX_OUTPUT_REPORT',
    day(5),
    'Amount without tax, Tax, Adjustment, Amount',
    ['400 0 100 500', '600 0 -100 500', '500 90 0 590', '-500 -90 0 -590'],
  ],
  [
    'each payer of a split bill has a row',
    'INVOICE_REPORT',
    day(5),
    'Labour, Discount, Adjustment, Total, Paid, Due',
    ['400 0 100 500 0 500', '600 0 -100 500 500 0', '500 0 0 590 590 0', '-500 0 0 -590 -590 0'],
  ],
  [
    'the discount is in a column of its own',
    'ORDER_BASED_INCOME_REPORT',
    day(4),
    'Labour, Parts, Discount, Tax, Adjustment, Total',
    ['500 400 50 81 -0.5 930.5'],
  ],
  ['a split order counts once', 'REVENUE_REPORT', day(5), 'Orders, Revenue, Expense, Profit', ['2 1000 1100 -100']],
  ['refunds reduce the income', 'INCOME_BY_CUSTOMER_REPORT', day(5), 'Customer, Kind, Income', ['Bela New 1000', 'Asha New 0']],
  [
    'the bills of a customer are listed by the date on them',
    'CUSTOMER_INVOICE_REPORT',
    { ...local, to: '2031-03-04T23:59:59', customer_id: asha },
    'Total, Due',
    ['930.5 930.5'],
  ],
  [
    'refunds to a customer have negative amounts',
    'CUSTOMER_INVOICE_REPORT',
    { ...local, from: '2031-03-05T00:00:00', customer_id: asha },
    'Total, Paid, Due',
    ['590 590 0', '-590 -590 0'],
  ],
  ['payments of an insurer and refunds are not included', 'CUSTOMER_DETAIL_REPORT', day(5), 'Customer, Paid', ['Asha 0', 'Bela 0']],
  [
    'what a customer owes within the credit term is listed',
    'CUSTOMER_INVOICE_REPORT',
    { customer_id: asha, credit_due: true, credit_over_due: false },
    'Total, Due',
    ['930.5 930.5'],
  ],
  [
    'a bill within the credit term is not overdue',
    'CUSTOMER_INVOICE_REPORT',
    { customer_id: asha, credit_due: false, credit_over_due: true },
    'Total',
    [],
  ],
  ['the debts of one customer are listed', 'ACCOUNT_RECEIVABLE', { customer_id: bela }, 'Customer, Total, Paid, Due', ['Bela 500 0 500']],
  ['the debts to one vendor are listed', 'ACCOUNT_PAYABLE', { vendor_id }, 'Vendor, Head, Due', ['Nova Wheels PART PURCHASE 200']],
  [
    'the debts under one expense head are listed',
    'ACCOUNT_PAYABLE',
    { head_id: [String(expense_head_id)], from: local.from },
    'Head, Due',
    ['PARADE 800'],
  ],
  ['an expense has the number that the user typed', 'TAX_INPUT_REPORT', day(5), 'Number, Head', ['B-17 PARADE', ' PART PURCHASE']],
  ['a payment names the vendor', 'OUTGOING_PAYMENT', day(5), 'Vendor, Amount', ['Nova Wheels 100']],
  ['a cancelled expense names the vendor', 'CANCEL_EXPENSE_REPORT', local, 'Vendor, Amount', ['Nova Wheels 70']],
])('%s (%s)', async (_, type, requested, columns, expected) => {
  expect(await report(type, columns, requested)).toEqual(expected);
});

test('the tax report ends with the sums of each tax rate and of all', async () => {
  const { csv, pdf } = await made('TAX_OUTPUT_REPORT', day(4));
  const totals = csv!.split('\r\n').filter((line) => line.startsWith('"Total"'));
  expect(totals).toEqual([
    '"Total","","","","","",0,"400.00","0.00","0.00","400.00"',
    '"Total","","","","","",18,"450.00","81.00","-0.50","530.50"',
    '"Total","","","","","","","850.00","81.00","-0.50","930.50"',
  ]);
  expect(pdf).toEqual(expect.arrayContaining(['Total 18 450.00 81.00 -0.50 530.50', 'Total 850.00 81.00 -0.50 930.50']));
});

test('an invoice has the same taxes on paper, in the tax report and in Tally, even if their cents are rounded', async () => {
  const gst = (value: number) => ({
    total_value: 2 * value,
    tax_component_list: ['CGST', 'SGST'].map((tax_component_name) => ({ tax_component_name, value })),
  });
  const { order_id } = await order(asha, 139.67, {
    services_break_up: [{ ...polish, unit_price: 100.3, tax_category: gst(9) }],
    parts_break_up: [{ ...wipers, quantity: 1, unit_price: 20.3, tax_category: gst(2.5) }],
  });
  await send('POST oms/invoice', { order_id, invoice_date: '2031-02-10T10:00:00' });
  const [{ invoice_link = '' } = {}] = await send<{ invoice_link?: string }[]>(`GET oms/invoice/v2?order_id=${order_id}&garage_id=1`);
  expect(linesOfPdf(await read(invoice_link))).toEqual(
    expect.arrayContaining(['CGST 9 % 9.03', 'SGST 9 % 9.03', 'CGST 2.5 % 0.51', 'SGST 2.5 % 0.51', 'Rounding -0.01']),
  );
  const period = { from: '2031-02-09T18:30:00', to: '2031-02-10T18:29:59' };
  expect(await report('TAX_OUTPUT_REPORT', 'Tax rate, Tax, Adjustment, Amount', period)).toEqual([
    '18 18.06 -0.01 118.35',
    '5 1.02 0 21.32',
  ]);
  expect(await report('INVOICE_REPORT', 'Tax, Adjustment, Total', period)).toEqual(['19.08 -0.01 139.67']);
  expect((await booked(period, '')).accounts).toMatchObject({ 'Output tax': 19.08 });
});

test('a purchase has a row for each tax rate, and so have returned parts', async () => {
  const { garage_vendor_id } = await send('POST oms/garage_vendor', { vendor_name: 'Two Rates' });
  const { part_id: book } = await send('POST oms/part', { part_name: 'Manual', mrp: 60 });
  const purchase_items = [
    { part_id: book, purchase_quantity: 2, purchase_price: 55, tax_value: 10 },
    { part_id, purchase_quantity: 2, purchase_price: 121, tax_value: 21 },
  ];
  const whole = { vendor_id: garage_vendor_id, purchase_date: '2031-03-05T08:00:00', payment_amount: 452, purchase_item_tax: 52 };
  const [{ purchase_order_id } = {}] = await send<{ purchase_order_id?: number }[]>('POST oms/stock_purchase/v1', {
    ...whole,
    payment_reference_number: 'TR-9',
    purchase_items,
    expenses: [{ expense_head: 'FREIGHT', amount: 100 }],
  });
  const items = purchase_items.map((item) => ({ part_id: item.part_id, purchase_quantity: 1, total_amount_return: item.purchase_price }));
  await send('POST oms/vendor_credit_note', {
    purchase_order_id,
    vendor_id: garage_vendor_id,
    total_amount: 176,
    tax_amount: 26,
    items,
  });
  const requested = { ...day(5), vendor_id: garage_vendor_id };
  expect(await report('TAX_INPUT_REPORT', 'Number, Tax rate, Amount without tax, Tax, Amount', requested)).toEqual([
    'TR-9 21 200 42 242',
    'TR-9 10 100 10 110',
    'TR-9 0 100 0 100',
    'VM-101 21 -100 -21 -121',
    'VM-101 10 -50 -5 -55',
  ]);
});

test('items that are returned from a split bill reduce both invoices, and their document names them with the tax', async () => {
  const line = { ...polish, unit_price: 1000, insurance_percentage: 60 };
  const { order_id } = await order(bela, 1180, { services_break_up: [line] });
  const invoice_data = { order_id, garage_id: 1, invoice_date: '2031-03-01T10:00:00' };
  const bills = await send<{ invoice_id: number; invoice_number: number; total: number }[]>('POST oms/invoice/split_bill', {
    invoice_data,
  });
  const payments = bills.map(({ invoice_id, total: amount }) => ({ order_id, invoice_id, amount, payment_channel: 'CASH' }));
  await send('POST oms/payment/v2', payments);
  const { pdf_link } = await send<{ pdf_link: string }>('POST oms/order_return', {
    parent_order_id: order_id,
    services_break_up: [line],
    payment_method: 'CASH',
    labour_amount: 1000,
    labour_tax_amount: 180,
    total_amount: 1180,
  });
  const numbers = bills.map(({ invoice_number }) => invoice_number).sort((number, other) => number - other);
  expect(linesOfPdf(await read(pdf_link))).toEqual(
    expect.arrayContaining([numbers.join(', '), 'Amount without tax 1,000.00', 'Tax 18 % 180.00']),
  );
  const rows = await report('TAX_OUTPUT_REPORT', 'Invoice number, Tax rate, Amount without tax, Tax, Adjustment, Amount', {
    from: '2031-02-28T18:30:00',
    to: day(5).to,
  });
  const rowsOf = bills.map(({ invoice_number, total }) => {
    const own = rows.filter((row) => row.startsWith(`${invoice_number} `)).map((row) => row.slice(row.indexOf(' ') + 1));
    return [total, ...own.sort()];
  });
  expect(new Set(rowsOf)).toEqual(
    new Set([
      [472, '18 -400 -72 0 -472', '18 400 72 0 472'],
      [708, '18 -600 -108 0 -708', '18 600 108 0 708'],
    ]),
  );
});

test('a returned item takes back the same tax in the report as its invoice and its credit note show', async () => {
  const tax_component_list = ['CGST', 'SGST'].map((tax_component_name) => ({ tax_component_name, value: 9 }));
  const line = { ...polish, unit_price: 100.3, tax_category: { total_value: 18, tax_component_list } };
  const { order_id } = await order(asha, 118.35, { services_break_up: [line] });
  const { invoice_number, invoice_link } = await send<Record<string, string>>('POST oms/invoice', { order_id });
  await send('POST oms/payment/v2', [{ order_id, amount: 118.35, payment_channel: 'CASH' }]);
  const amounts = { labour_amount: 100.3, labour_tax_amount: 18.05, total_amount: 118.35 };
  const giveBack = { parent_order_id: order_id, services_break_up: [line], payment_method: 'CASH', ...amounts };
  const { pdf_link } = await send<Record<string, string>>('POST oms/order_return', giveBack);
  for (const link of [invoice_link!, pdf_link!])
    expect(linesOfPdf(await read(link))).toEqual(expect.arrayContaining(['CGST 9 % 9.03', 'SGST 9 % 9.03', 'Rounding -0.01']));
  const rows = await report('TAX_OUTPUT_REPORT', 'Invoice number, Tax, Adjustment, Amount', day(5));
  expect(rows.filter((row) => row.startsWith(`${invoice_number} `))).toEqual([
    `${invoice_number} 18.06 -0.01 118.35`,
    `${invoice_number} -18.06 0.01 -118.35`,
  ]);
  const taxes = (await report('TAX_OUTPUT_REPORT', 'Tax', day(5))).map(Number);
  expect((await booked(day(5), '')).accounts['Output tax']).toBe(round(taxes.reduce((sum, tax) => sum + tax, 0)));
});

test('an amount that is paid too much for one invoice does not reduce the debt of another', async () => {
  const { order_id } = await order(asha, 590, { services_break_up: [polish] });
  await send('POST oms/payment/v2', [{ order_id, amount: 600, payment_channel: 'CASH' }]);
  await send('POST oms/invoice', { order_id, invoice_date: '2031-03-02T09:00:00' });
  expect(await report('INVOICE_REPORT', 'Total, Paid, Due, Overpaid', day(2))).toEqual(['590 600 0 10']);
});

test('a void invoice keeps its number in the tax report', async () => {
  const { order_id } = await order(asha, 590, { services_break_up: [polish] });
  const bill = await send('POST oms/invoice', { order_id, invoice_date: '2031-03-03T10:00:00' });
  await send(`GET oms/invoice/void?order_id=${order_id}`);
  const rows = await report('TAX_OUTPUT_REPORT', 'Invoice number, Customer, Amount', day(3));
  expect(rows).toEqual([`${bill['invoice_number']} Void `]);
});

test('a payment with points does not count as income again', async () => {
  const chitra = await customerOf('Chitra', '9000000003');
  const cashback = { is_discount_in_loyalty: true, loyalty_discount_type: 'AMOUNT', loyalty_discount_value: 118 };
  const code = { discount_code: 'BACK118', status: true, unlimited: true, valid_from: '2024-01-01T00:00:00', ...cashback };
  const { discount_code_id } = await send('POST coupon/discount_code', code);
  const orders: number[] = [];
  const buy = async (terms: object, ...paid: [string, number][]) => {
    const { order_id = 0 } = await order(chitra, 1180, { services_break_up: [{ ...polish, unit_price: 1000 }], ...terms });
    await send('POST oms/invoice', { order_id });
    const common = { order_id, transaction_date: '2031-03-02T10:00:00' };
    await send(
      'POST oms/payment/v2',
      paid.map(([payment_channel, amount]) => ({ ...common, payment_channel, amount })),
    );
    orders.push(order_id);
  };
  await buy({ discount_code_id }, ['CASH', 1180]);
  await buy({}, ['UPI', 1062], ['LOYALTY_POINT', 118]);

  const total_income = 2242;
  const { from: date_from, to: date_to } = day(2);
  expect(await send(`GET oms/payment/garage/1/income/v2?date_from=${date_from}&date_to=${date_to}`)).toEqual({ total_income });
  expect(await send('POST oms/payment/garage/1', { order_ids: orders })).toEqual({ total_income });
  const requested = { garage_ids: ['1'], date_from, date_to };
  expect(await send('POST analytics/stats', { ...requested, income_statistics: true })).toEqual({ income_statistics: { total_income } });
  const { income_details } = await send<Record<string, object>>('POST analytics/stats/grouped', { ...requested, grouped_by: 'DAY' });
  expect(income_details).toMatchObject({ income_per_garage_per_interval: { 1: { '02-03-2031': total_income } } });

  const rows = ['Cash 1180 0', 'UPI 1062 0', 'Loyalty point 0 118'];
  expect(await report('PAYMENT', 'Paid by, Amount, From points', day(2))).toEqual(rows);
  expect(await report('GENERAL', 'Paid by, Income, From points', { ...day(2), include_expense: false })).toEqual(rows);
  const daily = await send<{ pdf_link: string }[]>('GET oms/reports/get/analytics/1?page=0');
  const takings = linesOfPdf(await read(daily.find(({ pdf_link }) => pdf_link.includes('2031-03-02'))!.pdf_link));
  expect(takings).toContain('Total 2,242.00 118.00');
});

test('what an insurer pays is listed under its name', async () => {
  const { id: insurance_company_id } = await send('POST customer/insurance', { insurance_company_name: 'Safe Roads' });
  const { order_id } = await order(bela, 1000, { insurance_company_id, services_break_up: [insuredLine] });
  const bills = await send<{ invoice_id: number; invoice_type: string }[]>('POST oms/invoice/split_bill', {
    invoice_data: { order_id, garage_id: 1 },
  });
  const { invoice_id } = bills.find(({ invoice_type }) => invoice_type === 'INSURANCE')!;
  const paid = { order_id, payment_channel: 'UPI', transaction_date: '2031-03-04T08:00:00' };
  await send('POST oms/payment/v2', [{ ...paid, amount: 600, invoice_id }]);
  await send('POST oms/payment/v2', [{ ...paid, amount: 400 }]);
  expect(await report('PAYMENT', 'Customer, Amount', day(4))).toEqual(['Safe Roads 600', 'Bela 400']);
});

test('the summary of what a customer owes is a letter without the debts of others', async () => {
  await send(`GET analytics/accounting/receivable/summary?garage_id=1&from=${local.from}&to=${local.to}&user_id=${bela}`);
  const { csv, pdf } = await latest('ACCOUNT_RECEIVABLE');
  expect(csv).toBeUndefined();
  expect(pdf.join(' ')).toContain('Bela');
  expect(pdf.join(' ')).not.toContain('Asha');
  expect(pdf.join(' ')).toContain('Account statement');
});

test('the summary of what the garage owes has one row for each vendor', async () => {
  await spend({ ...bought, amount: 50 });
  const { pdf } = await made('ACCOUNT_PAYABLE', { vendor_id, summary_pdf: true });
  expect(pdf.filter((line) => line.startsWith('Nova Wheels'))).toEqual(['Nova Wheels 2 350.00 100.00 250.00 0.00']);
});

test('the debts add up to the same totals as on the home page and in the expenses', async () => {
  const sumOf = async (type: ReportType) =>
    (await report(type, 'Due', { from: '2020-01-01T00:00:00' })).reduce((sum, due) => sum + Number(due), 0);
  const { total_due, credit_total_due } = await send('GET oms/order/due/v2?garage_id=1');
  expect(await sumOf('ACCOUNT_RECEIVABLE')).toBeCloseTo(total_due! + credit_total_due!, 2);
  const expenses = await send('GET oms/expense/summary?garage_id=1');
  expect(await sumOf('ACCOUNT_PAYABLE')).toBeCloseTo(expenses['total_due']!, 2);
});
