import { expect, it } from 'vitest';
import type { CustomerCredit } from '#backend/customers';
import { type CustomerForm, newCustomer } from '#rules/customers/customer-form';
import { quickError } from './quick-error';

const india = { country_code: 'IN', phone_code: '91' };
const saudi = { country_code: 'SA', phone_code: '966' };
const address = { street: '1', additional_street: '2', building_number: '3', city: '4', postal_code: '5', state: '6', neighbourhood: '7' };

it.each<[string, typeof india, Partial<CustomerForm>, Partial<CustomerCredit> | undefined, string | undefined]>([
  ['no mobile number', india, { display_name: '', mobile_number: '+91' }, undefined, 'mobile_number'],
  ['a name of spaces', india, { display_name: ' ' }, undefined, 'display_name'],
  ['an Indian business without an address', india, { isBusiness: true }, undefined, undefined],
  ['a Saudi customer without an address', saudi, {}, undefined, undefined],
  ['a Saudi business without a country', saudi, { isBusiness: true, address }, undefined, 'country_code'],
  ['a Saudi business without a tax number', saudi, { isBusiness: true, address: { ...address, country_code: 'SA' } }, undefined, 'gst'],
  ['a credit limit of 0', india, {}, { credit_limit: 0, duration: 30 }, 'credit_limit'],
  ['credit without a duration', india, {}, { credit_limit: 5000 }, 'duration'],
  ['credit with more than 100 % discount on parts', india, {}, { credit_limit: 5000, duration: 30, part_discount: 100.5 }, 'part_discount'],
  ['credit with a negative discount', india, {}, { credit_limit: 5000, duration: 30, service_discount: -5 }, 'service_discount'],
  ['complete credit terms', india, {}, { credit_limit: 5000, duration: 30, service_discount: 100 }, undefined],
])('finds the first error in the form, if any: %s', (_, country, typed, credit, field) => {
  const form = { ...newCustomer(country, 'Noor'), mobile_number: '512345678', ...typed };
  expect(quickError(form, country, credit)?.field).toBe(field);
});
