/*
 * Checks the signs and sums of exported bookings by sending orders, bills, payments and returns to
 * one backend and adding up the amounts by account. Both tests share that backend and the same
 * day, so bookings of the first are still there when the second runs.
 */
import { expect, test } from 'vitest';
import { startReports } from './report-tables/testing';

const { addAsha, send, report, booked, addCar } = await startReports('2031-03-05T10:00:00Z');
/**
 * Read as UTC, these bounds are one whole day at UTC+5:30, and the start time of 10:00 lies inside
 * it.
 */
const day = { from: '2031-03-04T18:30:00', to: '2031-03-05T18:29:59' };

test('after a return on a paid bill, neither the customer nor the insurer owes anything', async () => {
  const customer_id = await addAsha();
  const { id: insurance_company_id } = await send('POST customer/insurance', { insurance_company_name: 'Safe Roads' });
  const user_car_id = await addCar(customer_id);
  const { part_id } = await send('POST oms/part', { part_name: 'Door', mrp: 1000 });
  const doors = (quantity: number) => [
    { part_id, part_name: 'Door', quantity, unit_price: 1000, tax_category: { total_value: 18 }, insurance_percentage: 60 },
  ];
  const { order_id } = await send('POST oms/order/order', {
    order_type: 'REPAIR_ORDER',
    customer_id,
    user_car_id,
    insurance_company_id,
    total_invoice_amount: 2360,
    parts_break_up: doors(2),
  });
  const bills = await send<{ invoice_id: number; total: number }[]>('POST oms/invoice/split_bill', {
    invoice_data: { order_id, garage_id: 1 },
  });
  const payments = bills.map(({ invoice_id, total }) => ({ order_id, invoice_id, amount: total, payment_channel: 'UPI' }));
  await send('POST oms/payment/v2', payments);
  await send('POST oms/order_return', {
    parent_order_id: order_id,
    parts_break_up: doors(1),
    payment_method: 'CASH',
    parts_amount: 1000,
    parts_tax_amount: 180,
    total_amount: 1180,
  });

  const { accounts, vouchers } = await booked(day, '', '/receipt');
  // Sales are 2000 - 1000 and tax is 360 - 180. UPI is negative because money that came in is a
  // debit; the 1180 refunded in cash is a credit.
  expect(accounts).toEqual({ Asha: 0, 'Safe Roads': 0, Sales: 1000, 'Output tax': 180, UPI: -2360, Cash: 1180 });
  // Both payers get a refund, so the one credit note comes with two payments.
  expect(vouchers).toEqual(['Sales', 'Sales', 'Credit Note', 'Receipt', 'Receipt', 'Payment', 'Payment']);
  const taxed = (await report('TAX_OUTPUT_REPORT', 'Tax', day)).reduce((sum, tax) => sum + Number(tax), 0);
  expect(taxed).toBe(accounts['Output tax']);
});

test('two customers with the same name have separate accounts, and the first keeps the plain name', async () => {
  const line = { service_id: 1, service_name: 'Wash', quantity: 1, unit_price: 100 };
  for (const [display_name, mobile_number] of [
    ['Bela', '9000000002'],
    ['BELA', '9000000003'],
  ]) {
    const { user_id: customer_id } = await send('POST customer/customer', { display_name, mobile_number, country_phone_code: '91' });
    const sale = { order_type: 'REPAIR_ORDER', customer_id, services_break_up: [line], total_invoice_amount: 100 };
    const { order_id } = await send('POST oms/order/order', sale);
    await send('POST oms/invoice', { order_id, total: 100 });
  }
  const { accounts } = await booked(day, '');
  // Both bills are unpaid, which leaves debits of 100. The match is partial because accounts of
  // the first test appear too.
  expect(accounts).toMatchObject({ Bela: -100, 'BELA 9000000003': -100 });
});
