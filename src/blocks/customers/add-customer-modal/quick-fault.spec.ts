import { expect, it } from 'vitest';
import type { CustomerCredit } from '#backend/customers';
import { type CustomerForm, newCustomer } from '#rules/customers/customer-form';
import { quickError } from './quick-fault';

const india = { country_code: 'IN', phone_code: '91' };
const saudi = { country_code: 'SA', phone_code: '966' };
const address = { street: '1', additional_street: '2', building_number: '3', city: '4', postal_code: '5', state: '6', neighbourhood: '7' };

it.each<[string, typeof india, Partial<CustomerForm>, Partial<CustomerCredit> | undefined, string | undefined]>([
  ['nothing', india, { display_name: '', mobile_number: '+91' }, undefined, 'mobile_number'],
  ['a name of blanks', india, { display_name: ' ' }, undefined, 'display_name'],
  ['an Indian business without an address', india, { isBusiness: true }, undefined, undefined],
  ['a Saudi customer without an address', saudi, {}, undefined, undefined],
  ['a Saudi business without a country', saudi, { isBusiness: true, address }, undefined, 'country_code'],
  ['one without a tax number', saudi, { isBusiness: true, address: { ...address, country_code: 'SA' } }, undefined, 'gst'],
  ['a credit of nothing', india, {}, { credit_limit: 0, duration: 30 }, 'credit_limit'],
  ['a credit for no time', india, {}, { credit_limit: 5000 }, 'duration'],
  ['a credit that pays for more than the parts', india, {}, { credit_limit: 5000, duration: 30, part_discount: 100.5 }, 'part_discount'],
  ['a discount below 0', india, {}, { credit_limit: 5000, duration: 30, service_discount: -5 }, 'service_discount'],
  ['a whole credit', india, {}, { credit_limit: 5000, duration: 30, service_discount: 100 }, undefined],
])('%s: %j', (_, country, typed, credit, field) => {
  const form = { ...newCustomer(country, 'Noor'), mobile_number: '512345678', ...typed };
  expect(quickError(form, country, credit)?.field).toBe(field);
});
