import { list, page, unavailable, type Requests } from './engine/answers';
import { find, garageOf, type Call } from './engine/call';
import { anything, flags, kind, listOf, numbers, texts, times } from './engine/records';
import { keepDocument } from './files';
import { order, type Order } from './orders';
import { customer } from './customers';
import { userCar } from './vehicles';

export const invoice = kind(
  'invoice',
  'invoice_id',
  {
    ...texts('uuid comments'),
    ...numbers('order_id total discount gst_amount adjustment warranty_id'),
    ...times('invoice_date'),
    parts_list: listOf(anything),
    labour_list: listOf(anything),
  },
  {
    ...texts('invoice_type invoice_link'),
    ...numbers('salvage_charge claim_charge'),
    ...flags('is_void'),
  },
);

/** Prints an order as a document and answers its address. */
export function printOrder(call: Call, title: 'Estimate' | 'Invoice', one: Order): string {
  const { garage_name = '', currency_code = '' } = garageOf(call);
  const owner = one.customer_id && call.store.get(customer, one.customer_id);
  const car = one.user_car_id && call.store.get(userCar, one.user_car_id);
  const parts = (one.parts_break_up ?? []).map(({ part_name, ...line }) => ({ name: part_name, ...line }));
  const services = (one.services_break_up ?? []).map(({ service_name, ...line }) => ({ name: service_name, ...line }));
  const money = (amount = 0) => `${currency_code} ${amount.toFixed(2)}`;
  return keepDocument(call, `${title.toLowerCase()}-${one.external_order_id}`, `${title} ${one.external_order_id}`, [
    garage_name,
    owner ? `Customer: ${owner.display_name}` : '',
    car ? `Vehicle: ${car.display_name} ${car.reg_number}` : '',
    '',
    ...[...services, ...parts].map(({ name, quantity, unit_price }) => `${quantity} x ${name}   ${money(unit_price)}`),
    '',
    `Total: ${money(one.total_invoice_amount)}`,
  ]);
}

const invoicesOf = (call: Call) =>
  call.store.all(invoice, { order_id: find(call, order, call.query['order_id']).order_id }).filter(({ is_void }) => !is_void);

export const invoices = (): Requests => ({
  'POST oms/invoice': unavailable,
  'POST oms/invoice/split_bill': unavailable,
  'GET oms/invoice': (call) => invoicesOf(call).find(({ invoice_type }) => invoice_type !== 'INSURANCE'),
  'GET oms/invoice/v2': list(invoicesOf),
  'GET oms/invoice/void': unavailable,
  'GET oms/invoice/generate': unavailable,
  'GET oms/invoice/search': page('orders'),
  'GET oms/invoice/due/clear': page('orders'),
  'GET analytics/zip/invoice/sales/:g': unavailable,
  'GET oms/reminder_sticker': unavailable,
  'GET oms/vm/template': list(),
  'GET oms/template/custom': () => null,
  'POST oms/template/custom': unavailable,
});
