import { find, type Call } from '../engine/call';
import { Refusal } from '../engine/errors';
import { anything, ignored, defineRecord, number, numbers, text, texts, times, type RecordOf } from '../engine/records';
import { insurerDetails } from '../reference-data';

export const UserCar = defineRecord(
  'vehicle',
  'user_car_id',
  {
    ...texts('reg_number display_name vin_number engine_number engine_capacity vehicle_color insurance_company'),
    ...texts('insurance_number rc_images insurance_images'),
    ...numbers('maker_id model_id number_of_cylinder manufacture_year odometer insurance_company_id'),
    ...times('purchase_date insurance_expiry_date'),
    policy_type: anything,
    car_policy_details_for_insurance: anything,
    ...insurerDetails,
  },
  { user_id: number },
  ['reg_number'],
);
export type UserCar = RecordOf<typeof UserCar>;

/** Refuses new records for the previous owner of a vehicle. A page that was opened before the sale still sends that owner. */
export function checkOwner(call: Call, vehicle_id: number, customer_id?: number): void {
  const { user_id } = find(call, UserCar, vehicle_id);
  if (user_id && user_id !== customer_id) throw new Refusal('This vehicle has a new owner. Please check the customer.');
}

export const Brand = defineRecord('make', 'brand_id', { brand_name: text, vehicle_type: text });
export type Brand = RecordOf<typeof Brand>;

export const Model = defineRecord(
  'model',
  'model_id',
  { ...texts('model_name fuel_type vehicle_type'), ...numbers('vehicle_class_id'), ...ignored('enable_flag') },
  { brand_id: number },
  ['model_name'],
);
export type Model = RecordOf<typeof Model>;
