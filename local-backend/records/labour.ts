import { defineRecord, listOf, number, numbers, texts, times, type RecordOf } from '../engine/records';

export const SERVICE = 'SERVICE';
export const PART = 'PART';

/** The technicians who work on a line of an order, and the status of their work. */
export const Assignment = defineRecord(
  'assignment',
  'id',
  {},
  { ...numbers('order_id item_id hours'), ...texts('item_type comment status'), user_ids: listOf(number) },
);
export type Assignment = RecordOf<typeof Assignment>;

/** A technician's time at work. Without an `end_time`, the technician is still working. */
export const WorkLog = defineRecord(
  'activity log',
  'id',
  { ...numbers('user_id order_id item_id hours quantity'), ...texts('user_name type log_type note'), ...times('start_time') },
  { ...times('end_time') },
);
export type WorkLog = RecordOf<typeof WorkLog>;
