/*
 * Takes a stored part into the form and back into a request, and checks the rules in between:
 * errors, duplicates, opening stock and confidential labels. The form holds amounts as texts,
 * while the backend gets numbers or null, so many cases are about what an empty, zero or rounded
 * text turns into.
 */
import { expect, it, test } from 'vitest';
import { toConflicts } from '#core/typed/describe-conflicts';
import type { PartRecord } from '#backend/catalogue';
import { errorIn, needsDuplicateCheck, openingStock, type PartForm, partForm, partLabels, partRequest } from './part-form';

/**
 * `purchase_price_tax` has more decimals than the form shows, which makes a needless round trip
 * through the form visible.
 */
const pads: PartRecord = {
  part_id: 7,
  part_display_name: 'BR-1 Brake pads',
  type: 'PART',
  part_name: 'Brake pads',
  part_number: 'BR-1',
  is_generic: false,
  vehicles: [],
  description: 'Front',
  purchase_price: 100,
  purchase_price_tax: 84.74576271186442,
  purchase_price_tax_value: 18,
  purchase_tax_category_id: 3,
  average_purchase_price: 98.5,
  margin: 20,
  mrp: 120.125,
  image: 'pads.png',
  active: true,
};
const fitment = { brandIds: [1, 2], models: [{ brand_id: 1, model_id: 11 }] };
const newPart: PartForm = { ...partForm(), part_name: 'Horn' };

// The request is compared with a fresh form of the stored part. "84.75" is the same text in both,
// so the stored 84.74576271186442 is sent instead of the rounded number. Brand 2 has no chosen
// model and is therefore sent on its own. The tax rate has different names in the record and the
// request, hence the renaming.
it('sends unchanged members exactly as they are stored', () => {
  const { part_id: _id, part_display_name: _name, purchase_price_tax_value: purchase_tax, ...stored } = pads;
  const vehicles = [{ brand_id: 1, model_id: 11 }, { brand_id: 2 }];
  const form = { ...partForm({ part: pads, vehicles }), part_name: 'Brake pads, front' };
  expect(form.purchase_price_tax).toBe('84.75');
  expect(partRequest(form, 1, pads)).toMatchObject({ ...stored, purchase_tax, vehicles, part_name: 'Brake pads, front' });
});

// Emptied prices become null, but emptied texts stay empty texts. For an existing part, the empty
// image has to be sent as it is, since it removes the stored picture.
it('clears the members that the user has emptied', () => {
  const form = { ...partForm({ part: pads }), image: '', margin: '', mrp: '', part_number: '' };
  expect(partRequest(form, 1, pads)).toMatchObject({ image: '', margin: null, mrp: null, part_number: '' });
});

// Batteries share the separate name member with tyres, but not the size and pattern. The new part
// is generic, so its chosen brands and models are left out and `vehicles` is empty.
it('sends the members for tyres only if the part is a tyre', () => {
  const tyre: PartForm = { ...newPart, type: 'TYRE', size: '195/65 R15', pattern: 'Rain', fitment };
  expect(partRequest(tyre, 1)).toMatchObject({ non_spare_name: 'Horn', size: '195/65 R15', pattern: 'Rain', vehicles: [], active: true });
  expect(partRequest({ ...tyre, type: 'BATTERY' }, 1)).toMatchObject({ non_spare_name: 'Horn', size: null, pattern: null });
  expect(partRequest({ ...tyre, type: 'PART' }, 1)).toMatchObject({ non_spare_name: null, size: null });
  const existing = { ...pads, type: 'TYRE' as const, non_spare_name: 'Rain 195' };
  expect(partForm({ part: existing }).part_name).toBe('Rain 195');
});

// The second to fourth rows have several errors at once and show which is reported first: brand,
// then stock, then name, unless the name is asked for first. `mayLackStock` excuses an empty stock
// only, so "-1" still fails, while "0" is a valid entry.
test.each([
  [{}, {}, undefined],
  [{ part_name: '', is_generic: false, hasOpeningStock: true }, {}, 'Please select brand first'],
  [{ part_name: '', is_generic: false, hasOpeningStock: true }, { isNameFirst: true as const }, 'Please enter part name'],
  [{ part_name: '', is_generic: false, hasOpeningStock: true, fitment }, {}, 'Please enter current stock'],
  [{ hasOpeningStock: true, running_stock: '0' }, {}, undefined],
  [{ hasOpeningStock: true, running_stock: '-1' }, { mayLackStock: true }, 'Please enter current stock'],
  [{ hasOpeningStock: true }, { mayLackStock: true }, undefined],
  [{ part_name: '' }, {}, 'Please enter part name'],
  [{ mrp: '-20' }, {}, 'A price cannot be negative'],
  [{ purchase_price: '-1', mrp: '5' }, {}, 'A price cannot be negative'],
])('a form with %j and the rules %j has the error: %s', (typed, rules, message) =>
  expect(errorIn({ ...newPart, ...typed }, rules)?.message).toBe(message),
);

// A new part has no stored form to compare with, so it needs the check until `isCleared` is set.
// Changing a price alone doesn't lead to a new check.
it('checks for duplicates only if the name or number has changed', () => {
  const stored = partForm({ part: pads });
  expect(needsDuplicateCheck(newPart, undefined)).toBe(true);
  expect(needsDuplicateCheck({ ...newPart, isCleared: true }, undefined)).toBe(false);
  expect(needsDuplicateCheck({ ...stored, mrp: '99' }, stored)).toBe(false);
  expect(needsDuplicateCheck({ ...stored, part_number: 'BR-2' }, stored)).toBe(true);
});

// Zero and empty are different: "0" is stored for a new part, but an empty field never is. The
// stock keeps its decimals, so 2.9 isn't cut to 2.
test.each([
  ['2.9', true, true, 2.9],
  ['0', true, true, 0],
  ['0', true, false, undefined],
  ['', true, true, undefined],
  ['5', false, true, undefined],
])('an opening stock of "%s" (switched on: %s, new part: %s) is stored as %s', (running_stock, hasOpeningStock, isNew, stored) => {
  const stock = openingStock({ ...newPart, running_stock, hasOpeningStock, capacity: '9.5' }, pads, 1, isNew);
  expect(stock?.running_stock).toBe(stored);
  if (stock) expect(stock).toMatchObject({ part_id: 7, capacity: 9.5, alert_threshold: null, active: true });
});

// Without the right to see purchase prices, the margin has no label, and the conflict leaves it
// out although the stored values contain it.
it('hides the margin in a conflict from users who may not see purchase prices', () => {
  const stored = { mrp: '120', margin: '20' };
  const price = { name: 'Selling price', now: '120' };
  expect(toConflicts(partLabels(false), stored)).toEqual([price]);
  expect(toConflicts(partLabels(true), stored)).toEqual([price, { name: 'Margin/markup', now: '20' }]);
});
