import { changes, creates, deletes, list, page, unavailable, type Requests } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { among, holds, search } from './engine/filters';
import { kind, listOf, number, read, record, text, type RecordOf } from './engine/records';

// a sheet's name and its kind: the member called "type" elsewhere is the name
export const checklist = kind('checklist', 'checklist_id', { check_list_type_enum: text }, { check_list_type: text });
const section = kind('section', 'id', { group_name: text }, { checklist_id: number });
const checkpoint = kind('checkpoint', 'id', { task_desc: text, data_type: text, options: text, value: text }, { section_id: number });
const rejection = kind('rejection reason', 'rejection_id', { reason: text });

const checklistBody = {
  type: text,
  groups: listOf(record({ group_name: text, tasks: listOf(record({ task_desc: text, data_type: text, options: text, value: text })) })),
};

function checklistView(one: RecordOf<typeof checklist>, { store }: Call) {
  const sections = store.all(section, { checklist_id: one.checklist_id }).reverse();
  const check_list_group_list = sections.map((group) => ({
    ...group,
    check_list_task_list: store.all(checkpoint, { section_id: group.id }).reverse(),
  }));
  return { ...one, check_list_group_list };
}

export function createChecklist(call: Call, body: unknown) {
  const { type, groups = [] } = read(checklistBody, body);
  const created = add(call, checklist, { ...checklist.read(body), check_list_type: type });
  for (const { group_name, tasks = [] } of groups) {
    const { id } = add(call, section, { group_name, checklist_id: created.checklist_id });
    for (const task of tasks) add(call, checkpoint, { ...task, section_id: id });
  }
  return checklistView(created, call);
}

const parent = (call: Call) => find(call, checklist, call.params['checklist_id']);
const whole = (call: Call) => checklistView(parent(call), call);

function oneChecklist(call: Call) {
  const found = search(checklist, { type: among('check_list_type') })(call)[0];
  if (!found) return {};
  const { check_list_group_list, ...rest } = checklistView(found, call);
  const { group_name } = call.query;
  return { ...rest, check_list_group_list: check_list_group_list.filter((group) => !group_name || group.group_name === group_name) };
}

export const inspections = (): Requests => ({
  'GET oms/checklist/all': list(search(checklist), (one, call) => (call.query['include_details'] ? checklistView(one, call) : one)),
  'GET oms/checklist/v2': list(search(checklist, { checklist_type: among('check_list_type_enum') }), checklistView),
  'GET oms/checklist': oneChecklist,
  'POST oms/checklist': (call) => createChecklist(call, call.body),
  'PUT oms/checklist/:id': (call) =>
    checklistView(change(call, checklist, find(call, checklist, call.params['id']), { check_list_type: call.query['type'] }), call),
  'DELETE oms/checklist/:id': deletes(checklist),
  'POST oms/checklist/:checklist_id/group': (call) => {
    add(call, section, { ...section.read(call.body), checklist_id: parent(call).checklist_id });
    return whole(call);
  },
  'PUT oms/checklist/:checklist_id/group/:id': changes(section),
  'DELETE oms/checklist/:checklist_id/group/:id': deletes(section),
  'POST oms/checklist/:checklist_id/group/:section_id/task': (call) => {
    add(call, checkpoint, { ...checkpoint.read(call.body), section_id: find(call, section, call.params['section_id']).id });
    return whole(call);
  },
  'PUT oms/checklist/:checklist_id/group/:section_id/task/:id': (call) => {
    changes(checkpoint)(call);
    return whole(call);
  },
  'DELETE oms/checklist/:checklist_id/task/:id': deletes(checkpoint),

  'POST oms/healthcard': unavailable,
  'PUT oms/healthcard/:id': unavailable,
  'GET oms/healthcard/v2': list(),
  'POST oms/inspection': unavailable,
  'PUT oms/inspection/:id': unavailable,
  'GET oms/inspection': page('inspection_list'),
  'PUT oms/inspection/cancel/:id': unavailable,
  'GET oms/inspection/count': () => ({ count: 0 }),
  'POST oms/inspection/notify/:id': unavailable,
  'PUT oms/inspection/task/:id': unavailable,
  'GET oms/inspection/note': list(),
  'GET oms/rejection': list(search(rejection, { search_string: holds('reason') })),
  'POST oms/rejection': creates(rejection),
  'POST oms/rejection/map/v1': unavailable,
  'POST analytics/reports/inspection': unavailable,
});
