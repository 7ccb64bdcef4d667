import type { Country } from '#core/session/records';
import type { FormNames } from '#core/typed/both-changed';
import { capitals, text } from '#core/words/text';
import { validatePlateNoSA } from '#core/words/validation';
import type { GarageProperties, GaragePropertyMember } from '#backend/garage-properties';
import type { VehicleForm } from './vehicle-form';

/** `demand`: the garage's switch that makes it mandatory. `missing`: said when it is, and empty. */
const field = (label: string, demand: GaragePropertyMember, missing: string) => ({ label, demand, missing });

/** What a garage may want to know of every vehicle, in the order in which it is missed. */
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

/** For the question whose change stays. */
export const VEHICLE_NAMES: FormNames<VehicleForm> = {
  written: {
    ...Object.fromEntries(names.map((name) => [name, VEHICLE_FIELDS[name].label])),
    insurance_company_id: undefined,
    insurance_company: VEHICLE_FIELDS.insurance_company_id.label,
    reg_number: text('Registration number'),
    display_name: text('Model'),
  },
};

export const isMandatory = (name: VehicleField, switches: GarageProperties) => !!switches[VEHICLE_FIELDS[name].demand];

/** The first field that the garage wants filled and that is empty. */
export const missingVehicleField = (form: VehicleForm, switches: GarageProperties) =>
  names.find((name) => isMandatory(name, switches) && !String(form[name] || '').trim());

/** Everything but what stands on the first page of the registration papers: forms may keep it behind "MORE". */
export const standsBehindMore = (name: string) =>
  name !== 'vin_number' && name !== 'purchase_date' && names.some((existing) => existing === name);
export const needsMore = (switches: GarageProperties) => names.some((name) => standsBehindMore(name) && isMandatory(name, switches));

/** A plate in capitals, however it was typed or pasted. */
export const withoutBlank = (typed: string) => capitals(typed).replace(/\s/g, '');

/** By which plates are told apart: "KA-01-AB 1234" is KA01AB1234, however each is stored. */
export const plateKey = (plate: string | null | undefined) => capitals(plate ?? '').replace(/[^\p{L}\p{N}]/gu, '');
export const isSamePlate = (one: string | null | undefined, other: string | null | undefined) => plateKey(one) === plateKey(other);

type SystemCountry = Pick<Country, 'country_code'>;

/** Saudi garages may check the plates of their country. */
export const isPlate = (plate: string, switches: GarageProperties, country: SystemCountry | null) =>
  country?.country_code !== 'SA' || !switches.validate_registration_number || validatePlateNoSA(plate);

export interface Error {
  message: string;
  /** The field where the fault is mended. */
  field: string;
}

/** What keeps a vehicle from being stored; the first of it is shown. The length of its VIN doesn't. */
export function vehicleError(form: VehicleForm, switches: GarageProperties, country: SystemCountry | null): Error | undefined {
  const plate = form.reg_number?.trim();
  if (!plate) return { message: text('Please enter registration number'), field: 'reg_number' };
  if (!isPlate(plate, switches, country))
    return { message: text('Please enter a valid plate number (e.g., AAA1111)'), field: 'reg_number' };
  if (!form.maker_id || !form.model_id) return { message: text('Please select brand and model'), field: form.maker_id ? 'model' : 'brand' };
  const missing = missingVehicleField(form, switches);
  return missing && { message: VEHICLE_FIELDS[missing].missing, field: missing };
}

const VIN_LENGTH = 17;
/** Papers print it in groups. */
export const vinOf = (typed: string) => capitals(typed).replace(/[\s\p{Pd}]/gu, '');
/** Some labels carry more than the VIN, in front of it. */
export const scannedVin = (code: string) => vinOf(code).slice(-VIN_LENGTH);
export const longestVin = (switches: GarageProperties) => (switches.vin_fixed_length ? 100 : VIN_LENGTH);
export const isVin = (vin: string, switches: GarageProperties) => !!switches.vin_fixed_length || vin.length === VIN_LENGTH;

const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => from + index);
export const MODEL_YEARS = numbers(1950, 2030).reverse();
export const CYLINDERS = numbers(2, 20);
