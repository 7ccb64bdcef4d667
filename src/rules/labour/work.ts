import type { GarageUser } from '#core/session/records';
import { conflicting } from '#core/typed/conflicts';
import { mergedChoice } from '#core/typed/joined-choice';
import type { AssignmentRequest, TechnicianAssignment } from '#backend/technicians';
import type { ItemType, WorkStatus } from '#backend/words';

/** What is planned for a line. */
export interface WorkPlan {
  /** Null while nobody ever was; an empty list once everybody was taken off it. */
  assigned_to?: number[] | null;
  /** Also as typed. */
  hours?: number | string;
  comment?: string;
}
/** What somebody changed on a line and didn't save yet. */
export interface WorkEdit extends WorkPlan {
  /** What stood there when it was changed: if something else is stored by now, that is somebody else's. */
  before?: WorkPlan;
  /** What may be stored of it, since no answer came. */
  sent?: WorkPlan;
}
/** By the line's `key`. */
export type WorkEdits = Record<string, WorkEdit>;

/** A service or part of an order, as work for somebody. */
export interface WorkLine extends WorkPlan {
  key: string;
  item_type: ItemType;
  item_id: number;
  name: string;
  assigned_to: number[] | null;
  /** Without what was changed here. */
  stored: WorkPlan;
  updated_at?: string;
  status?: WorkStatus;
  done?: boolean;
  isEdited: boolean;
}

const keyOf = (item_type: ItemType, item_id: number) => `${item_type} ${item_id}`;

/** The line as it is stored, with what was changed here. Whom somebody else has added or taken off since, stays or is gone here, too. */
const lineOf = (line: Omit<WorkLine, 'key' | 'stored' | 'isEdited'>, edits: WorkEdits): WorkLine => {
  const { item_type, item_id, assigned_to, hours, comment } = line;
  const key = keyOf(item_type, item_id);
  const { before, sent, ...typed } = edits[key] ?? {};
  const team =
    typed.assigned_to && mergedChoice(typed.assigned_to, assigned_to ?? [], before?.assigned_to ?? [], sent?.assigned_to ?? undefined);
  return { ...line, ...typed, assigned_to: team ?? assigned_to, key, stored: { assigned_to, hours, comment }, isEdited: key in edits };
};

export const serviceLines = ({ service_assignment_dtos = [] }: TechnicianAssignment, edits: WorkEdits = {}) =>
  service_assignment_dtos.map(({ service_id, service_name, assigned_to, hours, comment, status, done, updated_at }) =>
    lineOf({ item_type: 'SERVICE', item_id: service_id, name: service_name, assigned_to, hours, comment, status, done, updated_at }, edits),
  );
export const partLines = ({ part_assignment_dtos = [] }: TechnicianAssignment, edits: WorkEdits = {}) =>
  part_assignment_dtos.map(({ part_id, part_name, assigned_to, comment, status, done, updated_at }) =>
    lineOf({ item_type: 'PART', item_id: part_id, name: part_name, assigned_to, comment, status, done, updated_at }, edits),
  );
/** Each service and part once, even if it has two lines: technicians, hours and notes belong to the item. */
const allLines = (order: TechnicianAssignment, edits?: WorkEdits) => [
  ...new Map([...serviceLines(order, edits), ...partLines(order, edits)].map((line) => [line.key, line])).values(),
];

/** What was changed, with one change more and what that takes the place of. */
export function withChange(edits: WorkEdits, { key, stored }: WorkLine, change: WorkPlan): WorkEdits {
  const previous = edits[key];
  const names = Object.keys(change) as (keyof WorkPlan)[];
  // technicians are chosen anew among all who are shown, also those whom somebody else has added since
  const replaced = names.filter((name) => name === 'assigned_to' || previous?.[name] === undefined).map((name) => [name, stored[name]]);
  return { ...edits, [key]: { ...previous, ...change, before: { ...previous?.before, ...(Object.fromEntries(replaced) as WorkPlan) } } };
}

/** What somebody else has stored of a line where something else was typed here. */
export interface Overtaken extends Pick<WorkLine, 'key' | 'name'> {
  theirs: WorkPlan;
}
export const overtaken = (order: TechnicianAssignment, edits: WorkEdits): Overtaken[] =>
  allLines(order).flatMap(({ key, name, stored }) => {
    const { before, sent, ...typed } = edits[key] ?? {};
    const names = (['hours', 'comment'] as const).filter((item) => typed[item] !== undefined);
    const theirs = conflicting<WorkPlan>(Object.fromEntries(names.map((item) => [item, before?.[item]])), stored, typed, sent);
    return Object.keys(theirs).length ? { key, name, theirs } : [];
  });

/** What was changed, once it is said whose hours and notes stay. */
export function settled(edits: WorkEdits, conflicts: readonly Overtaken[], keepsMine: boolean): WorkEdits {
  const entries = conflicts.map(({ key, theirs }) => {
    const edit = edits[key];
    return [key, { ...edit, ...(!keepsMine && theirs), before: { ...edit?.before, ...theirs } }];
  });
  return { ...edits, ...(Object.fromEntries(entries) as WorkEdits) };
}

/** What was changed, once it was sent and no answer came. */
export const unanswered = (edits: WorkEdits): WorkEdits =>
  Object.fromEntries(Object.entries(edits).map(([key, { sent: _sent, before, ...typed }]) => [key, { ...typed, before, sent: typed }]));

/** The backend takes hours and a note only for a line that somebody was assigned to. */
export const lacksTechnician = ({ isEdited, assigned_to }: WorkLine) => isEdited && !assigned_to;

/** What is to be stored of an order, and the changes that can't be yet. */
export function assignmentRequest(
  garage_id: number,
  order: TechnicianAssignment,
  edits: WorkEdits,
): { request: AssignmentRequest; left: WorkEdits } {
  const lines = allLines(order, edits);
  const order_servicing_detail_request = lines.flatMap(({ item_id, item_type, assigned_to, hours, comment, updated_at }) => {
    const forService = item_type === 'SERVICE' && { hours: hours === '' ? null : hours === undefined ? undefined : Number(hours) };
    return assigned_to ? { note: '' as const, item_id, user_ids: assigned_to, item_type, ...forService, comment, updated_at } : [];
  });
  const left = Object.fromEntries(lines.filter(lacksTechnician).map(({ key }) => [key, edits[key]!]));
  return { request: { order_id: order.order_id, garage_id, order_servicing_detail_request }, left };
}

/** What is left of the changes once those of a moment ago are stored: somebody may have typed on meanwhile. */
export const stillUnsaved = (edits: WorkEdits, stored: WorkEdits): WorkEdits =>
  Object.fromEntries(Object.entries(edits).filter(([key, edit]) => edit !== stored[key]));

export type AssignmentState = 'unassigned' | 'partiallyAssigned' | 'assigned';
/** Whether somebody has each line. An order without any waits for nobody. */
export function assignmentState(order: TechnicianAssignment): AssignmentState {
  const lines = allLines(order);
  const taken = lines.filter(({ assigned_to }) => assigned_to?.length).length;
  if (taken === lines.length) return 'assigned';
  return taken ? 'partiallyAssigned' : 'unassigned';
}

/** Everybody who has a line of the order, each once. */
export const workersOf = (order: TechnicianAssignment) => [...new Set(allLines(order).flatMap(({ assigned_to }) => assigned_to ?? []))];

/** Whoever has any of the technicians' roles: also masters, groups and those for parts. */
export const isTechnician = ({ roles }: GarageUser) => !!roles?.includes('TECHNICIAN');

/** The assigned technicians and the chosen ones, nobody twice. */
export const withTechnicians = (assigned_to: readonly number[] | null, chosen: readonly number[]) => [
  ...new Set([...(assigned_to ?? []), ...chosen]),
];

/** Whether the same people are in both. */
export const isSameTeam = (one: readonly number[] | null, other: readonly number[]) =>
  withTechnicians(one, other).length === other.length && (one ?? []).length === other.length;
