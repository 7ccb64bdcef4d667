import { expect, test } from 'vitest';
import { round } from '#rules/money/rounding';
import { startReports } from './report-tables/testing';

const { addAsha, addCashback, send, report, booked, addCar } = await startReports('2031-03-05T10:00:00Z');
const day = { from: '2031-03-04T18:30:00', to: '2031-03-05T18:29:59' };

const sum = (rows: string[], column = 0) => round(rows.reduce((all, row) => all + Number(row.split(' ')[column]), 0));
const ledgers = async () => {
  const found = await send<{ ledger_type: string; available_credits: number }[]>('GET oms/ledger?garage_id=1');
  const sumOf = (matches: (type: string) => boolean) =>
    round(sum(found.filter((item) => matches(item.ledger_type)).map((item) => `${item.available_credits}`)));
  return { money: sumOf((type) => type !== 'LOYALTY_POINT'), points: sumOf((type) => type === 'LOYALTY_POINT') };
};

test('ledgers, reports, points and stock agree with separately calculated totals after each step', async () => {
  const customer_id = await addAsha();
  const { id: insurance_company_id } = await send('POST customer/insurance', { insurance_company_name: 'Safe Roads' });
  const user_car_id = await addCar(customer_id);
  const { part_id } = await send('POST oms/part', { part_name: 'Filter', mrp: 236 });
  await send('POST oms/stock', { part_id, running_stock: 20 });
  const discount_code_id = await addCashback();
  const tax_category = { tax_category_id: 1, total_value: 18 };
  const filters = (quantity: number, more = {}) => ({ part_id, part_name: 'Filter', quantity, unit_price: 200, tax_category, ...more });
  const work = (unit_price: number) => ({ service_id: 1, service_name: 'Work', quantity: 1, unit_price, tax_category });

  const before = await ledgers();
  /** Totals that the test calculates itself, to compare them with those of the service. */
  const books = { money: 0, points: 0, billed: 0, tax: 0, stock: 20, owed: 0 };
  const agree = async (step: string, changed: Partial<typeof books>) => {
    for (const [name, by] of Object.entries(changed)) books[name as keyof typeof books] = round(books[name as keyof typeof books] + by);
    const at = await ledgers();
    const between = `date_from=${day.from}&date_to=${day.to}`;
    const { total_income } = await send(`GET oms/payment/garage/1/income/v2?garage_id=1&${between}`);
    const { income_statistics } = await send<{ income_statistics: { total_income: number } }>('POST analytics/stats', {
      income_statistics: true,
      date_from: day.from,
      date_to: day.to,
    });
    const paid = await report('PAYMENT', 'Amount, From points', day);
    const [stock] = await send<{ running_stock: number }[]>(`GET oms/stock?garage_id=1&part_ids=${part_id}`);
    const { accounts } = await booked(day, '', '/receipt');
    const billed = sum(await report('REVENUE_REPORT', 'Revenue', day));
    expect({
      step,
      till: round(at.money - before.money),
      income: total_income,
      dashboard: income_statistics.total_income,
      payments: sum(paid),
      fromPoints: sum(paid, 1),
      points: round(at.points - before.points),
      billed,
      invoices: sum(await report('INVOICE_REPORT', 'Total', day)),
      tally: round((accounts['Sales'] ?? 0) + (accounts['Output tax'] ?? 0)),
      tax: sum(await report('TAX_OUTPUT_REPORT', 'Tax', day)),
      stock: stock!.running_stock,
      owed: sum(await report('ACCOUNT_RECEIVABLE', 'Due')),
    }).toEqual({
      step,
      till: books.money,
      income: books.money,
      dashboard: books.money,
      payments: books.money,
      fromPoints: books.points,
      points: books.points,
      billed: books.billed,
      invoices: books.billed,
      tally: books.billed,
      tax: books.tax,
      stock: books.stock,
      owed: books.owed,
    });
  };
  books.owed = sum(await report('ACCOUNT_RECEIVABLE', 'Due'));
  await agree('morning', {});

  const order = (total_invoice_amount: number, lines: object) =>
    send('POST oms/order/order', { order_type: 'REPAIR_ORDER', customer_id, user_car_id, total_invoice_amount, ...lines });
  const bill = (order_id: number, total: number) => send<{ invoice_id: number }>('POST oms/invoice', { order_id, total });
  const pay = (order_id: number, amount: number, payment_channel = 'CASH', invoice_id?: number) =>
    send('POST oms/payment/v2', [{ order_id, amount, payment_channel, invoice_id }]);

  const { order_id: first } = await order(708, { parts_break_up: [filters(3)], discount_code_id });
  await agree('an order', { stock: -3 });
  await bill(first!, 708);
  await agree('its bill', { billed: 708, tax: 108, owed: 708 });
  await pay(first!, 708, 'UPI');
  await agree('its payment', { money: 708, owed: -708 });

  const { order_id: second } = await order(1180, { services_break_up: [work(1000)] });
  await bill(second!, 1180);
  await pay(second!, 118, 'LOYALTY_POINT');
  await pay(second!, 1062);
  await agree('a bill paid with points and cash', { billed: 1180, tax: 180, money: 1062, points: 118 });

  const returnRequest = { parent_order_id: first, payment_method: 'CASH', parts_break_up: [filters(1)] };
  await send('POST oms/order_return', { ...returnRequest, parts_amount: 200, parts_tax_amount: 36, total_amount: 236 });
  await agree('a filter comes back', { billed: -236, tax: -36, money: -236, stock: 1 });

  await send(`PUT oms/order/${first}`, { status: 'VEHICLE_READY' });
  await send(`PUT oms/order/${first}`, { total_invoice_amount: 826, parts_break_up: [filters(3)], services_break_up: [work(100)] });
  await bill(first!, 826);
  await agree('the corrected bill', { billed: 118, tax: 18, owed: 118 });
  await pay(first!, 118);
  await agree('the rest of it', { money: 118, owed: -118 });

  const { order_id: third } = await order(2360, { insurance_company_id, services_break_up: [{ ...work(2000), insurance_percentage: 60 }] });
  const bills = await send<{ invoice_id: number; invoice_type: string; total: number }[]>('POST oms/invoice/split_bill', {
    invoice_data: { order_id: third, garage_id: 1 },
  });
  await agree('a shared bill', { billed: 2360, tax: 360, owed: 2360 });
  const insurerBill = bills.find(({ invoice_type }) => invoice_type === 'INSURANCE')!;
  expect(insurerBill.total).toBe(1416);
  await pay(third!, 500, 'BANK_TRANSFER', insurerBill.invoice_id);
  await agree("some of the insurer's share", { money: 500, owed: -500 });
  await send(`GET oms/invoice/void?garage_id=1&order_id=${third}&cancel_reason=Mistake`);
  await agree('that bill is void', { billed: -2360, tax: -360, owed: -1860 });
  await pay(third!, -500, 'BANK_TRANSFER', insurerBill.invoice_id);
  await agree('the insurer has its money back', { money: -500 });
});
