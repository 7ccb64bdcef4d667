import type * as app from '#backend/orders';
import { OrderDocument, printTechnicianCopy } from './documents';
import { Garage } from './engine/accounts';
import { acrossGroup, changes, creates, list, page, type Requests } from './engine/answers';
import { change, find, idList, type Call } from './engine/call';
import { among } from './engine/filters';
import { search } from './engine/search';
import { flags, ignored, defineRecord, listOf, numbers, read, record, text, texts, type RecordOf, type StoresAll } from './engine/records';
import { createOrder, giveGatePass, markDone, saveOrder } from './order-life';
import { ordersByNumber, countByStatus, lateOrders, ordersOfGroup, sortedOrders, totalDue } from './order-lists';
import { orderReturns } from './order-returns';
import { approveParts } from './part-issue';
import { ofOrder, orderView } from './records/order-view';
import { Order, OrderStep } from './records/orders';

export const CancelReason = defineRecord('cancellation reason', 'id', { reason: text }, {}, [
  'reason',
]) satisfies StoresAll<app.CancelReason>;
export const SubStatus = defineRecord(
  'order sub-status',
  'order_sub_status_id',
  {
    ...texts('name color'),
    ...numbers('sequence_number'),
    ...flags('status'),
  },
  {},
  ['name'],
) satisfies StoresAll<app.OrderSubStatus>;
const InternalNote = defineRecord('note', 'order_note_id', { ...texts('order_note'), ...numbers('order_id user_id service_id') }, {}, [
  'order_note',
  'order_id',
]);
const Action = defineRecord('activity entry', 'id', { ...texts('note type type_id domain action'), ...ignored('user_id user_name') });

const orderIdInQuery = ({ query }: Call) => query['order_id'];

const bySequence = (call: Call) => search(SubStatus)(call).sort((a, b) => (a.sequence_number ?? 0) - (b.sequence_number ?? 0));
function mergedActions(call: Call) {
  const { type_dto = [] } = read({ type_dto: listOf(record(texts('type type_id'))) }, call.body);
  return search(Action)(call).filter((entry) => type_dto.some(({ type, type_id }) => type === entry.type && type_id === entry.type_id));
}
/** Includes the invoices, which this list shows but doesn't request, and the name of the garage if it is another branch. */
const withBranch = (order: Order, call: Call) => ({
  ...orderView(order, { ...call, query: { ...call.query, include_invoice: 'true' } }),
  garage_name: order.garage_id === call.garage_ids[0] ? undefined : call.store.get(Garage, order.garage_id!)?.garage_name,
});
const actionView = ({ created_at, ...entry }: RecordOf<typeof Action>) => ({
  ...entry,
  user_id: entry.created_by,
  user_name: entry.created_by_name,
  date: created_at,
});

export const orders: Requests = {
  'POST oms/order/order': createOrder,
  'PUT oms/order/:id': ofOrder(saveOrder),
  'PUT oms/order/:id/progress': ofOrder(markDone),
  'PUT oms/order/:id/part_approval': ofOrder(approveParts),
  'PUT oms/order/sub_status': ofOrder(
    (call, order) => void change(call, Order, order, { order_sub_status: call.query['status'] }),
    orderIdInQuery,
  ),
  'PUT oms/order/:id/tags': ofOrder((call, order) => orderView(change(call, Order, order, { tag_ids: idList(call.body) }), call)),
  'POST oms/order/:id/gate_pass': ofOrder(giveGatePass),
  'GET oms/order/:id/gate_pass': ofOrder((_call, { gate_pass_link }) => ({ gate_pass_link })),
  'GET oms/order/:id/technician_copy': ofOrder(printTechnicianCopy),

  'GET oms/order/search/v3': page('orders', sortedOrders, orderView),
  'GET oms/order/summary': page('content', sortedOrders, orderView),
  'GET oms/order/search': list(sortedOrders, orderView),
  'GET oms/order/search/history': page('orders', ordersByNumber, orderView),
  'GET oms/order/search/group': acrossGroup(page('orders', ordersOfGroup, withBranch)),
  'GET oms/order/delay': page('orders', lateOrders, orderView),
  'GET oms/order/count': countByStatus,
  'GET oms/order/due/v2': totalDue,
  'GET oms/order/data': ofOrder((call, order) => orderView(order, call), orderIdInQuery),
  'GET oms/order_history/:id': ofOrder(({ store }, { order_id }) => store.all(OrderStep, { order_id }).reverse()),
  'GET oms/object/order/history': ofOrder(
    ({ store }, { order_id }) => store.all(OrderDocument, { order_id }).map(({ link, created_at: date }) => ({ link, date })),
    ({ query }) => query['orderId'],
  ),

  'GET oms/order_internal_notes': list((call) => {
    const { order_id } = find(call, Order, call.query['order_id']);
    const service_id = Number(call.query['service_id']);
    return call.store.all(InternalNote, { order_id, ...(service_id && { service_id }) });
  }),
  'POST oms/order_internal_notes': creates(InternalNote),
  'PUT oms/order_internal_notes/:id': changes(InternalNote),
  'GET oms/order_sub_status/all': list(bySequence),
  'GET oms/order_sub_status/active': list((call) => bySequence(call).filter(({ status }) => status)),
  'POST oms/order_sub_status': creates(SubStatus),
  'PUT oms/order_sub_status/:id': changes(SubStatus),
  'GET oms/cancel_reason': list(search(CancelReason)),
  'POST oms/cancel_reason': creates(CancelReason),
  'PUT oms/cancel_reason/:id': changes(CancelReason),
  ...orderReturns,

  'POST activity/user_activity/GLOBAL': creates(Action, actionView),
  'GET activity/user_activity/GLOBAL': list(search(Action, { type: among('type'), type_id: among('type_id') }), actionView),
  'POST activity/user_activity/list': list(mergedActions, actionView),
};
