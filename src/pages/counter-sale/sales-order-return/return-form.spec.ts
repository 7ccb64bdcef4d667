import { expect, it } from 'vitest';
import type { Order, OrderReturn } from '#backend/orders';
import { quantityError, soldLines } from './return-form';

const order = {
  parts_break_up: [
    { part_id: 1, part_name: 'Filter', quantity: 5, unit_price: 100 },
    { part_id: 2, part_name: 'Oil', quantity: 3.5, unit_price: 10 },
  ],
  services_break_up: [{ service_id: 1, service_name: 'Wash', quantity: 3, unit_price: 50 }],
} as Order;
const previousReturn = {
  parts_break_up: [{ part_id: 1, quantity: 2, unit_price: 100 }],
  services_break_up: [{ service_id: 1, quantity: 1, unit_price: 50 }],
} as OrderReturn;

const NEGATIVE = 'Negative quantity not allowed';
const TOO_MUCH = 'Returned quantity cannot be greater than purchase quantity';
it.each([
  ['Filter', '3', undefined],
  ['Filter', '4', TOO_MUCH],
  ['Filter', '-1', NEGATIVE],
  ['Filter', '', undefined],
  ['Oil', '3.5', undefined],
  ['Oil', '4', TOO_MUCH],
  ['Wash', '2', undefined],
  ['Wash', '3', TOO_MUCH],
  ['Wash', '4', NEGATIVE],
])('checks the quantity to return, after 2 of 5 filters and 1 of 3 washes were returned: %s, "%s"', (query, typed, error) => {
  const line = soldLines(order, [previousReturn]).find(({ name }) => name === query)!;
  expect(quantityError(line, typed)).toBe(error);
});

it('refuses further returns if the order was reduced below what was returned', () => {
  const back = { parts_break_up: [{ part_id: 1, quantity: 9, unit_price: 100 }] } as OrderReturn;
  const [, oil, wash] = soldLines(order, [back]);
  expect([oil!, wash!].map((line) => quantityError(line, '1'))).toEqual(["Returned parts can't be more than the parts sold", undefined]);
});
