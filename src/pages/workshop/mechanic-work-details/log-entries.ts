import type { ActivityLog, ActivityLogRequest } from '#backend/technicians';
import type { WorkChoice } from '../work-choice';

/** The members that all log entries of a technician have. */
export interface Entry {
  garage_id: number;
  user_id: number;
  user_name?: string;
  note: string;
  /** The garage's local time. */
  now: string;
}
type Job = Exclude<WorkChoice, { selectedType: 'PART' }>;

function workOf(job: Job): Pick<ActivityLogRequest, 'type' | 'order_id' | 'item_id' | 'log_type'> {
  if (job.selectedType === 'GENERAL') return { type: 'GENERAL' };
  const { order_id } = job.order;
  return job.selectedType === 'SERVICE'
    ? { type: 'SERVICE', order_id, item_id: job.service.service_id }
    : { type: 'ORDER', order_id, item_id: null, log_type: job.orderType };
}

const startedWork = (job: Job, { now, ...worker }: Entry): ActivityLogRequest => ({
  ...worker,
  ...workOf(job),
  is_active: true,
  log_out: false,
  start_time: now,
  end_time: null,
});

export const clockIn = (job: Job, entry: Entry): ActivityLogRequest => ({
  ...startedWork(job, entry),
  hours: job.selectedType === 'SERVICE' ? job.service.allocated_hours : undefined,
});

/** `is_completed` refers to the work that ends. */
export const switchTo = (job: Job, is_completed: boolean, entry: Entry): ActivityLogRequest => ({
  ...startedWork(job, entry),
  is_completed,
});

export function clockOut(running: ActivityLog, is_completed: boolean, { note, now }: Entry): Omit<ActivityLogRequest, 'type'> {
  const { garage_id, user_id, user_name } = running;
  return { garage_id, user_id, user_name, note: note || running.note, is_active: false, log_out: true, is_completed, end_time: now };
}

/** `quantity` is the total quantity that was used on the order. */
export function usedPart(
  { order, part }: Extract<WorkChoice, { selectedType: 'PART' }>,
  quantity: number,
  { now, ...worker }: Entry,
): ActivityLogRequest {
  const item = { type: 'PART', order_id: order.order_id, item_id: part.part_id, quantity } as const;
  const shownPart = { shown_quantity: part.quantity, shown_done: !!part.done, shown_place: order.part_assignment_dtos?.indexOf(part) };
  return { ...worker, ...item, ...shownPart, is_active: false, is_completed: true, start_time: now, end_time: now };
}
