import type * as app from '#backend/appointments';
import { flags, defineRecord, listOf, number, numbers, record, text, texts, times, type RecordOf, type StoresAll } from '../engine/records';

export const Appointment = defineRecord(
  'appointment',
  'appointment_id',
  {
    ...numbers('customer_id vehicle_id time_slot_id assign_to discount_code_id'),
    ...texts('assign_to_name comment discount_code'),
    ...times('scheduled_date'),
    ...flags('pick_up_and_drop_provided'),
    tag_ids: listOf(number),
    package_ids: listOf(number),
    other_service_ids: listOf(number),
    other_parts_json: listOf(record(numbers('id quantity'))),
    images: listOf(text),
  },
  { appointment_status: text, ...times('checked_in_time'), ...numbers('order_id reminder_id'), ...flags('booked_by_customer') },
) satisfies StoresAll<app.AppointmentRequest>;
export type Appointment = RecordOf<typeof Appointment>;
