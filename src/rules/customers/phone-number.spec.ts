import { expect, it } from 'vitest';
import { phoneError, customerQuery, withoutPhoneCode, withPhoneCode, internationalNumberError, internationalNumber } from './phone-number';

it.each([
  ['a number with a leading 0 and spaces', '09876 543210', '91', '919876543210'],
  ['a number that starts like its country’s phone code', '9123456789', '91', '919123456789'],
  ['a number with its phone code', '919876543210', '91', '919876543210'],
  ['a number with its phone code in a country with short numbers', '45 2012 3456', '45', '4520123456'],
  ['a number with a plus', '+65 9123 4567', '65', '6591234567'],
  ['a number with a leading 00', '0091 9123456789', '91', '919123456789'],
  ['a number of eleven digits that starts like its country’s phone code', '55 99123-4567', '55', '5555991234567'],
  ['a number from an Arabic keyboard', '٠٥٠١٢٣٤٥٦٧', '966', '966501234567'],
])('stores %s with the phone code exactly once', (_, typed, code, stored) => {
  expect(withPhoneCode(typed, code)).toBe(stored);
  expect(withPhoneCode(withoutPhoneCode(stored, code), code)).toBe(stored);
});

it.each([
  ['+91 98450 11223', '9845011223'],
  ['+9198', '98'],
  ['098450-11223', '9845011223'],
  ['0042', '0042'],
  [' Asha ', 'Asha'],
])('converts the search text "%s" to "%s"', (typed, query) => {
  expect(customerQuery(typed, '91')).toBe(query);
});

it.each([
  ['9845011223', undefined],
  ['+91 98450 11223', undefined],
  ['080-2345 6789', undefined],
  ['984', 'Please enter a valid mobile number'],
  ['98450 1122E', 'Please enter a valid mobile number'],
  ['9845099881 / 9845099882', 'Please enter a single number'],
  ['+1 212 555 0100', 'This number belongs to another country. Please choose its country code.'],
])('the number "%s" in India has the error: %s', (typed, error) => expect(phoneError(typed, '91')).toBe(error));

it.each([
  ['98450 11223', '919845011223', undefined],
  ['+91 98450 11223', '919845011223', undefined],
  ['+1 212 555 0100', '12125550100', undefined],
  ['+966 50 123 4567', '966501234567', undefined],
  ['+1 212', '1212', 'Please enter a valid mobile number'],
])('the vendor’s number "%s" is dialled as %s in an Indian garage', (typed, dialled, error) => {
  expect(internationalNumber(typed, '91')).toBe(dialled);
  expect(internationalNumberError(typed, '91')).toBe(error);
});
