/*
 * Follows a service from its stored members through the texts of the form to the request.
 * `serviceForm` and `serviceRequest` are given the same stored service, since the request compares
 * empty members with it. The other cases cover the duplicate check, the first error and the
 * correction of hours.
 */
import { expect, test } from 'vitest';
import { checkNeagitiveValue, markChecked, isCleared, serviceError, serviceForm, serviceRequest } from './service-form';

const fitment = { brandIds: [1, 2], models: [{ brand_id: 1, model_id: 11 }] };
const typed = { ...serviceForm({}), service_name: 'Oil change' };
const stored = {
  service_name: 'Oil change',
  service_number: 'S-1',
  description: 'With filter',
  hours: 1.5,
  price: 0,
  component_category: 'Engine',
  tax_category_id: 3,
  sac: '9987',
  is_generic: false,
  vehicles: [{ brand_id: 1, model_id: 11 }, { brand_id: 2 }],
  image: 'files/1.jpeg',
  active: true,
};

// Empty members are dropped because nothing is stored that they would clear. `updated_at` and
// `tax_category_id` remain as keys with undefined, which `toEqual` ignores.
test('the request for a new service contains only what the user has typed', () =>
  expect(serviceRequest({ ...typed, price: '1200' }, 7, {})).toEqual({
    garage_id: 7,
    service_name: 'Oil change',
    price: 1200,
    is_generic: true,
    vehicles: [],
    active: true,
  }));

test('saving an unchanged service changes nothing', () => {
  // The stored price of 0 becomes the text "0", which isn't empty, so it returns as 0 and not as
  // null.
  expect(serviceRequest(serviceForm(stored), 7, stored)).toEqual({ ...stored, garage_id: 7 });
});

test('a new name or number is checked for duplicates once', () => {
  expect(isCleared(typed, { service_name: 'Oil change' })).toBe(true);
  const renamed = { ...typed, service_number: 'S-2' };
  expect(isCleared(renamed, { service_name: 'Oil change' })).toBe(false);
  expect(isCleared({ ...renamed, ...markChecked(renamed) }, {})).toBe(true);
  // The cleared pair has an empty number, so it doesn't cover S-2.
  expect(isCleared({ ...renamed, ...markChecked(typed) }, {})).toBe(false);
});

test('the request clears the members that the user has emptied', () => {
  const form = { ...serviceForm(stored), service_number: '', hours: '', price: '', image: '', is_generic: true };
  // `is_generic` alone empties `vehicles`, although the form still holds the chosen fitment.
  const emptied = { service_number: '', hours: null, price: null, image: '', is_generic: true, vehicles: [] };
  expect(serviceRequest(form, 7, stored)).toEqual({ ...stored, ...emptied, garage_id: 7 });
});

// The first case has two errors. The missing brand is reported because it is checked before the
// name.
test.each([
  [{ is_generic: false, service_name: '' }, 'Please select brand first'],
  [{ is_generic: false, fitment, service_name: '  ' }, 'Please enter service name'],
  [{ is_generic: false, fitment }, undefined],
  [{ is_generic: true }, undefined],
  [{ price: '-1' }, 'A price cannot be negative'],
])('a form with %j has the error: %s', (changes, message) => expect(serviceError({ ...typed, ...changes })?.message).toBe(message));

// "." isn't empty but counts as 0, so it becomes 1. An empty text is left alone.
test.each([
  ['0', '1'],
  ['-2', '1'],
  ['.', '1'],
  ['0.5', '0.5'],
  ['', ''],
])('"%s" hours are stored as "%s"', (hours, expected) => expect(checkNeagitiveValue(hours)).toBe(expected));
