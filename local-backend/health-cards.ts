import { findingText } from '#rules/inspections/checkpoint-options';
import type { Requests } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { anything, ignored, defineRecord, listOf, number, numbers, read, record, text, texts, type RecordOf } from './engine/records';
import { keepDocument } from './files';
import { picturesOf } from './inspection-document';
import { languageOf } from './language';
import { columns, letterhead } from './printed';
import { Checklist } from './records/inspections';
import { ofOrder } from './records/order-view';
import { Order } from './records/orders';

/** A checklist that was filled in for an order: when the vehicle arrives, when it leaves, or about its condition. */
const HealthCard = defineRecord(
  'health card',
  'health_card_id',
  {
    ...numbers('customer_id odometer user_vehicle_id'),
    check_list: anything,
    image_urls: listOf(text),
    // only read when a card is created
    ...ignored('purchase_order_id check_list_type_enum'),
  },
  { order_id: number, ...texts('check_list_type health_card_link') },
);
type HealthCard = RecordOf<typeof HealthCard>;

// clients send the id of the repair order as `purchase_order_id`
const orderIn = ({ body }: Call) => read(numbers('purchase_order_id'), body).purchase_order_id;

function checklistTypeOf(call: Call): string {
  const { check_list_type_enum, check_list = {} } = read({ check_list_type_enum: text, check_list: anything }, call.body);
  const { check_list_id = 0 } = read(numbers('check_list_id'), check_list);
  return check_list_type_enum ?? call.store.get(Checklist, check_list_id)?.check_list_type_enum ?? 'HEALTH_CARD';
}

const checklistMembers = { groups: listOf(record({ group_name: text, tasks: listOf(record(texts('task_desc value remark image_url'))) })) };
function printCard(call: Call, card: HealthCard): HealthCard {
  const { groups = [] } = read(checklistMembers, card.check_list ?? {});
  const { external_order_id, customer_id, user_car_id } = call.store.get(Order, card.order_id ?? 0) ?? {};
  const { t } = languageOf(call);
  const health_card_link = keepDocument(call, `healthcard-${card.health_card_id}`, t('Vehicle check'), [
    letterhead(call, { date: card.created_at, customer_id, user_car_id, odometer_reading: card.odometer, order: external_order_id }),
    ...groups.flatMap(({ group_name = '', tasks = [] }) => [
      {
        name: group_name,
        columns: columns([t('Checkpoint'), t('Finding'), t('Remark')], []),
        rows: tasks.map(({ task_desc, value, remark }) => [task_desc ?? '', findingText(value ?? '', t), remark ?? '']),
      },
      ...picturesOf(tasks),
    ]),
    // pictures of the whole vehicle
    ...picturesOf([{ image_url: card.image_urls?.join() }]),
  ]);
  return change(call, HealthCard, card, { health_card_link });
}

export const healthCards: Requests = {
  'POST oms/healthcard': ofOrder(
    (call, { order_id }) =>
      printCard(call, add(call, HealthCard, { ...HealthCard.read(call.body), order_id, check_list_type: checklistTypeOf(call) })),
    orderIn,
  ),
  'PUT oms/healthcard/:id': (call) => printCard(call, { ...find(call, HealthCard, call.params['id']), ...HealthCard.read(call.body) }),
  'GET oms/healthcard/v2': ofOrder(
    ({ store }, { order_id }) => store.all(HealthCard, { order_id }).reverse(),
    ({ query }) => query['order_id'],
  ),
};
