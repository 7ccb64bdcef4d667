import type { GarageUser } from '#core/session/records';
import type { AssignmentRequest, TechnicianAssignment } from '#backend/technicians';
import type { ItemType, WorkStatus } from '#backend/words';

/** What somebody changed on a line and didn't save yet. */
export interface WorkEdit {
  assigned_to?: number[];
  /** As typed. */
  hours?: string;
  comment?: string;
}
/** By the line's `key`. */
export type WorkEdits = Record<string, WorkEdit>;

/** A service or part of an order, as work for somebody. */
export interface WorkLine {
  key: string;
  item_type: ItemType;
  item_id: number;
  name: string;
  /** Null while nobody ever was; an empty list once everybody was taken off it. */
  assigned_to: number[] | null;
  hours?: number | string;
  comment?: string;
  status?: WorkStatus;
  done?: boolean;
  isEdited: boolean;
}

const keyOf = (item_type: ItemType, item_id: number) => `${item_type} ${item_id}`;

const lineOf = (line: Omit<WorkLine, 'key' | 'isEdited'>, edits: WorkEdits): WorkLine => {
  const key = keyOf(line.item_type, line.item_id);
  return { ...line, ...edits[key], key, isEdited: key in edits };
};

export const serviceLines = ({ service_assignment_dtos = [] }: TechnicianAssignment, edits: WorkEdits = {}) =>
  service_assignment_dtos.map(({ service_id, service_name, assigned_to, hours, comment, status, done }) =>
    lineOf({ item_type: 'SERVICE', item_id: service_id, name: service_name, assigned_to, hours, comment, status, done }, edits),
  );
export const partLines = ({ part_assignment_dtos = [] }: TechnicianAssignment, edits: WorkEdits = {}) =>
  part_assignment_dtos.map(({ part_id, part_name, assigned_to, comment, status, done }) =>
    lineOf({ item_type: 'PART', item_id: part_id, name: part_name, assigned_to, comment, status, done }, edits),
  );
const allLines = (order: TechnicianAssignment, edits?: WorkEdits) => [...serviceLines(order, edits), ...partLines(order, edits)];

/** The backend takes hours and a note only for a line that somebody was assigned to. */
export const lacksTechnician = ({ isEdited, assigned_to }: WorkLine) => isEdited && !assigned_to;

/** What is to be stored of an order, and the changes that can't be yet. */
export function assignmentRequest(
  garage_id: number,
  order: TechnicianAssignment,
  edits: WorkEdits,
): { request: AssignmentRequest; left: WorkEdits } {
  const lines = allLines(order, edits);
  const order_servicing_detail_request = lines.flatMap(({ item_id, item_type, assigned_to, hours, comment }) => {
    const forService = item_type === 'SERVICE' && { hours: hours === '' ? null : hours === undefined ? undefined : Number(hours) };
    return assigned_to ? { note: '' as const, item_id, user_ids: assigned_to, item_type, ...forService, comment } : [];
  });
  const left = Object.fromEntries(lines.filter(lacksTechnician).map(({ key }) => [key, edits[key]!]));
  return { request: { order_id: order.order_id, garage_id, order_servicing_detail_request }, left };
}

/** What is left of the changes once those of a moment ago are stored: somebody may have typed on meanwhile. */
export const stillUnsaved = (edits: WorkEdits, sent: WorkEdits, left: WorkEdits): WorkEdits =>
  Object.fromEntries(Object.entries(edits).filter(([key, edit]) => key in left || edit !== sent[key]));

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
