/*
 * Checks which error, if any, comes up first for an intake, in garages in India and Saudi Arabia.
 * Each case starts from a form that passes, changes a few values, switches on garage properties by
 * name and looks at the error that results. The first test covers stored customers and vehicles,
 * and the table covers new ones.
 */
import { expect, it } from 'vitest';
import { toGarageProperties } from '#backend/garage-properties';
import type { Place } from '#rules/registration/registration';
import { firstError } from './faults';
import { type Intake, newIntake } from './intake';

const garage = { garage_id: 1, garage_name: 'Ours' };
const india: Place = { garage, country: { country_code: 'IN', country_name: 'India', phone_code: '91' } };
const saudi: Place = { garage, country: { country_code: 'SA', country_name: 'Saudi Arabia', phone_code: '966' } };
/**
 * Turns names separated by spaces into properties with the value 'true', so 'isOdometerRequired
 * isVehicleColorRequired' switches on two.
 */
const demand = (names: string) =>
  toGarageProperties(names.split(' ').map((property_name) => ({ garage_id: 1, property_name, property_value: 'true' })));

/**
 * The customer and vehicle members are merged into the defaults, while the other two replace those
 * of the intake.
 */
interface Changes {
  customer?: Partial<Intake['customer']>;
  vehicle?: Partial<Intake['vehicle']>;
  odometer?: string;
  customFields?: Record<string, string>;
}
function filled(place: Place, { customer, vehicle, ...rest }: Changes): Intake {
  const intake = newIntake({ plate: 'ABC1234' }, {}, place);
  // The changes are spread last, so they win even when undefined: a maker_id of undefined takes
  // away the default 1.
  return {
    ...intake,
    customer: { ...intake.customer, display_name: 'Noor', mobile_number: '512345678', ...customer },
    vehicle: { ...intake.vehicle, maker_id: 1, model_id: 2, display_name: 'Camry', ...vehicle },
    ...rest,
  };
}
it('lets in who is stored with what would be refused of somebody new', () => {
  const email = 'a@b.store';
  const vehicle = { reg_number: '1234ABC', vin_number: '1234567890', display_name: null };
  const intake = filled(saudi, { customer: { mobile_number: '114567890', email }, vehicle });
  const switches = demand('isValidateRegistrationNumber');
  // The VIN of 10 characters is too short as well, but the plate is reported first.
  expect(firstError(intake, switches, saudi)?.field).toBe('reg_number');
  // The stored records hold the same email, plate and VIN as the form, so nothing counts as
  // changed by the user.
  const existing = { ...intake, storedCustomer: { user_id: 1, display_name: '', email }, storedVehicle: { user_car_id: 1, ...vehicle } };
  expect(firstError(existing, switches, saudi)).toBeUndefined();
  // A stored vehicle doesn't excuse a value that was changed: '123' differs from the stored VIN.
  expect(firstError({ ...existing, vehicle: { vin_number: '123' } }, switches, saudi)?.field).toBe('vin_number');
});

/**
 * A complete address, in which a row blanks or adds single members.
 */
const address = { street: 'A', additional_street: 'B', building_number: '1', city: 'C', postal_code: '2', state: 'D', neighbourhood: 'E' };
/**
 * Written out here, so a change to the wording in the rules fails the rows that expect it.
 */
const MANDATORY = 'Fields marked * are mandatory. Please fill all mandatory fields.';

// Each row gives its title, the garage, the changes, the properties to switch on and the expected
// message and field, or undefined for no error. Despite its name, isVinFixedLength with the value
// 'true' lifts the length check: the VIN of 16 characters fails without it and passes with it.
it.each<[string, Place, Changes, string, [message: string, field: string] | undefined]>([
  ['nothing', india, {}, '', undefined],
  ['a name of blanks', india, { customer: { display_name: ' ' } }, '', [MANDATORY, 'display_name']],
  [
    'the topmost of several',
    india,
    { customer: { display_name: '' }, vehicle: { maker_id: undefined, display_name: null } },
    '',
    [MANDATORY, 'display_name'],
  ],
  ['a number without digits', india, { customer: { mobile_number: '+91 ' } }, '', [MANDATORY, 'mobile_number']],
  ['a plate of blanks', india, { vehicle: { reg_number: ' ' } }, '', [MANDATORY, 'reg_number']],
  ['a make without model', india, { vehicle: { display_name: null } }, '', [MANDATORY, 'model']],
  [
    'a short VIN',
    india,
    { vehicle: { vin_number: '1234567890123456' } },
    '',
    ['Please enter a valid VIN with 17 characters', 'vin_number'],
  ],
  ['nothing where VINs have any length', india, { vehicle: { vin_number: '1234567890123456' } }, 'isVinFixedLength', undefined],
  ['an email without an ending', india, { customer: { email: 'a@store' } }, '', ['Please enter a valid email', 'email']],
  ['nothing of two emails', india, { customer: { email: 'a@b.store, C+d@e.in' } }, '', undefined],
  ['an own field left empty', india, { customFields: { Key: 'A1', Parking: '' } }, '', [MANDATORY, 'Parking']],
  ['no odometer where it is asked for', india, {}, 'isOdometerRequired', [MANDATORY, 'odometer']],
  ['no colour where it is asked for', india, { odometer: '0' }, 'isOdometerRequired isVehicleColorRequired', [MANDATORY, 'vehicle_color']],
  [
    'a plate that isn’t Saudi, before all else',
    saudi,
    { vehicle: { reg_number: 'AB12345' }, customer: { mobile_number: '0' } },
    'isValidateRegistrationNumber',
    ['Please enter a valid plate number (e.g., AAA1111)', 'reg_number'],
  ],
  ['nothing of that plate unless plates are checked', saudi, { vehicle: { reg_number: 'AB12345' } }, '', undefined],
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
    'nothing of its street in place of an address line',
    saudi,
    { customer: { isBusiness: true, gst: '300', address: { ...address, country_code: 'SA' } } },
    'isCustomerAddressRequired',
    undefined,
  ],
])('finds %s', (_, place, changes, demanded, error) => {
  const found = firstError(filled(place, changes), demand(demanded), place);
  // Without an error, found stays undefined and is compared as such. Members of the error other
  // than these two are ignored.
  expect(found && [found.message, found.field]).toEqual(error);
});
