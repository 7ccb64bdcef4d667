import { notify, sendNow } from './engagement';
import { changes, creates, deletes, list, open, page, type Requests } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { NamingRefusal, Refusal, UntranslatedRefusal } from './engine/errors';
import { among, contains, type Filters } from './engine/filters';
import { search } from './engine/search';
import { anything, flag, ignored, defineRecord, listOf, number, numbers, read, record, text, texts, type RecordOf } from './engine/records';
import { utcNow } from './engine/times';
import { healthCards } from './health-cards';
import { printInspection } from './inspection-document';
import { composeMessage } from './messages';
import { Customer, customerView } from './records/customers';
import { Checklist, Inspection } from './records/inspections';
import { UserCar } from './records/vehicles';

const Section = defineRecord('section', 'id', { group_name: text }, { checklist_id: number });
const Checkpoint = defineRecord(
  'checkpoint',
  'id',
  { task_desc: text, data_type: text, options: text, value: text },
  { section_id: number },
);
const Rejection = defineRecord('rejection reason', 'rejection_id', { reason: text }, {}, ['reason']);

const checklistBody = {
  type: text,
  groups: listOf(record({ group_name: text, tasks: listOf(record({ task_desc: text, data_type: text, options: text, value: text })) })),
};

export function checklistView(checklist: RecordOf<typeof Checklist>, { store }: Call) {
  const sections = store.all(Section, { checklist_id: checklist.checklist_id }).reverse();
  const check_list_group_list = sections.map((group) => ({
    ...group,
    check_list_task_list: store.all(Checkpoint, { section_id: group.id }).reverse(),
  }));
  return { ...checklist, check_list_group_list };
}

export function createChecklist(call: Call, body: unknown) {
  const { type, groups = [] } = read(checklistBody, body);
  const created = add(call, Checklist, { ...Checklist.read(body), check_list_type: type });
  for (const { group_name, tasks = [] } of groups) {
    const { id } = add(call, Section, { group_name, checklist_id: created.checklist_id });
    for (const task of tasks) add(call, Checkpoint, { ...task, section_id: id });
  }
  return checklistView(created, call);
}

const findChecklist = (call: Call) => find(call, Checklist, call.params['checklist_id']);
const fullChecklist = (call: Call) => checklistView(findChecklist(call), call);

function findChecklistGroups(call: Call) {
  const found = search(Checklist, { type: among('check_list_type') })(call)[0];
  if (!found) return {};
  const { check_list_group_list, ...rest } = checklistView(found, call);
  const { group_name } = call.query;
  return { ...rest, check_list_group_list: check_list_group_list.filter((group) => !group_name || group.group_name === group_name) };
}

const Group = defineRecord('inspection group', 'group_id', { group_name: text }, { inspection_id: number });

// the text of a checkpoint is copied from the checklist and never changes, unlike the results
const wording = texts('task_desc data_type options customer_note');
const proposal = record({
  ...texts('item_type item_name reason'),
  ...numbers('item_id quantity estimated_cost estimated_time rejection_id'),
  is_approved: flag,
});
const Task = defineRecord(
  'inspected checkpoint',
  'task_id',
  { ...texts('value image_url garage_note'), inspection_task_item_map: listOf(proposal) },
  { ...wording, group_id: number },
);

type Task = RecordOf<typeof Task>;

/**
 * Refuses items with a quantity of 0 or less, because they would be missing in the order. Items that are already stored like this are
 * accepted.
 */
function checkQuantities({ inspection_task_item_map: items = [] }: Partial<Task>, stored?: Task): void {
  const isSame = (values: (typeof items)[number]) => (other: typeof values) =>
    values.item_id === other.item_id && values.quantity === other.quantity && !values.is_approved === !other.is_approved;
  const refused = items.find((item) => (item.quantity ?? 1) <= 0 && !stored?.inspection_task_item_map?.some(isSame(item)));
  if (refused) throw new NamingRefusal('The quantity of {{item}} must be greater than 0', { item: refused.item_name ?? '' });
}

function taskView({ inspection_task_item_map = [], ...rest }: Task) {
  const inspection_task_item_maps = inspection_task_item_map.map(({ is_approved, ...item }) => ({ ...item, approved: is_approved }));
  return { ...rest, inspection_task_item_maps };
}

export function inspectionView(inspection: Inspection, call: Call) {
  const { store } = call;
  const owner = inspection.customer_id && store.get(Customer, inspection.customer_id);
  const inspection_groups = store.all(Group, { inspection_id: inspection.inspection_id }).reverse();
  return {
    ...inspection,
    customer: owner ? customerView(owner, call) : undefined,
    user_vehicle: inspection.vehicle_id ? store.get(UserCar, inspection.vehicle_id) : undefined,
    inspection_groups: inspection_groups.map(({ group_id, group_name }) => {
      const inspection_tasks = store.all(Task, { group_id }).reverse().map(taskView);
      return { group_id, group_name, inspection_tasks };
    }),
  };
}

/**
 * Stores the groups and checkpoints of an inspection. A new inspection contains ids of its checklist, for which new groups and checkpoints
 * are created.
 */
function saveSheet(call: Call, { inspection_id, status }: Inspection): void {
  const { inspection_groups = [] } = read({ inspection_groups: listOf(anything) }, call.body);
  for (const input of inspection_groups) {
    const members = { group_name: text, inspection_group_id: number, inspection_task_requests: listOf(anything) };
    const { group_name, inspection_group_id = 0, inspection_task_requests = [] } = read(members, input);
    const existing = call.store.get(Group, inspection_group_id);
    const { group_id } = existing?.inspection_id === inspection_id ? existing : add(call, Group, { group_name, inspection_id });
    for (const taskInput of inspection_task_requests) {
      const copiedTexts = read(wording, taskInput);
      const { task_id = 0 } = read({ task_id: number, ...ignored('group_id inspection_task_item_maps') }, taskInput);
      const existing = call.store.get(Task, task_id);
      const stored = existing?.group_id === group_id ? existing : undefined;
      const results = Task.read(taskInput);
      if (status !== 'DRAFT') checkQuantities(results, stored);
      if (stored) change(call, Task, stored, results);
      else add(call, Task, { ...copiedTexts, ...results, group_id });
    }
  }
}

/** Updates the inspection's document, unless the inspection is a draft. */
function updateDocument(call: Call, inspection: Inspection): Inspection {
  if (inspection.status === 'DRAFT') return inspection;
  const groups = call.store.all(Group, { inspection_id: inspection.inspection_id }).reverse();
  return printInspection(
    call,
    inspection,
    groups.map(({ group_id, group_name }) => ({ group_name, tasks: call.store.all(Task, { group_id }).reverse() })),
  );
}

/** Sends the customer a message about the document, if there is one. */
function tellOwner(call: Call, { customer_id, vehicle_id, inspection_id, inspection_pdf }: Inspection, sendMessage = notify): void {
  if (inspection_pdf)
    sendMessage(call, customer_id, 'INSPECTION', () => composeMessage(call, 'INSPECTION', { customer_id, vehicle_id, inspection_id }));
}

function finishSaving(call: Call, inspection: Inspection) {
  const stored = updateDocument(call, inspection);
  tellOwner(call, stored);
  return inspectionView(stored, call);
}

const inspectionFilters = {
  statuses: among('status'),
  order_id: among('order_id'),
  inspection_id: among('inspection_id'),
} satisfies Filters<Inspection>;

export function createInspection(call: Call) {
  const input = Inspection.read(call.body);
  checkStatus({}, input.status);
  const [latest] = call.store.all(Inspection, { garage_id: call.garage_ids[0] });
  const inspection_number = (latest?.inspection_number ?? 0) + 1;
  const created = add(call, Inspection, { status: 'CREATED', ...input, inspection_number });
  saveSheet(call, created);
  return finishSaving(call, created);
}

/** Refuses to approve an inspection for the customer, or to change the status of one that has become an order. */
function checkStatus({ status }: Partial<Inspection>, input = status): void {
  if (input === 'APPROVED' && status !== input) throw new UntranslatedRefusal('Only the customer can approve an inspection');
  if (status === 'CONVERTED' && input !== status) throw new Refusal('This inspection already has a repair order');
}

function updateInspection(call: Call) {
  const stored = find(call, Inspection, call.params['id']);
  const input = Inspection.read(call.body);
  checkStatus(stored, input.status);
  const changed = change(call, Inspection, stored, input);
  saveSheet(call, changed);
  return finishSaving(call, changed);
}

/** Changes a single checkpoint, for example to add a decision or a note after the inspection is finished. */
function updateCheckpoint(call: Call) {
  const stored = find(call, Task, call.params['id']);
  const input = Task.read(call.body);
  checkQuantities(input, stored);
  const changed = change(call, Task, stored, input);
  const { inspection_id } = find(call, Group, changed.group_id);
  // also sets the inspection's `updated_at`, so that a colleague who saves the whole inspection is told about this change
  updateDocument(call, change(call, Inspection, find(call, Inspection, inspection_id), {}));
  return taskView(changed);
}

function sendLink(call: Call): void {
  const inspection = find(call, Inspection, call.params['id']);
  if (inspection.status === 'DRAFT') throw new Refusal("This inspection isn't finished yet");
  tellOwner(call, inspection.inspection_pdf ? inspection : updateDocument(call, inspection), sendNow);
}

function cancelInspection(call: Call): void {
  const stored = find(call, Inspection, call.params['id']);
  const status = 'CANCELLED';
  checkStatus(stored, status);
  // lists that were loaded before the approval still offer to cancel the inspection
  if (stored.status === 'APPROVED') throw new Refusal('The customer has already approved this inspection');
  change(call, Inspection, stored, { status, cancel_reason: call.query['cancel_reason'] });
}

/** Stores why a proposed item was removed from the order. */
function rejectItem(call: Call): void {
  const members = {
    ...numbers('inspection_id item_id rejection_id'),
    ...texts('item_type reason'),
    ...ignored('inspection_task_id order_id'),
  };
  const { inspection_id, item_id, item_type, ...rejection } = read(members, call.body);
  const isRejectedItem = (item: { item_id?: number; item_type?: string }) => item.item_id === item_id && item.item_type === item_type;
  const inspection = find(call, Inspection, inspection_id);
  for (const { group_id } of call.store.all(Group, { inspection_id: inspection.inspection_id }))
    for (const task of call.store.all(Task, { group_id })) {
      const items = task.inspection_task_item_map ?? [];
      if (!items.some(isRejectedItem)) continue;
      change(call, Task, task, {
        inspection_task_item_map: items.map((item) => (isRejectedItem(item) ? { ...item, ...rejection, is_approved: false } : item)),
      });
    }
  updateDocument(call, inspection);
}

function usedNotes(call: Call) {
  const found = search(Task, { search_string: contains('garage_note') })(call).flatMap(({ garage_note }) => garage_note || []);
  return [...new Set(found)];
}

export const inspections: Requests = {
  'GET oms/checklist/all': list(search(Checklist), (item, call) => (call.query['include_details'] ? checklistView(item, call) : item)),
  'GET oms/checklist/v2': list(search(Checklist, { checklist_type: among('check_list_type_enum') }), checklistView),
  'GET oms/checklist': findChecklistGroups,
  'POST oms/checklist': (call) => createChecklist(call, call.body),
  'PUT oms/checklist/:id': (call) =>
    checklistView(change(call, Checklist, find(call, Checklist, call.params['id']), { check_list_type: call.query['type'] }), call),
  'DELETE oms/checklist/:id': deletes(Checklist),
  'POST oms/checklist/:checklist_id/group': (call) => {
    add(call, Section, { ...Section.read(call.body), checklist_id: findChecklist(call).checklist_id });
    return fullChecklist(call);
  },
  'PUT oms/checklist/:checklist_id/group/:id': changes(Section),
  'DELETE oms/checklist/:checklist_id/group/:id': deletes(Section),
  'POST oms/checklist/:checklist_id/group/:section_id/task': (call) => {
    add(call, Checkpoint, { ...Checkpoint.read(call.body), section_id: find(call, Section, call.params['section_id']).id });
    return fullChecklist(call);
  },
  'PUT oms/checklist/:checklist_id/group/:section_id/task/:id': (call) => {
    changes(Checkpoint)(call);
    return fullChecklist(call);
  },
  'DELETE oms/checklist/:checklist_id/task/:id': deletes(Checkpoint),

  ...healthCards,
  'POST oms/inspection': createInspection,
  'PUT oms/inspection/:id': updateInspection,
  'GET oms/inspection': page('inspection_list', search(Inspection, inspectionFilters), inspectionView),
  'PUT oms/inspection/cancel/:id': cancelInspection,
  'GET oms/inspection/count': (call) => ({ count: search(Inspection)(call).filter(({ status }) => status === 'CREATED').length }),
  'POST oms/inspection/notify/:id': sendLink,
  'PUT oms/inspection/task/:id': updateCheckpoint,
  'GET oms/inspection/note': usedNotes,
  // for tests: approves an inspection as the customer does on the linked page
  'POST _test/inspection/:id/approve': open((call) => {
    const stored = call.store.get(Inspection, Number(call.params['id']));
    if (!stored) throw new UntranslatedRefusal('No such inspection', 404);
    call.store.save(Inspection, { ...stored, status: 'APPROVED', approved_on: utcNow() });
  }),
  'GET oms/rejection': list(search(Rejection, { search_string: contains('reason') })),
  'POST oms/rejection': creates(Rejection),
  'POST oms/rejection/map/v1': rejectItem,
};
