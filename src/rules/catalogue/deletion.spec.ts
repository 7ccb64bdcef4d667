/*
 * Checks that a deletion request omits negative numbers, keeps zero and null, and switches
 * `active` off.
 */
import { expect, it } from 'vitest';
import { deletionOf } from './deletion';

it('deletes a part with a negative price', () => {
  expect(deletionOf({ part_name: 'Horn', mrp: -5, purchase_price: 0, margin: null, active: true })).toEqual({
    part_name: 'Horn',
    purchase_price: 0,
    margin: null,
    active: false,
  });
});
