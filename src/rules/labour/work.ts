import type { GarageUser } from '#core/session/records';
import { conflicting } from '#core/typed/conflicts';
import { mergeChoices } from '#core/typed/merge-choices';
import type { AssignmentRequest, TechnicianAssignment } from '#backend/technicians';
import type { ItemType, WorkStatus } from '#backend/value-types';

/** What is planned for an order line: technicians, hours and a note. */
export interface WorkPlan {
  /** Null if nobody was ever assigned. An empty list if all technicians were removed. */
  assigned_to?: number[] | null;
  /** A text if the user has typed it. */
  hours?: number | string;
  comment?: string;
}
/** The user's unsaved changes of a line. */
export interface WorkEdit extends WorkPlan {
  /** The previous values of the changed members. If the stored values differ from them, a colleague has changed the line. */
  before?: WorkPlan;
  /** The values of an earlier request without a response, which may be stored. */
  sent?: WorkPlan;
}
/** By the `key` of the line. */
export type WorkEdits = Record<string, WorkEdit>;

/** A service or part of an order, with the work planned for it. */
export interface WorkLine extends WorkPlan {
  key: string;
  item_type: ItemType;
  item_id: number;
  name: string;
  assigned_to: number[] | null;
  /** The stored values, without the user's changes. */
  stored: WorkPlan;
  updated_at?: string;
  status?: WorkStatus;
  done?: boolean;
  isEdited: boolean;
}

const keyOf = (item_type: ItemType, item_id: number) => `${item_type} ${item_id}`;

/** The stored line with the user's changes. Technicians whom a colleague has added or removed meanwhile are also added or removed here. */
const lineOf = (line: Omit<WorkLine, 'key' | 'stored' | 'isEdited'>, edits: WorkEdits): WorkLine => {
  const { item_type, item_id, assigned_to, hours, comment } = line;
  const key = keyOf(item_type, item_id);
  const { before, sent, ...typed } = edits[key] ?? {};
  const team =
    typed.assigned_to && mergeChoices(typed.assigned_to, assigned_to ?? [], before?.assigned_to ?? [], sent?.assigned_to ?? undefined);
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
/** Each service and part once, even if it has two lines, because technicians, hours and notes are stored for the item. */
const allLines = (order: TechnicianAssignment, edits?: WorkEdits) => [
  ...new Map([...serviceLines(order, edits), ...partLines(order, edits)].map((line) => [line.key, line])).values(),
];

/** Adds a change to the user's unsaved changes, and remembers the previous value. */
export function withChange(edits: WorkEdits, { key, stored }: WorkLine, change: WorkPlan): WorkEdits {
  const previous = edits[key];
  const names = Object.keys(change) as (keyof WorkPlan)[];
  // the user chooses from all technicians that are shown, including those whom a colleague has added, so the previous team is always the
  // stored one
  const replaced = names.filter((name) => name === 'assigned_to' || previous?.[name] === undefined).map((name) => [name, stored[name]]);
  return { ...edits, [key]: { ...previous, ...change, before: { ...previous?.before, ...(Object.fromEntries(replaced) as WorkPlan) } } };
}

/** The values that a colleague has stored for a line where the user has typed others. */
export interface WorkConflict extends Pick<WorkLine, 'key' | 'name'> {
  theirs: WorkPlan;
}
export const findConflicts = (order: TechnicianAssignment, edits: WorkEdits): WorkConflict[] =>
  allLines(order).flatMap(({ key, name, stored }) => {
    const { before, sent, ...typed } = edits[key] ?? {};
    const names = (['hours', 'comment'] as const).filter((item) => typed[item] !== undefined);
    const theirs = conflicting<WorkPlan>(Object.fromEntries(names.map((item) => [item, before?.[item]])), stored, typed, sent);
    return Object.keys(theirs).length ? { key, name, theirs } : [];
  });

/** The user's unsaved changes after they have decided whose hours and notes to keep. */
export function resolveConflicts(edits: WorkEdits, conflicts: readonly WorkConflict[], keepsMine: boolean): WorkEdits {
  const entries = conflicts.map(({ key, theirs }) => {
    const edit = edits[key];
    return [key, { ...edit, ...(!keepsMine && theirs), before: { ...edit?.before, ...theirs } }];
  });
  return { ...edits, ...(Object.fromEntries(entries) as WorkEdits) };
}

/** The user's unsaved changes after a request got no response. */
export const withSentEdits = (edits: WorkEdits): WorkEdits =>
  Object.fromEntries(Object.entries(edits).map(([key, { sent: _sent, before, ...typed }]) => [key, { ...typed, before, sent: typed }]));

/** Whether the changes can't be saved yet: the backend only accepts hours and notes for lines with an assigned technician. */
export const lacksTechnician = ({ isEdited, assigned_to }: WorkLine) => isEdited && !assigned_to;

/** The request that saves the planned work of an order, and the changes that can't be saved yet. */
export function assignmentRequest(
  garage_id: number,
  order: TechnicianAssignment,
  edits: WorkEdits,
): { request: AssignmentRequest; unassigned: WorkEdits } {
  const lines = allLines(order, edits);
  const order_servicing_detail_request = lines.flatMap(({ item_id, item_type, assigned_to, hours, comment, updated_at }) => {
    const forService = item_type === 'SERVICE' && { hours: hours === '' ? null : hours === undefined ? undefined : Number(hours) };
    return assigned_to ? { note: '' as const, item_id, user_ids: assigned_to, item_type, ...forService, comment, updated_at } : [];
  });
  const unassigned = Object.fromEntries(lines.filter(lacksTechnician).map(({ key }) => [key, edits[key]!]));
  return { request: { order_id: order.order_id, garage_id, order_servicing_detail_request }, unassigned };
}

/** The changes that remain after others were saved, because the user may have continued typing during the request. */
export const remainingEdits = (edits: WorkEdits, stored: WorkEdits): WorkEdits =>
  Object.fromEntries(Object.entries(edits).filter(([key, edit]) => edit !== stored[key]));

export type AssignmentState = 'unassigned' | 'partiallyAssigned' | 'assigned';
/** Whether all lines have technicians. An order without lines needs none, so it counts as assigned. */
export function assignmentState(order: TechnicianAssignment): AssignmentState {
  const lines = allLines(order);
  const assigned = lines.filter(({ assigned_to }) => assigned_to?.length).length;
  if (assigned === lines.length) return 'assigned';
  return assigned ? 'partiallyAssigned' : 'unassigned';
}

/** All technicians of an order, each once. */
export const workersOf = (order: TechnicianAssignment) => [...new Set(allLines(order).flatMap(({ assigned_to }) => assigned_to ?? []))];

/** Whether the user has any of the roles for technicians, including those for master technicians, groups and parts. */
export const isTechnician = ({ roles }: GarageUser) => !!roles?.includes('TECHNICIAN');

/** The assigned technicians and the chosen ones, without duplicates. */
export const withTechnicians = (assigned_to: readonly number[] | null, chosen: readonly number[]) => [
  ...new Set([...(assigned_to ?? []), ...chosen]),
];

/** Whether both lists contain the same technicians, in any order. */
export const isSameTeam = (team: readonly number[] | null, other: readonly number[]) =>
  withTechnicians(team, other).length === other.length && (team ?? []).length === other.length;
