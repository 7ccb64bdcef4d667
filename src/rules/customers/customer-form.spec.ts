/*
 * Checks the way of a customer between the stored record, the form and the requests to the
 * backend. Most cases start with `customerForm`, change some fields of the result and compare what
 * would be sent. Phone codes depend on the country passed in, which is India except in one check.
 */
import { expect, it } from 'vitest';
import type { CustomerData } from '#backend/customers';
import {
  capitalizeName,
  completeCustomer,
  type CustomerForm,
  createRequest,
  customerChanges,
  customerForm,
  newCustomer,
  updateRequest,
} from './customer-form';

const india = { country_code: 'IN', phone_code: '91' };
const saudi = { country_code: 'SA', phone_code: '966' };

/**
 * The number still starts with 91 once its phone code is removed, so removing the code twice would
 * damage it. GST numbers are missing here and become empty texts in the form.
 */
const stored: CustomerData = {
  user_id: 7,
  display_name: 'A & B "Motors"',
  mobile_number: '919123456789',
  email: 'ab@example.in',
  customer_category: 'B2B',
  tag: { tag_id: 3, tag_name: 'Fleet', tag_color: '#008080', tag_type: 'CUSTOMER' },
  additional_number: '44',
  customer_details: {
    occupation: 'Fleet owner',
    customer_address: { address_line1: '1 Main Road', city: 'Mysuru', geo_coordinates: '12.3,76.6', map_url: 'https://maps.example/1' },
  },
};

// Only a letter at the start or after white space changes. Spaces stay as typed, even at the end,
// and so do the other letters.
it.each([
  ['ravi kumar ', 'Ravi Kumar '],
  ['McDonald  o’neil', 'McDonald  O’neil'],
])('writes "%s" as "%s"', (typed, shown) => expect(capitalizeName(typed)).toBe(shown));

it('shows a stored customer’s number without the phone code, and sends only what the user has changed', () => {
  const form = customerForm(stored, india);
  expect(form).toMatchObject({ mobile_number: '9123456789', isBusiness: true });
  // A field emptied by the user is sent, but one that was already missing isn't. Of an address
  // only the changed parts are sent. The leading 0 of the typed number gives way to the phone
  // code.
  const edits: [edit: Partial<CustomerForm>, sent: object][] = [
    [{}, {}],
    [{ gst: '', address: { ...form.address, street: '' } }, {}],
    [{ group_gst_number: 'G1' }, { group_gst_number: 'G1' }],
    [{ email: '' }, { primary_email: '' }],
    [{ address: { ...form.address, city: 'Mandya' } }, { address: { city: 'Mandya' } }],
    [{ address: { ...form.address, map_url: '' } }, { address: { map_url: '' } }],
    [{ tag: undefined }, { tag_id: undefined }],
    [
      { display_name: 'A & B ', mobile_number: '09123456780' },
      { display_name: 'A & B', primary_phone: '919123456780' },
    ],
  ];
  // The strict comparison distinguishes a removed tag, sent as an undefined `tag_id`, from a
  // request without that member.
  for (const [edit, sent] of edits) expect(customerChanges({ ...form, ...edit }, stored, india)).toStrictEqual(sent);
});

it('adds typed details to an existing customer if they are missing there, but does not mix two addresses', () => {
  const existing = customerForm(stored, india);
  const typed = { ...newCustomer(india, 'Ravi'), mobile_number: '9123456789', email: 'ravi@example.in', gst: 'G1' };
  const place = { city: 'Mysuru', postal_code: '570001' };
  // The stored email wins over the typed one. The city is the same, so the postal code is added.
  expect(completeCustomer(existing, { ...typed, address: place })).toEqual({
    ...existing,
    gst: 'G1',
    address: { ...existing.address, ...place },
  });
  // A different city rejects the whole typed address, including its postal code, but not the GST
  // number.
  expect(completeCustomer(existing, { ...typed, address: { ...place, city: 'Hampi' } })).toEqual({ ...existing, gst: 'G1' });
});

it('sends a new customer’s number with the phone code, and the code separately only if it is a foreign one', () => {
  const form = { ...newCustomer(india, 'ravi '), mobile_number: '09876543210' };
  expect(createRequest(form, india, 4)).toMatchObject({
    display_name: 'ravi',
    mobile_number: '919876543210',
    country_phone_code: null,
    customer_category: 'B2C',
    garage_id: 4,
  });
  expect(createRequest({ ...form, phone_code: '971', mobile_number: '501234567' }, india, 4)).toMatchObject({
    mobile_number: '971501234567',
    country_phone_code: '971',
  });
  expect(newCustomer(saudi).mobile_number).toBe('5');
});

it('changes the address and its coordinates of a stored customer, but not the name and number', () => {
  const sent = updateRequest(customerForm(stored, india));
  expect(sent).toMatchObject({ primary_email: 'ab@example.in', tag_id: 3, address: { city: 'Mysuru', geo_coordinates: '12.3,76.6' } });
  const text = JSON.stringify(sent);
  // Searching the text finds these values under any member name, and the number even behind its
  // phone code.
  for (const absent of ['Motors', '9123456789', 'B2B']) expect(text).not.toContain(absent);
});
