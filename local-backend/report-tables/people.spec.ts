import { expect, test, vi } from 'vitest';
import type { ReportRequest, ReportType } from '#backend/report-endpoints';
import { startReports } from './testing';

// 15:30 in the garage's time zone
const { user_id, send, report, addCar } = await startReports('2031-03-05T10:00:00Z');
const today = { from: '2031-03-04T18:30:00', to: '2031-03-05T18:29:59' };
const local = { from: '2031-03-05T00:00:00', to: '2031-03-05T23:59:59' };

const { tag_id } = await send('POST customer/tag', { tag_name: 'Rally', tag_color: '#c00' });
const billed = { customer_tag_ids: [tag_id!], from: '2031-02-28T18:30:00', to: '2031-03-01T18:29:59' };
const { user_id: customer_id } = await send('POST customer/customer', {
  display_name: 'Asha',
  mobile_number: '9000000001',
  country_phone_code: '91',
  email: 'asha@customer.example',
  tag_id,
});
const user_car_id = await addCar(customer_id!);
const line = { service_name: 'Polish', quantity: 1, unit_price: 500 };
const order = (values: object = {}) =>
  send<{ order_id: number; obfuscated_order_id: string }>('POST oms/order/order', {
    order_type: 'REPAIR_ORDER',
    customer_id,
    user_car_id,
    total_invoice_amount: 500,
    services_break_up: [line],
    ...values,
  });

const { order_id, obfuscated_order_id } = await order();
await send('POST oms/invoice', { order_id, total: 500, invoice_date: '2031-03-01T10:00:00' });
await send('POST oms/order_feedback', { garage_id: 1, obfuscated_order_id });
await send(`POST _test/feedback/${obfuscated_order_id}`, { rating: 4, comments: 'Slow%reason%Late' });
await send('POST oms/order_feedback', { garage_id: 1, obfuscated_order_id: (await order()).obfuscated_order_id });

for (const [hour, comment] of [
  ['11:30', 'second'],
  ['04:30', 'first'],
])
  await send('POST oms/appointment', { customer_id, vehicle_id: user_car_id, scheduled_date: `2031-03-05T${hour}:00`, comment });

const begin = (start_time: string) => send('POST oms/activity_log', { user_id, type: 'OTHER', start_time });
const { id } = await begin('2031-03-05T04:00:00');
await send(`PUT oms/activity_log/${id}`, { end_time: '2031-03-05T06:30:00' });
await begin('2031-03-05T08:00:00');

async function sell(amc_package_name: string, expiry_date: string) {
  const terms = { amc_package_name, customer_id, vehicle_id: user_car_id, purchase_date: '2031-03-01T10:00:00', expiry_date };
  const { customer_package_id: customer_amc_package_id } = await send('POST oms/customer_amc_package', terms);
  return order({ order_type: 'AMC', amc_invoice: true, customer_amc_package_id });
}
await sell('Until tonight', '2031-03-05T17:00:00');
await sell('Until noon', '2031-03-05T06:30:00');
const { order_id: voided } = await sell('Voided', '2032-03-05T17:00:00');
await send(`GET oms/invoice/void?order_id=${voided}&cancel_reason=Mistake`);
// a colleague adds a tag later
vi.setSystemTime(Date.parse('2031-03-07T10:00:00Z'));
await send(`PUT oms/order/${voided}/tags`, [tag_id]);
vi.setSystemTime(Date.parse('2031-03-05T10:00:00Z'));

test.each<[string, ReportType, ReportRequest, string, string[]]>([
  ['only contracts that are valid now are listed', 'AMC_REPORT', { from: local.from }, 'Contract', ['Until tonight']],
  ['finished and unfinished work is listed', 'TECHNICIAN_REPORT', today, 'Clock in, Clock out, Hours', ['09:30 12:00 2.5', '13:30  2']],
  ['appointments are sorted by their time', 'APPOINTMENT_REPORT', today, 'Time, Comment', ['10:00 first', '17:00 second']],
  ['reviews and unanswered requests are listed', 'CUSTOMER_FEEDBACK_REPORT', today, 'Rating, Comment, Reason', ['4 Slow Late', '  ']],
  [
    'an order is listed on the day of its cancellation',
    'CANCELLED_ORDERS_REPORT',
    local,
    'Cancelled, Reason, By',
    ['2031-03-05 Mistake Anita Desai'],
  ],
  ['only new customers are listed', 'CUSTOMER_DETAIL_REPORT', local, 'Customer', ['Asha']],
  ['an order counts on the date of its bill', 'CUSTOMERS_TAG_REPORT', billed, 'Customer, Orders', ['Asha 1']],
  ['all orders of a day are listed, whatever their status', 'CUSTOMER_TAG_WISE_REPORT', today, 'Total', ['500', '500', '500', '500', '0']],
])('%s (%s)', async (_, type, requested, columns, expected) => {
  expect(await report(type, columns, requested)).toEqual(expected);
});
