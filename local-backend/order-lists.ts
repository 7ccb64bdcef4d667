import { sumDues } from '#rules/money/due';
import { invoiceNumber } from '#rules/orders/invoice-number';
import { idList, type Call } from './engine/call';
import { among, holds, inLocalTime, lookingAt, plateFit, since, textFit, until, where, type Filters } from './engine/filters';
import { indexEntries, choose, findable, lookThrough, refined, search } from './engine/search';
import { utcNow } from './engine/times';
import { Invoice, isInsured } from './records/invoices';
import { amountsOf } from './records/order-view';
import { IN_WORK, Order, ordersIn } from './records/orders';
import { UserCar } from './records/vehicles';

// the search that also brings the customer writes its times by the garage's clock, as that of the history does
const forCustomer = ({ query }: Call) => query['include_customer'] === 'true';
const filters: Filters<Order> = {
  statuses: among('order_status'),
  date_from: since('created_at', forCustomer),
  date_to: until('created_at', forCustomer),
  tag_ids: lookingAt(['tag_ids'], (input) => {
    const wanted = idList(input);
    return ({ tag_ids = [] }) => wanted.some((id) => tag_ids.includes(id));
  }),
  user_id: among('customer_id'),
  customer_id: among('customer_id'),
  order_id: among('order_id'),
  order_type: among('order_type'),
  obfuscated_order_id: among('obfuscated_order_id'),
  garage_user_ids: among('created_by'),
  // a vehicle's insurer has no part in an order that it wasn't billed for
  insurance_company_id: lookingAt(['order_id', 'order_status', 'insurance_company_id', 'insurance_invoice_id'], (input, call) => {
    const wanted = idList(input);
    return (one) => wanted.includes(one.insurance_company_id!) && isInsured(call, one);
  }),
  amc_package_id: among('customer_amc_package_id'),
  is_credit_order: lookingAt(
    ['credit_order'],
    (input) =>
      ({ credit_order }) =>
        (credit_order === 1) === (input === 'true'),
  ),
  part_approval: where(({ parts_break_up = [] }, input) => input !== 'true' || parts_break_up.some((line) => line.part_stock_status)),
};

const found = search(Order, filters);

const SORT_KEYS: Record<string, keyof Order> = {
  orderId: 'external_order_id',
  estimatedDeliveryTime: 'estimated_delivery_time',
  orderFulfilmentDateTime: 'order_fulfilment_date',
  completionDate: 'completed_at',
  // rises as the numbers of a garage do
  invoiceId: 'invoice_id',
};

lookThrough(Order, ...Object.values(SORT_KEYS));

export const sortedOrders = refined(found, (all, { query }) => {
  const key = SORT_KEYS[query['sort_by'] ?? ''];
  if (!key) return all;
  const direction = query['reverse_order'] === 'true' ? -1 : 1;
  const rank = (a: Order, b: Order) => ((a[key] ?? '') < (b[key] ?? '') ? -1 : Number(a[key] !== b[key]));
  return all.sort((a, b) => direction * rank(a, b));
});

lookThrough(Invoice, 'order_id', 'invoice_number');
export const byNumber = search(Order, {
  external_order_id: holds('external_order_id'),
  // what people read on a bill, and type here, is its number; a void one has it, too
  invoice_id: lookingAt(['order_id'], (input, call) => {
    const fits = new Map<number | undefined, number>();
    const fitOf = textFit(input);
    for (const { order_id, ...bill } of indexEntries(call, Invoice))
      fits.set(order_id, Math.max(fits.get(order_id) ?? 0, fitOf(invoiceNumber(bill))));
    return ({ order_id }) => fits.get(order_id) ?? 0;
  }),
  date_from: since('created_at', inLocalTime),
  date_to: until('created_at', inLocalTime),
});

const withPlate = choose(UserCar, 'reg_number');

lookThrough(Order, 'user_car_id');
/** A vehicle's orders at all branches. */
export const ordersOfGroup = findable(Order, (call) => {
  const { reg_number, ...query } = call.query;
  if (!reg_number?.trim()) return [];
  const inGroup = { ...call, query, garage_ids: call.reach };
  const fitOf = plateFit(reg_number);
  const cars = new Set(withPlate(inGroup, (car) => fitOf(car.reg_number) === 2).map(({ user_car_id }) => user_car_id));
  return found.find(inGroup).filter(({ user_car_id = 0 }) => cars.has(user_car_id));
});

export const late = refined(sortedOrders, (all) =>
  all.filter(
    ({ order_status = '', estimated_delivery_time = '9' }) => IN_WORK.includes(order_status) && estimated_delivery_time < utcNow(),
  ),
);

export function countByStatus(call: Call) {
  const counts = new Map<string, number>();
  for (const { order_status = '' } of indexEntries(call, Order)) counts.set(order_status, (counts.get(order_status) ?? 0) + 1);
  return [...counts].map(([order_status, count]) => ({ order_status, count }));
}

export function totalDue(call: Call) {
  const due = ordersIn({ ...call, garage_ids: call.garage_ids.slice(0, 1) }, 'PAYMENT_DUE');
  const total = (credit: boolean) =>
    sumDues(due.filter(({ credit_order }) => (credit_order === 1) === credit).map((item) => ({ due: amountsOf(item, call).due_amount })))
      .due;
  return { total_due: total(false), credit_total_due: total(true) };
}
