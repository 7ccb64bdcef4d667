import { expect, it } from 'vitest';
import type { GarageVendor } from '#backend/vendors';
import { newVendor, vendorError, vendorRequest } from './vendor-form';

const address = {
  street: 'King Fahd Rd',
  additional_street: 'Gate 2',
  building_number: '8118',
  additional_number: '2121',
  neighbourhood: 'Al Olaya',
  city: 'Riyadh',
  state: 'Riyadh',
  pin: '12313',
  country_code: 'SA',
};

it('requires the complete national address of a Saudi vendor, including the additional number', () => {
  const complete = { ...newVendor(3, true, 'Acme'), ...address };
  expect(vendorError(complete, true)).toBeUndefined();
  for (const name of Object.keys(address)) expect(vendorError({ ...complete, [name]: '' }, true)?.message).toMatch(/^Fields marked \*/);
  expect(vendorError(newVendor(3, true, 'Acme'), false)).toBeUndefined();
});

it('refuses a name of spaces', () => expect(vendorError(newVendor(3, false, '  '), false)?.field).toBe('vendor_name'));

it('sends a stored vendor unchanged, without the members that only the backend sets', () => {
  const request = { garage_id: 3, vendor_name: 'Acme', address: 'Main Rd 1', pan: 'ABCDE1234F', group_tax_number: '7', ...address };
  const vendor: GarageVendor = { ...request, garage_vendor_id: 9, credit_amount: 236 };
  expect(vendorRequest(vendor)).toEqual(request);
});
