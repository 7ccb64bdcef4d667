import { sumDues } from '#rules/money/due';
import { invoiceNumber } from '#rules/orders/invoice-number';
import { idList, type Call } from './engine/call';
import { among, contains, inLocalTime, lookingAt, matchPlate, since, matchText, until, where, type Filters } from './engine/filters';
import { indexEntries, findBy, findable, addToIndex, refineRows, search } from './engine/search';
import { utcNow } from './engine/times';
import { Invoice, isInsured } from './records/invoices';
import { amountsOf } from './records/order-view';
import { IN_WORK, Order, ordersIn } from './records/orders';
import { UserCar } from './records/vehicles';

// searches that include the customer send times in the garage's time zone, as the history does
const forCustomer = ({ query }: Call) => query['include_customer'] === 'true';
const filters: Filters<Order> = {
  statuses: among('order_status'),
  date_from: since('created_at', forCustomer),
  date_to: until('created_at', forCustomer),
  tag_ids: lookingAt(['tag_ids'], (input) => {
    const ids = idList(input);
    return ({ tag_ids = [] }) => ids.some((id) => tag_ids.includes(id));
  }),
  user_id: among('customer_id'),
  customer_id: among('customer_id'),
  order_id: among('order_id'),
  order_type: among('order_type'),
  obfuscated_order_id: among('obfuscated_order_id'),
  garage_user_ids: among('created_by'),
  // finds a vehicle's insurer only if it was billed for the order
  insurance_company_id: lookingAt(['order_id', 'order_status', 'insurance_company_id', 'insurance_invoice_id'], (input, call) => {
    const ids = idList(input);
    return (order) => ids.includes(order.insurance_company_id!) && isInsured(call, order);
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

const findOrders = search(Order, filters);

const SORT_KEYS: Record<string, keyof Order> = {
  orderId: 'external_order_id',
  estimatedDeliveryTime: 'estimated_delivery_time',
  orderFulfilmentDateTime: 'order_fulfilment_date',
  completionDate: 'completed_at',
  // increases with the invoice numbers of a garage
  invoiceId: 'invoice_id',
};

addToIndex(Order, ...Object.values(SORT_KEYS));

export const sortedOrders = refineRows(findOrders, (all, { query }) => {
  const key = SORT_KEYS[query['sort_by'] ?? ''];
  if (!key) return all;
  const direction = query['reverse_order'] === 'true' ? -1 : 1;
  const rank = (a: Order, b: Order) => ((a[key] ?? '') < (b[key] ?? '') ? -1 : Number(a[key] !== b[key]));
  return all.sort((a, b) => direction * rank(a, b));
});

addToIndex(Invoice, 'order_id', 'invoice_number');
export const ordersByNumber = search(Order, {
  external_order_id: contains('external_order_id'),
  // users search for the number that is printed on the bill, also on a void one
  invoice_id: lookingAt(['order_id'], (input, call) => {
    const scoreByOrder = new Map<number | undefined, number>();
    const scoreOf = matchText(input);
    for (const { order_id, ...bill } of indexEntries(call, Invoice))
      scoreByOrder.set(order_id, Math.max(scoreByOrder.get(order_id) ?? 0, scoreOf(invoiceNumber(bill))));
    return ({ order_id }) => scoreByOrder.get(order_id) ?? 0;
  }),
  date_from: since('created_at', inLocalTime),
  date_to: until('created_at', inLocalTime),
});

const findCars = findBy(UserCar, 'reg_number');

addToIndex(Order, 'user_car_id');
/** Orders of a vehicle at all branches. */
export const ordersOfGroup = findable(Order, (call) => {
  const { reg_number, ...query } = call.query;
  if (!reg_number?.trim()) return [];
  const inGroup = { ...call, query, garage_ids: call.reach };
  const scoreOf = matchPlate(reg_number);
  const cars = new Set(findCars(inGroup, (car) => scoreOf(car.reg_number) === 2).map(({ user_car_id }) => user_car_id));
  return findOrders.find(inGroup).filter(({ user_car_id = 0 }) => cars.has(user_car_id));
});

/** Open orders whose delivery time has passed. Orders without one are never late. */
export const lateOrders = refineRows(sortedOrders, (all) =>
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
