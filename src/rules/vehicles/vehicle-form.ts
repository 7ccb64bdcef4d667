/*
 * Converts a stored vehicle to a form, applies the user's choices to it, and reduces the edited
 * form to the members that need to be sent. The form made from the stored vehicle is also the
 * baseline for finding changes. The functions don't modify the form they get: a choice returns a
 * new one, or the same object if the make stays the same. Members that belong together, such as
 * make and model or the insurer's details, are replaced and sent as a group.
 */
import { changedContent } from '#core/typed/changed-members';
import { toLocalTimeInStandardFormat } from '#core/words/dates';
import type { InsuranceCompany } from '#backend/customers';
import type { CreateVehicleRequest, UserCar, VehicleBrand, VehicleModel } from '#backend/vehicles';

/** The form of a vehicle, which is also the request. Dates are in the garage's time zone. */
export type VehicleForm = CreateVehicleRequest;

/**
 * Both texts default to empty, so the form can be opened with a known plate, a known VIN or
 * neither.
 */
export const newVehicle = (reg_number = '', vin_number = ''): VehicleForm => ({ reg_number, vin_number, manufacture_year: null });

/**
 * The date members are shifted from UTC to `zone`, so they must be converted back with the same
 * zone before they are sent. For example, 21:00 on 4 March becomes 5 March in Asia/Riyadh.
 */
export function vehicleForm(stored: UserCar, zone: string | undefined): VehicleForm {
  // Members are copied by name, so others of the record, such as `user_car_id` and `user_id`,
  // don't get into the form. A new form field has to be added here too, or it would appear empty
  // for stored vehicles.
  return {
    reg_number: stored.reg_number,
    vin_number: stored.vin_number,
    maker_id: stored.maker_id,
    model_id: stored.model_id,
    display_name: stored.display_name,
    engine_number: stored.engine_number,
    number_of_cylinder: stored.number_of_cylinder,
    engine_capacity: stored.engine_capacity,
    vehicle_color: stored.vehicle_color,
    purchase_date: toLocalTimeInStandardFormat(stored.purchase_date, zone),
    manufacture_year: stored.manufacture_year,
    odometer: stored.odometer,
    rc_images: stored.rc_images,
    insurance_company_id: stored.insurance_company_id,
    insurance_company: stored.insurance_company,
    insurance_company_address: stored.insurance_company_address,
    insurance_company_gstin: stored.insurance_company_gstin,
    insurance_company_group_gst_number: stored.insurance_company_group_gst_number,
    insurance_company_street: stored.insurance_company_street,
    insurance_company_additional_street: stored.insurance_company_additional_street,
    insurance_company_building_number: stored.insurance_company_building_number,
    insurance_company_additional_number: stored.insurance_company_additional_number,
    insurance_company_neighbourhood: stored.insurance_company_neighbourhood,
    insurance_company_city: stored.insurance_company_city,
    insurance_company_state: stored.insurance_company_state,
    insurance_company_pincode: stored.insurance_company_pincode,
    insurance_company_country_code: stored.insurance_company_country_code,
    insurance_number: stored.insurance_number,
    insurance_expiry_date: toLocalTimeInStandardFormat(stored.insurance_expiry_date, zone),
    insurance_images: stored.insurance_images,
    policy_type: stored.policy_type,
    car_policy_details_for_insurance: stored.car_policy_details_for_insurance,
  };
}

/**
 * Sent together if the model changes. The insurer's members need no such list, as they share a
 * prefix that the policy's number and expiry date don't have.
 */
const MODEL = ['maker_id', 'model_id', 'display_name'];

/**
 * The changed members. If the model or the insurer has changed, all members that belong to it are included, such as the make or the
 * insurer's address.
 */
export function formChanges(form: VehicleForm, stored: VehicleForm): Partial<VehicleForm> {
  // Empty values count as equal here, but a cleared member is included with its empty value. So
  // `model_id` is found below even if a new make has set it to null.
  const changes = changedContent(form, stored);
  // If the model changes from 21 to 22 within make 2, `maker_id` 2 is included although it is the
  // same. A change of the insurer's city alone includes nothing else, because only a new insurer
  // id brings in the group.
  const belongs = ([name]: [string, unknown]) =>
    ('model_id' in changes && MODEL.includes(name)) || ('insurance_company_id' in changes && name.startsWith('insurance_company'));
  // The group's unchanged members come from the form, and the changed ones are laid over them.
  return { ...Object.fromEntries(Object.entries(form).filter(belongs)), ...changes };
}

/** Changes the make. This removes the model, unless the make is the same. */
export const withBrand = (form: VehicleForm, { brand_id }: VehicleBrand): VehicleForm =>
  brand_id === form.maker_id ? form : { ...form, maker_id: brand_id, model_id: null, display_name: null };

/**
 * The make is taken from the model, so the two can't contradict each other, whatever make the form
 * had before.
 */
export const withModel = (form: VehicleForm, { brand_id, model_id, display_name }: VehicleModel): VehicleForm => ({
  ...form,
  maker_id: brand_id,
  model_id,
  display_name,
});

/** Copies the insurer's details to the vehicle. An address that was typed before an insurer was chosen stays if the insurer has none. */
export function withInsurer(form: VehicleForm, insurer: InsuranceCompany): VehicleForm {
  // Once an insurer is set, the address and tax number in the form may be that insurer's, so they
  // must not be passed on to the next one.
  const typed = form.insurance_company_id ? undefined : form;
  // Apart from the address and tax number, members that the insurer lacks become undefined instead
  // of keeping the old value; otherwise the city of the previous insurer would remain. The
  // policy's own members, such as its number and expiry date, stay as they are.
  return {
    ...form,
    insurance_company_id: insurer.id,
    insurance_company: insurer.insurance_company_name,
    insurance_company_address: insurer.insurance_company_address || typed?.insurance_company_address,
    insurance_company_gstin: insurer.insurance_company_gstin || typed?.insurance_company_gstin,
    insurance_company_group_gst_number: insurer.insurance_company_group_gst_number,
    insurance_company_street: insurer.insurance_company_street,
    insurance_company_additional_street: insurer.insurance_company_additional_street,
    insurance_company_building_number: insurer.insurance_company_building_number,
    insurance_company_additional_number: insurer.insurance_company_additional_number,
    insurance_company_neighbourhood: insurer.insurance_company_neighbourhood,
    insurance_company_city: insurer.insurance_company_city,
    insurance_company_state: insurer.insurance_company_state,
    insurance_company_pincode: insurer.insurance_company_pincode,
    insurance_company_country_code: insurer.insurance_company_country_code,
  };
}
