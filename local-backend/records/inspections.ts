import { ignored, defineRecord, listOf, number, numbers, record, text, texts, time, type RecordOf } from '../engine/records';

// `check_list_type_enum` is the type of a checklist, `check_list_type` is its name
export const Checklist = defineRecord('checklist', 'checklist_id', { check_list_type_enum: text }, { check_list_type: text }, [
  'check_list_type',
]);
export const Inspection = defineRecord(
  'inspection',
  'inspection_id',
  {
    ...numbers('customer_id vehicle_id order_id appointment_id odometer_reading fuel_tank_value'),
    status: text,
    order_properties: listOf(record({ key: text, value: text })),
    ...ignored('checklist_id'),
  },
  { ...texts('inspection_pdf cancel_reason'), approved_on: time, inspection_number: number },
  ['vehicle_id'],
);
export type Inspection = RecordOf<typeof Inspection>;
