import { customer, customerView } from './customers';
import { acrossGroup, changes, creates, list, nothing, page, unavailable, type Requests } from './engine/answers';
import { change, find, garageOf, idList, zoneOf, type Call } from './engine/call';
import { among, holds, search, where, type Filter, type Filters } from './engine/filters';
import { anything, flags, kind, listOf, number, numbers, read, record, text, texts, times, type RecordOf } from './engine/records';
import { bound, localToUtc, utcNow } from './engine/times';
import { garage } from './garages';
import { invoice } from './invoices';
import { tag } from './lists';
import { discountOf, round, sum } from './money';
import { payment } from './payments';
import { userCar } from './vehicles';

const taxCategory = record({
  tax_category_id: number,
  tax_name: text,
  total_value: number,
  tax_component_list: listOf(record({ tax_component_id: number, tax_component_name: text, value: number })),
});
const line = {
  ...texts('unit description'),
  ...numbers('hours quantity unit_price price discount insurance_percentage'),
  ...flags('tax_inclusive done'),
  tax_category: taxCategory,
};
const partLine = record({ part_id: number, part_name: text, part_number: text, hsn: text, part_stock_status: text, ...line });
const serviceLine = record({ service_id: number, service_name: text, service_number: text, sac: text, ...line });

export const order = kind(
  'order',
  'order_id',
  {
    ...texts('order_type discount_code garage_recommendation comments'),
    ...numbers('customer_id user_car_id appointment_id inspection_id labour_estimate parts_estimate total_invoice_amount'),
    ...numbers('odometer_reading fuel_tank_value discount_code_id customer_amc_package_id insurance_company_id'),
    ...flags('amc_invoice item_wise_discount split_bill_enabled'),
    ...times('order_fulfilment_date estimated_delivery_time purchase_date'),
    parts_break_up: listOf(partLine),
    services_break_up: listOf(serviceLine),
    packages: listOf(anything),
    tag_ids: listOf(number),
    pre_service_images: listOf(text),
    post_service_images: listOf(text),
    order_properties: listOf(record({ key: text, value: text })),
  },
  {
    ...texts('order_status order_sub_status obfuscated_order_id cancel_reason estimate_invoice_link'),
    ...numbers('external_order_id credit_order invoice_id'),
    ...times('completed_at'),
  },
);
export type Order = RecordOf<typeof order>;

export const cancelReason = kind('cancellation reason', 'id', { reason: text });
export const subStatus = kind('order sub-status', 'order_sub_status_id', {
  ...texts('name color'),
  ...numbers('sequence_number'),
  ...flags('status'),
});
const internalNote = kind('note', 'order_note_id', { ...texts('order_note'), ...numbers('order_id user_id service_id') });
const action = kind('activity entry', 'id', { ...texts('note type type_id domain action user_name'), ...numbers('user_id') });
/** A step in an order's life. */
export const orderStep = kind('order step', 'id', {}, { order_id: number, order_status: text });

/** What an order costs, what was paid and what is still due. */
function amounts(one: Order, { store }: Call) {
  const { order_id, total_invoice_amount = 0 } = one;
  const payments = store.all(payment, { order_id });
  const bill = store.all(invoice, { order_id }).find(({ invoice_type, is_void }) => invoice_type !== 'INSURANCE' && !is_void);
  const discount = discountOf(total_invoice_amount, [...(one.parts_break_up ?? []), ...(one.services_break_up ?? [])]);
  const paid_amount = round(sum(payments.map(({ amount, order_return_id }) => (order_return_id ? 0 : amount))));
  const due_amount = round(total_invoice_amount + (bill?.adjustment ?? 0) - discount - paid_amount);
  return { payments, bill, discount, paid_amount, due_amount };
}

export function orderView(one: Order, call: Call) {
  const { payments, bill, ...sums } = amounts(one, call);
  const { store, query } = call;
  const owner = one.customer_id && store.get(customer, one.customer_id);
  return {
    ...one,
    ...sums,
    tags: (one.tag_ids ?? []).flatMap((id) => store.get(tag, id) ?? []),
    user_info_response: owner ? customerView(owner, call) : undefined,
    user_vehicle_info_response: one.user_car_id ? store.get(userCar, one.user_car_id) : undefined,
    ...(query['include_invoice'] === 'true' && { invoice: bill }),
    ...(query['include_payment'] === 'true' && { payments }),
  };
}

export const creditUsed = (call: Call, customer_id: number) =>
  sum(call.store.all(order, { customer_id, credit_order: 1 }).map((one) => amounts(one, call).due_amount));

// the search that also brings the customer writes the garage's own time, as that of the history does
const forCustomer = ({ query }: Call) => query['include_customer'] === 'true';
const created =
  (edge: 'start' | 'end', isLocal = forCustomer): Filter<Order> =>
  (given, call) => {
    const limit = given.includes('T') && isLocal(call) ? localToUtc(given, zoneOf(call)) : bound(given, zoneOf(call), edge);
    return ({ created_at = '' }) => (edge === 'start' ? created_at >= limit : created_at <= limit);
  };

const filters: Filters<Order> = {
  statuses: among('order_status'),
  date_from: created('start'),
  date_to: created('end'),
  tag_ids: where(({ tag_ids = [] }, given) => idList(given).some((id) => tag_ids.includes(id))),
  user_id: among('customer_id'),
  order_id: among('order_id'),
  order_type: among('order_type'),
  obfuscated_order_id: among('obfuscated_order_id'),
  garage_user_ids: among('created_by'),
  insurance_company_id: among('insurance_company_id'),
  amc_package_id: among('customer_amc_package_id'),
  is_credit_order: where(({ credit_order }, given) => (credit_order === 1) === (given === 'true')),
  part_approval: where(({ parts_break_up = [] }, given) => given !== 'true' || parts_break_up.some((line) => line.part_stock_status)),
};

const found = search(order, filters);

const SORT_KEYS: Record<string, keyof Order> = {
  orderId: 'external_order_id',
  estimatedDeliveryTime: 'estimated_delivery_time',
  orderFulfilmentDateTime: 'order_fulfilment_date',
  completionDate: 'completed_at',
  invoiceId: 'invoice_id',
};

function sortedOrders(call: Call): Order[] {
  const all = found(call);
  const key = SORT_KEYS[call.query['sort_by'] ?? ''];
  if (!key) return all;
  const direction = call.query['reverse_order'] === 'true' ? -1 : 1;
  const rank = (a: Order, b: Order) => ((a[key] ?? '') < (b[key] ?? '') ? -1 : Number(a[key] !== b[key]));
  return all.sort((a, b) => direction * rank(a, b));
}

const byNumber = search(order, {
  external_order_id: holds('external_order_id'),
  invoice_id: holds('invoice_id'),
  date_from: created('start', () => true),
  date_to: created('end', () => true),
});

/** A vehicle's orders at all branches; those of the others name their garage. */
function ordersOfGroup(call: Call): (Order & { garage_name?: string })[] {
  const { reg_number, ...query } = call.query;
  return found({ ...call, query, garage_ids: call.reach })
    .filter(({ user_car_id }) => !reg_number || (user_car_id && call.store.get(userCar, user_car_id)?.reg_number === reg_number))
    .map((one) =>
      one.garage_id === call.garage_ids[0] ? one : { ...one, garage_name: call.store.get(garage, one.garage_id!)?.garage_name },
    );
}

const BEFORE_READY = ['CREATED', 'IN_PROGRESS'];
const late = (call: Call) =>
  found(call).filter(
    ({ order_status = '', estimated_delivery_time: promised }) => BEFORE_READY.includes(order_status) && promised && promised < utcNow(),
  );

function countByStatus(call: Call) {
  const counts = new Map<string, number>();
  for (const { order_status = '' } of search(order)(call)) counts.set(order_status, (counts.get(order_status) ?? 0) + 1);
  return [...counts].map(([order_status, count]) => ({ order_status, count }));
}

function totalDue(call: Call) {
  const due = call.store.all(order, { garage_id: garageOf(call).garage_id, order_status: 'PAYMENT_DUE' });
  const total = (credit: boolean) =>
    round(sum(due.filter(({ credit_order }) => (credit_order === 1) === credit).map((one) => amounts(one, call).due_amount)));
  return { total_due: total(false), credit_total_due: total(true) };
}

const bySequence = (call: Call) => search(subStatus)(call).sort((a, b) => (a.sequence_number ?? 0) - (b.sequence_number ?? 0));
function mergedActions(call: Call) {
  const { type_dto = [] } = read({ type_dto: listOf(record(texts('type type_id'))) }, call.body);
  return search(action)(call).filter((entry) => type_dto.some(({ type, type_id }) => type === entry.type && type_id === entry.type_id));
}
const actionView = ({ created_at, ...entry }: RecordOf<typeof action>) => ({ ...entry, date: created_at });

export const orders = (): Requests => ({
  'POST oms/order/order': unavailable,
  'PUT oms/order/:id': unavailable,
  'PUT oms/order/:id/progress': unavailable,
  'PUT oms/order/:id/part_approval': unavailable,
  'PUT oms/order/sub_status': (call) =>
    void change(call, order, find(call, order, call.query['order_id']), { order_sub_status: call.query['status'] }),
  'PUT oms/order/:id/tags': (call) =>
    orderView(change(call, order, find(call, order, call.params['id']), { tag_ids: idList(call.body) }), call),
  'POST oms/order/:id/gate_pass': unavailable,
  'GET oms/order/:id/gate_pass': nothing,
  'GET oms/order/:id/technician_copy': unavailable,

  'GET oms/order/search/v3': page('orders', sortedOrders, orderView),
  'GET oms/order/summary': page('content', sortedOrders, orderView),
  'GET oms/order/search': list(sortedOrders, orderView),
  'GET oms/order/search/history': page('orders', byNumber, orderView),
  'GET oms/order/search/group': acrossGroup(page('orders', ordersOfGroup, orderView)),
  'GET oms/order/delay': page('orders', late, orderView),
  'GET oms/order/count': countByStatus,
  'GET oms/order/due/v2': totalDue,
  'GET oms/order/data': (call) => orderView(find(call, order, call.query['order_id']), call),
  'GET oms/order_history/:id': list((call) =>
    call.store.all(orderStep, { order_id: find(call, order, call.params['id']).order_id }).reverse(),
  ),
  'GET oms/object/order/history': list(),

  'GET oms/order_internal_notes': list((call) => {
    const { order_id } = find(call, order, call.query['order_id']);
    return call.store.all(internalNote, { order_id, service_id: call.query['service_id'] ? Number(call.query['service_id']) : undefined });
  }),
  'POST oms/order_internal_notes': creates(internalNote),
  'PUT oms/order_internal_notes/:id': changes(internalNote),
  'GET oms/order_sub_status/all': list(bySequence),
  'GET oms/order_sub_status/active': list((call) => bySequence(call).filter(({ status }) => status)),
  'POST oms/order_sub_status': creates(subStatus),
  'PUT oms/order_sub_status/:id': changes(subStatus),
  'GET oms/cancel_reason': list(search(cancelReason)),
  'POST oms/cancel_reason': creates(cancelReason),
  'PUT oms/cancel_reason/:id': changes(cancelReason),
  'POST oms/order_return': unavailable,
  'GET oms/order_return': page('content'),

  'POST activity/user_activity/GLOBAL': creates(action, actionView),
  'GET activity/user_activity/GLOBAL': list(search(action, { type: among('type'), type_id: among('type_id') }), actionView),
  'POST activity/user_activity/list': list(mergedActions, actionView),
});
