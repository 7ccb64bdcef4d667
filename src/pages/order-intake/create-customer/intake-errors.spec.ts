/*
 * Pins down the order and the conditions in which firstError reports what is wrong with an intake.
 * The helper filled builds a complete form and lays the changes of a row over it, while
 * propertiesWith switches on the garage's checks. One test compares new records with stored ones;
 * the table then goes through names, plates, VINs, emails, custom fields and Saudi addresses.
 */
import { expect, it } from 'vitest';
import { toGarageProperties } from '#backend/garage-properties';
import type { GarageContext } from '#rules/registration/registration';
import { firstError } from './intake-errors';
import { type Intake, newIntake } from './intake';

const garage = { garage_id: 1, garage_name: 'Ours' };
const india: GarageContext = { garage, country: { country_code: 'IN', country_name: 'India', phone_code: '91' } };
const saudi: GarageContext = { garage, country: { country_code: 'SA', country_name: 'Saudi Arabia', phone_code: '966' } };
/**
 * A property that isn't named here is missing from the list, so it keeps what toGarageProperties
 * assumes without it.
 */
const propertiesWith = (names: string) =>
  toGarageProperties(names.split(' ').map((property_name) => ({ garage_id: 1, property_name, property_value: 'true' })));

/**
 * Partial lets a row name only the members that it changes.
 */
interface Changes {
  customer?: Partial<Intake['customer']>;
  vehicle?: Partial<Intake['vehicle']>;
  odometer?: string;
  customFields?: Record<string, string>;
}
function filled(place: GarageContext, { customer, vehicle, ...rest }: Changes): Intake {
  const intake = newIntake({ plate: 'ABC1234' }, {}, place);
  // The order of the spreads matters: the new intake, then the values that complete it, then the
  // changes. A customer changed to { display_name: ' ' } still has the number 512345678.
  return {
    ...intake,
    customer: { ...intake.customer, display_name: 'Noor', mobile_number: '512345678', ...customer },
    vehicle: { ...intake.vehicle, maker_id: 1, model_id: 2, display_name: 'Camry', ...vehicle },
    ...rest,
  };
}
it('accepts stored customers and vehicles with values that it would refuse for new ones', () => {
  const email = 'a@b.store';
  // Three things that are refused in a new vehicle: a plate with its digits first, a VIN of 10
  // characters and a missing model.
  const vehicle = { reg_number: '1234ABC', vin_number: '1234567890', display_name: null };
  const intake = filled(saudi, { customer: { mobile_number: '114567890', email }, vehicle });
  const switches = propertiesWith('isValidateRegistrationNumber');
  expect(firstError(intake, switches, saudi)?.field).toBe('reg_number');
  // The stored vehicle repeats the values of the form, so the same plate, VIN and missing model
  // are now accepted.
  const existing = { ...intake, storedCustomer: { user_id: 1, display_name: '', email }, storedVehicle: { user_car_id: 1, ...vehicle } };
  expect(firstError(existing, switches, saudi)).toBeUndefined();
  // The vehicle now has only a VIN, and one that differs from the stored 1234567890, so it is
  // checked again.
  expect(firstError({ ...existing, vehicle: { vin_number: '123' } }, switches, saudi)?.field).toBe('vin_number');
});

const address = { street: 'A', additional_street: 'B', building_number: '1', city: 'C', postal_code: '2', state: 'D', neighbourhood: 'E' };
/**
 * A literal copy: if the wording in the rules changes, the rows that expect it fail.
 */
const MANDATORY = 'Fields marked * are mandatory. Please fill all mandatory fields.';

// Several rows come in pairs, in which one property or value turns an error into none. The VIN is
// one character short of 17 and fails, until isVinFixedLength is 'true'. An odometer of '0' counts
// as filled in, so that row goes on to the missing colour.
it.each<[string, GarageContext, Changes, string, [message: string, field: string] | undefined]>([
  ['no error in a complete form', india, {}, '', undefined],
  ['a name that consists of spaces', india, { customer: { display_name: ' ' } }, '', [MANDATORY, 'display_name']],
  [
    'the first of several errors',
    india,
    { customer: { display_name: '' }, vehicle: { maker_id: undefined, display_name: null } },
    '',
    [MANDATORY, 'display_name'],
  ],
  ['a number without digits', india, { customer: { mobile_number: '+91 ' } }, '', [MANDATORY, 'mobile_number']],
  ['a plate that consists of spaces', india, { vehicle: { reg_number: ' ' } }, '', [MANDATORY, 'reg_number']],
  ['a make without model', india, { vehicle: { display_name: null } }, '', [MANDATORY, 'model']],
  [
    'a short VIN',
    india,
    { vehicle: { vin_number: '1234567890123456' } },
    '',
    ['Please enter a valid VIN with 17 characters', 'vin_number'],
  ],
  [
    'no error in a short VIN if the garage allows any length',
    india,
    { vehicle: { vin_number: '1234567890123456' } },
    'isVinFixedLength',
    undefined,
  ],
  ['an email address without a top-level domain', india, { customer: { email: 'a@store' } }, '', ['Please enter a valid email', 'email']],
  ['no error in two email addresses', india, { customer: { email: 'a@b.store, C+d@e.in' } }, '', undefined],
  ['an empty custom field', india, { customFields: { Key: 'A1', Parking: '' } }, '', [MANDATORY, 'Parking']],
  ['a missing odometer reading if it is required', india, {}, 'isOdometerRequired', [MANDATORY, 'odometer']],
  [
    'a missing colour if it is required',
    india,
    { odometer: '0' },
    'isOdometerRequired isVehicleColorRequired',
    [MANDATORY, 'vehicle_color'],
  ],
  [
    'an invalid Saudi plate before all other errors',
    saudi,
    { vehicle: { reg_number: 'AB12345' }, customer: { mobile_number: '0' } },
    'isValidateRegistrationNumber',
    ['Please enter a valid plate number (e.g., AAA1111)', 'reg_number'],
  ],
  ['no error in that plate unless plates are checked', saudi, { vehicle: { reg_number: 'AB12345' } }, '', undefined],
  [
    'a Saudi business without a city',
    saudi,
    { customer: { isBusiness: true, address: { ...address, city: '' } } },
    '',
    [MANDATORY, 'city'],
  ],
  [
    'a Saudi business without tax number',
    saudi,
    { customer: { isBusiness: true, address: { ...address, country_code: 'SA' } } },
    'isCustomerAddressRequired',
    ['Please enter tax number', 'gst'],
  ],
  [
    'no missing address line if a Saudi business has a street',
    saudi,
    { customer: { isBusiness: true, gst: '300', address: { ...address, country_code: 'SA' } } },
    'isCustomerAddressRequired',
    undefined,
  ],
])('reports %s', (_, place, changes, names, error) => {
  // The form is built for the same garage that it is then checked against.
  const found = firstError(filled(place, changes), propertiesWith(names), place);
  // If there is no error, undefined is compared with undefined; otherwise only the message and the
  // field count.
  expect(found && [found.message, found.field]).toEqual(error);
});
