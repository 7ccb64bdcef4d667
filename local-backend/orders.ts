import type { InvoiceType } from '../src/backend/words';
import { dueAmounts, paidAmount, paymentsOfSide } from '../src/domain/money/due';
import { customer, customerView } from './customers';
import { orderDocument, printTechnicianCopy } from './documents';
import { reviewOf } from './engagement';
import { acrossGroup, changes, creates, list, page, type Requests, type Rule } from './engine/answers';
import { change, find, idList, type Call } from './engine/call';
import { among, search } from './engine/filters';
import { flags, kind, listOf, numbers, read, record, text, texts, type RecordOf } from './engine/records';
import { invoice } from './invoices';
import { tag } from './lists';
import { discountOf, sum } from './money';
import { createOrder, giveGatePass, markDone, saveOrder } from './order-life';
import { byNumber, countByStatus, late, ordersOfGroup, sortedOrders, totalDue } from './order-lists';
import { linesOf, order, orderStep, type Order } from './order-record';
import { orderReturns } from './order-returns';
import { approveParts } from './part-issue';
import { payment } from './payments';
import { only } from './users';
import { userCar } from './vehicles';

export const cancelReason = kind('cancellation reason', 'id', { reason: text });
export const subStatus = kind('order sub-status', 'order_sub_status_id', {
  ...texts('name color'),
  ...numbers('sequence_number'),
  ...flags('status'),
});
const internalNote = kind('note', 'order_note_id', { ...texts('order_note'), ...numbers('order_id user_id service_id') });
const action = kind('activity entry', 'id', { ...texts('note type type_id domain action user_name'), ...numbers('user_id') });

/** What an order costs, what was paid and what is still due. */
export function amountsOf(one: Order, { store }: Call) {
  const { order_id, total_invoice_amount = 0 } = one;
  const payments = store.all(payment, { order_id });
  const bills = store.all(invoice, { order_id }).filter(({ is_void }) => !is_void);
  const bill = bills.find(({ invoice_type }) => invoice_type === 'CUSTOMER');
  const insurance_invoice = bills.find(({ invoice_type }) => invoice_type === 'INSURANCE');
  const discount = discountOf(total_invoice_amount, linesOf(one));
  const { paid, due } = dueAmounts({ total_invoice_amount, discount, invoice: bill }, payments);
  const paidBy = (side: InvoiceType) => paidAmount(paymentsOfSide(payments, side, insurance_invoice?.invoice_id));
  return {
    ...{ payments, bill, insurance_invoice, discount, paid_amount: paid, due_amount: due },
    ...{ paid_amount_customer: paidBy('CUSTOMER'), paid_amount_insurance: paidBy('INSURANCE') },
  };
}

export function orderView(one: Order, call: Call) {
  const { payments, bill, insurance_invoice, ...sums } = amountsOf(one, call);
  const { store, query } = call;
  const owner = one.customer_id && store.get(customer, one.customer_id);
  return {
    ...one,
    ...sums,
    tags: (one.tag_ids ?? []).flatMap((id) => store.get(tag, id) ?? []),
    user_info_response: owner ? customerView(owner, call) : undefined,
    user_vehicle_info_response: one.user_car_id ? store.get(userCar, one.user_car_id) : undefined,
    ...(query['include_invoice'] === 'true' && {
      invoice: bill,
      insurance_invoice,
      invoice_created_at: (insurance_invoice ?? bill)?.created_at,
    }),
    ...(query['include_payment'] === 'true' && { payments }),
    ...(query['include_review'] === 'true' && { review: reviewOf(call, one) }),
  };
}

export const creditUsed = (call: Call, customer_id: number) =>
  sum(
    call.store
      .all(order, { customer_id, credit_order: 1 })
      .filter(({ order_status }) => order_status !== 'CANCELLED')
      .map((one) => amountsOf(one, call).due_amount),
  );

/** A rule about the order that the request names. Whatever it adds belongs to the order's garage. */
export const ofOrder =
  (rule: (call: Call, one: Order) => unknown, id: (call: Call) => string | number | undefined = ({ params }) => params['id']): Rule =>
  (call) => {
    const one = find(call, order, id(call));
    return rule({ ...call, garage_ids: [one.garage_id!] }, one);
  };
const inQuery = ({ query }: Call) => query['order_id'];

const bySequence = (call: Call) => search(subStatus)(call).sort((a, b) => (a.sequence_number ?? 0) - (b.sequence_number ?? 0));
function mergedActions(call: Call) {
  const { type_dto = [] } = read({ type_dto: listOf(record(texts('type type_id'))) }, call.body);
  return search(action)(call).filter((entry) => type_dto.some(({ type, type_id }) => type === entry.type && type_id === entry.type_id));
}
const actionView = ({ created_at, ...entry }: RecordOf<typeof action>) => ({ ...entry, date: created_at });

export const orders = (): Requests => ({
  'POST oms/order/order': createOrder,
  'PUT oms/order/:id': ofOrder(saveOrder),
  'PUT oms/order/:id/progress': ofOrder(markDone),
  'PUT oms/order/:id/part_approval': only(['PARTS_APPROVAL'], ofOrder(approveParts)),
  'PUT oms/order/sub_status': ofOrder((call, one) => void change(call, order, one, { order_sub_status: call.query['status'] }), inQuery),
  'PUT oms/order/:id/tags': ofOrder((call, one) => orderView(change(call, order, one, { tag_ids: idList(call.body) }), call)),
  'POST oms/order/:id/gate_pass': ofOrder(giveGatePass),
  'GET oms/order/:id/gate_pass': ofOrder((_call, { gate_pass_link }) => ({ gate_pass_link })),
  'GET oms/order/:id/technician_copy': ofOrder(printTechnicianCopy),

  'GET oms/order/search/v3': page('orders', sortedOrders, orderView),
  'GET oms/order/summary': page('content', sortedOrders, orderView),
  'GET oms/order/search': list(sortedOrders, orderView),
  'GET oms/order/search/history': page('orders', byNumber, orderView),
  'GET oms/order/search/group': acrossGroup(page('orders', ordersOfGroup, orderView)),
  'GET oms/order/delay': page('orders', late, orderView),
  'GET oms/order/count': countByStatus,
  'GET oms/order/due/v2': totalDue,
  'GET oms/order/data': ofOrder((call, one) => orderView(one, call), inQuery),
  'GET oms/order_history/:id': ofOrder(({ store }, { order_id }) => store.all(orderStep, { order_id }).reverse()),
  'GET oms/object/order/history': ofOrder(
    ({ store }, { order_id }) => store.all(orderDocument, { order_id }).map(({ link, created_at: date }) => ({ link, date })),
    ({ query }) => query['orderId'],
  ),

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
  ...orderReturns(),

  'POST activity/user_activity/GLOBAL': creates(action, actionView),
  'GET activity/user_activity/GLOBAL': list(search(action, { type: among('type'), type_id: among('type_id') }), actionView),
  'POST activity/user_activity/list': list(mergedActions, actionView),
});
