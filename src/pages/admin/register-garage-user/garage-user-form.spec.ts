import { expect, test } from 'vitest';
import { createRequest, errorIn, garageUserForm, newPassCode, updateRequest } from './garage-user-form';

const EMPLOYER = { garage_id: 1, country_phone_code: '91', language_code: 'en' };
const meera = { ...garageUserForm({}), first_name: 'Meera', mobile_number: '098450 12345', roles: ['VIEW_ORDER'] };

test.each([
  [{}, undefined],
  [{ max_discount: '100' }, undefined],
  [{ max_discount: '101', email: 'x', mobile_number: '', roles: [] }, "A discount can't be above 100 %."],
  [{ email: 'meera@garage', mobile_number: '', roles: [] }, 'Please enter a valid email address'],
  [{ mobile_number: '000', roles: [] }, 'Please enter mobile number'],
  [{ roles: [] }, 'Please select at least one role to proceed.'],
])('checks the input %j: %s', (typed, message) => expect(errorIn({ ...meera, ...typed }, '91')?.message).toBe(message));

test('a new user is active and has a national phone number', () => {
  const request = createRequest({ ...meera, max_discount: '0' }, EMPLOYER);
  expect(request).toMatchObject({ ...EMPLOYER, mobile_number: '9845012345', is_active: true, max_discount: 0, roles: ['VIEW_ORDER'] });
  expect(Object.keys(request)).not.toContain('display_name');
});

test('saving a user without changes keeps all values', () => {
  const stored = {
    user_id: 7,
    display_name: 'Imran Shaikh',
    mobile_number: '9845033445',
    roles: 'PAYMENT, VIEW_ORDER,',
    max_discount: 12.5,
  };
  expect(updateRequest(garageUserForm(stored), 7, EMPLOYER)).toMatchObject({ ...stored, roles: ['PAYMENT', 'VIEW_ORDER'] });
});

test('a user without stored roles gets none, and an emptied discount limit is removed', () => {
  const { roles, max_discount } = updateRequest({ ...garageUserForm({ user_id: 7, max_discount: 5 }), max_discount: '' }, 7, EMPLOYER);
  expect(roles).toEqual([]);
  expect(max_discount).toBeNull();
});

test('pass codes have six characters and are all different', () => {
  const codes = Array.from({ length: 500 }, newPassCode);
  expect(codes.filter((code) => !/^[\da-zA-Y]{6}$/.test(code))).toEqual([]);
  expect(new Set(codes).size).toBe(500);
});
