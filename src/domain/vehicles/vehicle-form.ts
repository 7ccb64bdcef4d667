/*
 * Turns a stored vehicle into the form that is edited, tells whether the two differ, and applies
 * the choice of a make, model or insurer. None of these functions alters the form it is given, so
 * callers must take the returned one.
 */
import { toLocalTimeInStandardFormat } from '../../app/core/dates';
import type { InsuranceCompany } from '../../backend/customers';
import type { CreateVehicleRequest, FoundCar, UserCar, VehicleBrand, VehicleModel } from '../../backend/vehicles';

/** A vehicle as people see and type it; its days are those of the garage. */
export type VehicleForm = CreateVehicleRequest;

export const newVehicle = (reg_number = '', vin_number = ''): VehicleForm => ({ reg_number, vin_number });

/**
 * The zone must be the same here and in isVehicleEdited, or an untouched day may look edited.
 */
export function vehicleForm(stored: UserCar, zone: string | undefined): VehicleForm {
  // The ids of vehicle and owner, the customer and the name of the make are taken out here, so
  // they don't get into the form.
  const { user_car_id, user_id, customer, maker_name, ...vehicle }: FoundCar = stored;
  return {
    ...vehicle,
    purchase_date: toLocalTimeInStandardFormat(vehicle.purchase_date, zone),
    insurance_expiry_date: toLocalTimeInStandardFormat(vehicle.insurance_expiry_date, zone),
  };
}

/** Whether an update would change anything. */
export function isVehicleEdited(form: VehicleForm, stored: UserCar, zone: string | undefined): boolean {
  // Empty values are dropped and the entries sorted, so neither a field that went from undefined
  // to '' nor another order of keys counts as an edit. Clearing a filled field does count.
  const filled = (one: VehicleForm) =>
    JSON.stringify(
      Object.entries(one)
        .filter(([, value]) => value)
        .sort(),
    );
  return filled(form) !== filled(vehicleForm(stored, zone));
}

/** Another make takes the model away. */
export const withBrand = (form: VehicleForm, { brand_id }: VehicleBrand): VehicleForm =>
  brand_id === form.maker_id ? form : { ...form, maker_id: brand_id, model_id: null, display_name: null };

/**
 * Sets the make along with the model, so the two agree even if no make was chosen before.
 */
export const withModel = (form: VehicleForm, { brand_id, model_id, display_name }: VehicleModel): VehicleForm => ({
  ...form,
  ...{ maker_id: brand_id, model_id, display_name },
});

/** The vehicle repeats what its insurer's record holds. An address typed before there was an insurer stays when he has none. */
export function withInsurer(form: VehicleForm, insurer: InsuranceCompany): VehicleForm {
  // Undefined once the form has an insurer, so the address and GSTIN of a former insurer don't
  // pass to the next one. The other fields are overwritten in either case, even with nothing.
  const typed = form.insurance_company_id ? undefined : form;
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
