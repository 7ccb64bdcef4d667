import { expect, it } from 'vitest';
import type { PartRecord } from '#backend/catalogue';
import { copyFor } from './copy-for';

const tax = (tax_category_id: number, total_value: number) => ({ tax_category_id, tax_name: 'GST', total_value, tax_component_list: [] });
const own = {
  taxes: [tax(11, 18), tax(12, 5)],
  manufacturers: [{ manufacturer_id: 7, manufacturer_name: 'Nandi', garage_id: 1, active: true }],
};
const horn = {
  part_id: 9,
  part_name: 'Horn',
  part_display_name: 'Horn',
  garage_id: 2,
  unit: 'Pair',
  is_generic: false,
  tax_category_id: 21,
  purchase_tax_category_id: 22,
  part_manufacturer: { manufacturer_id: 3, manufacturer_name: 'NANDI' },
} as PartRecord;

it.each([
  ["this garage's category with the same rate", 5, 12],
  ['none if no category has the same rate', 28, undefined],
  ["the part's previous category if its rate is unknown", undefined, 21],
])('gives the copy a tax category: %s', (_, selling_tax, expected) => {
  const copy = copyFor(1, { ...horn, selling_tax, purchase_price_tax_value: 18 }, own);
  expect([copy.tax_category_id, copy.purchase_tax_category_id]).toEqual([expected, 11]);
});

it("a copy fits all vehicles, keeps its unit and gets this garage's manufacturer of the same name", () =>
  expect(copyFor(1, horn, own)).toMatchObject({ part_name: 'Horn', garage_id: 1, is_generic: true, unit: 'Pair', manufacturer_id: 7 }));
