import { expect, it } from 'vitest';
import { phoneError, customerQuery, withoutPhoneCode, withPhoneCode, worldError, worldNumber } from './phone-number';

it.each([
  ['a number as people write it', '09876 543210', '91', '919876543210'],
  ['one that begins like its country’s code', '9123456789', '91', '919123456789'],
  ['one with its code', '919876543210', '91', '919876543210'],
  ['one with its code in a country of short numbers', '45 2012 3456', '45', '4520123456'],
  ['one with a plus', '+65 9123 4567', '65', '6591234567'],
  ['one with the code of a call from abroad', '0091 9123456789', '91', '919123456789'],
  ['one of eleven digits that begins like its country’s code', '55 99123-4567', '55', '5555991234567'],
  ['one from an Arabic keyboard', '٠٥٠١٢٣٤٥٦٧', '966', '966501234567'],
])('stores %s with its code once', (_, typed, code, stored) => {
  expect(withPhoneCode(typed, code)).toBe(stored);
  expect(withPhoneCode(withoutPhoneCode(stored, code), code)).toBe(stored);
});

it.each([
  ['+91 98450 11223', '9845011223'],
  ['+9198', '98'],
  ['098450-11223', '9845011223'],
  ['0042', '0042'],
  [' Asha ', 'Asha'],
])('looks for "%s" among numbers, names and plates as %s', (typed, query) => {
  expect(customerQuery(typed, '91')).toBe(query);
});

it.each([
  ['9845011223', undefined],
  ['+91 98450 11223', undefined],
  ['080-2345 6789', undefined],
  ['984', 'Please enter a valid mobile number'],
  ['98450 1122E', 'Please enter a valid mobile number'],
  ['9845099881 / 9845099882', 'Please enter one number alone'],
  ['+1 212 555 0100', 'This number belongs to another country. Please choose its country code.'],
])('"%s" in India: %s', (typed, error) => expect(phoneError(typed, '91')).toBe(error));

it.each([
  ['98450 11223', '919845011223', undefined],
  ['+91 98450 11223', '919845011223', undefined],
  ['+1 212 555 0100', '12125550100', undefined],
  ['+966 50 123 4567', '966501234567', undefined],
  ['+1 212', '1212', 'Please enter a valid mobile number'],
])('a vendor of an Indian garage is called at "%s": %s', (typed, dialled, error) => {
  expect(worldNumber(typed, '91')).toBe(dialled);
  expect(worldError(typed, '91')).toBe(error);
});
