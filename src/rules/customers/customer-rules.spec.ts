import { expect, it } from 'vitest';
import { toGarageProperties } from '#backend/garage-properties';
import { type CustomerForm, newCustomer } from './customer-form';
import { missingAddressPart, missingCustomerField, mobileError, needsMore } from './customer-rules';

const saudi = { country_code: 'SA', phone_code: '966' };
const india = { country_code: 'IN', phone_code: '91' };
const switchOn = (...names: string[]) =>
  toGarageProperties(names.map((property_name) => ({ garage_id: 1, property_name, property_value: 'true' })));

it.each<[string[], Partial<CustomerForm>, string | undefined]>([
  [[], {}, undefined],
  [['isCustomerEmailRequired', 'isOccupationRequired'], { occupation: 'Farmer' }, 'email'],
  [['isCustomerAddressRequired'], { address: { line: ' ' } }, 'line'],
  [['isCustomerGstinRequired', 'isReferrerRequired'], { gst: 'G1' }, 'referrer'],
  [['isOrganisationRequired'], { organisation: 'Farm' }, undefined],
])('if %j are switched on, the form %j lacks %s', (properties, filled, missing) => {
  expect(missingCustomerField({ ...newCustomer(india), ...filled }, switchOn(...properties))).toBe(missing);
});

it('opens the collapsed part if a mandatory field is in it, which the email is not', () => {
  expect(needsMore(switchOn('isCustomerEmailRequired'))).toBe(false);
  expect(needsMore(switchOn('isReferrerRequired'))).toBe(true);
});

it('requires the complete national address except the additional number', () => {
  const parts = { street: '1', additional_street: '2', building_number: '3', city: '4', postal_code: '5', state: '6', neighbourhood: '7' };
  const form = newCustomer(saudi);
  expect(missingAddressPart({ ...form, address: parts })).toBe('country_code');
  expect(missingAddressPart({ ...form, address: { ...parts, country_code: 'SA' } })).toBeUndefined();
});

it.each([
  [saudi, '966', '512345678', true],
  [saudi, '966', '٥١٢٣٤٥٦٧٨', true],
  [saudi, '966', '0512345678', true],
  [saudi, '966', '+966 51 234 5678', true],
  [saudi, '966', '412345678', false],
  [saudi, '91', '9845011223', true],
  [india, '966', '412345678', true],
])('only Saudi garages check the format of their country’s numbers: %j +%s %s', (country, phone_code, mobile_number, passes) => {
  expect(!mobileError({ ...newCustomer(country), phone_code, mobile_number }, country)).toBe(passes);
});
