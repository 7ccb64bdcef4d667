import type { Country } from '#core/session/records';
import type { FieldLabels } from '#core/typed/describe-conflicts';
import { toCapitals, text } from '#core/words/text';
import { validatePlateNoSA } from '#core/words/validation';
import type { GarageProperties, GaragePropertyMember } from '#backend/garage-properties';
import type { VehicleForm } from './vehicle-form';

/** `demand`: the garage setting that makes the field mandatory. `missing`: the message if it is mandatory and empty. */
const field = (label: string, setting: GaragePropertyMember, missing: string) => ({ label, demand: setting, missing });

/** Fields that garages can make mandatory, in the order in which missing ones are reported. */
export const VEHICLE_FIELDS = {
  engine_number: field(text('Engine number'), 'engine_number_required', text('Engine number not entered')),
  vin_number: field(text('VIN (chassis number)'), 'vin_number_required', text('VIN number not entered')),
  number_of_cylinder: field(text('Number of cylinders'), 'number_of_cylinder_required', text('Number of cylinders not entered')),
  engine_capacity: field(text('Engine capacity'), 'engine_capacity_required', text('Engine capacity not entered')),
  vehicle_color: field(text('Vehicle colour'), 'vehicle_color_required', text('Vehicle colour not entered')),
  insurance_company_id: field(text('Insurance provider'), 'insurance_provider_required', text('Insurance provider not entered')),
  insurance_company_gstin: field(text('Insurer tax no.'), 'insurance_gstin_required', text('Insurer tax number not entered')),
  insurance_company_address: field(text('Insurer address'), 'insurance_address_required', text('Insurer address not entered')),
  insurance_number: field(text('Policy number'), 'policy_number_required', text('Policy number not entered')),
  insurance_expiry_date: field(text('Insurance expiry date'), 'insurance_expiry_date_required', text('Insurance expiry date not entered')),
  purchase_date: field(text('Purchase date'), 'purchase_date_required', text('Vehicle purchase date not entered')),
  manufacture_year: field(text('Model year'), 'manufacture_year_require', text('Model manufacturer year not entered')),
} satisfies Partial<Record<keyof VehicleForm, ReturnType<typeof field>>>;
export type VehicleField = keyof typeof VEHICLE_FIELDS;

const names = Object.keys(VEHICLE_FIELDS) as VehicleField[];

/** The labels of conflicting fields, when the user is asked which version to keep. */
export const VEHICLE_NAMES: FieldLabels<VehicleForm> = {
  withValue: {
    ...Object.fromEntries(names.map((name) => [name, VEHICLE_FIELDS[name].label])),
    insurance_company_id: undefined,
    insurance_company: VEHICLE_FIELDS.insurance_company_id.label,
    reg_number: text('Registration number'),
    display_name: text('Model'),
  },
};

export const isMandatory = (name: VehicleField, switches: GarageProperties) => !!switches[VEHICLE_FIELDS[name].demand];

/** The first empty field that is mandatory in this garage. */
export const missingVehicleField = (form: VehicleForm, switches: GarageProperties) =>
  names.find((name) => isMandatory(name, switches) && !String(form[name] || '').trim());

/**
 * Whether forms hide the field until the user taps "More". Only the fields on the first page of the registration papers are always visible.
 */
export const isInCollapsedPart = (name: string) =>
  name !== 'vin_number' && name !== 'purchase_date' && names.some((field) => field === name);
export const needsMore = (switches: GarageProperties) => names.some((name) => isInCollapsedPart(name) && isMandatory(name, switches));

/** Converts a plate to capitals without spaces. */
export const withoutSpaces = (typed: string) => toCapitals(typed).replace(/\s/g, '');

/** The plate in a form that can be compared: "KA-01-AB 1234" becomes "KA01AB1234". */
export const plateKey = (plate: string | null | undefined) => toCapitals(plate ?? '').replace(/[^\p{L}\p{N}]/gu, '');
export const isSamePlate = (plate: string | null | undefined, other: string | null | undefined) => plateKey(plate) === plateKey(other);

type SystemCountry = Pick<Country, 'country_code'>;

/** Plates are only checked in Saudi Arabia, and only if the garage has switched it on. */
export const isPlate = (plate: string, switches: GarageProperties, country: SystemCountry | null) =>
  country?.country_code !== 'SA' || !switches.validate_registration_number || validatePlateNoSA(plate);

export interface FieldError {
  message: string;
  /** The field that the user has to correct. */
  field: string;
}

/** The first error that prevents the vehicle from being saved. The length of the VIN isn't checked. */
export function vehicleError(form: VehicleForm, switches: GarageProperties, country: SystemCountry | null): FieldError | undefined {
  const plate = form.reg_number?.trim();
  if (!plate) return { message: text('Please enter registration number'), field: 'reg_number' };
  if (!isPlate(plate, switches, country))
    return { message: text('Please enter a valid plate number (e.g., AAA1111)'), field: 'reg_number' };
  if (!form.maker_id || !form.model_id) return { message: text('Please select brand and model'), field: form.maker_id ? 'model' : 'brand' };
  const missing = missingVehicleField(form, switches);
  return missing && { message: VEHICLE_FIELDS[missing].missing, field: missing };
}

const VIN_LENGTH = 17;
/** Registration papers print the VIN in groups, so spaces and dashes are removed. */
export const vinOf = (typed: string) => toCapitals(typed).replace(/[\s\p{Pd}]/gu, '');
/** Some labels contain other characters before the VIN. */
export const scannedVin = (code: string) => vinOf(code).slice(-VIN_LENGTH);
export const longestVin = (switches: GarageProperties) => (switches.vin_fixed_length ? 100 : VIN_LENGTH);
export const isVin = (vin: string, switches: GarageProperties) => !!switches.vin_fixed_length || vin.length === VIN_LENGTH;

const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => from + index);
export const MODEL_YEARS = numbers(1950, 2030).reverse();
export const CYLINDERS = numbers(2, 20);
