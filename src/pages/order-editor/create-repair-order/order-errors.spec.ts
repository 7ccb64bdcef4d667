import { expect, it } from 'vitest';
import type { Row } from './cart';
import { adjustmentError, invoiceDateError, lacksRate } from './order-errors';

const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const part = (changes: Partial<Row> = {}, mrp: string | number = 100): Row => ({
  part: { part_id: 1, part_display_name: 'Filter', mrp },
  quantity: 1,
  discount: 0,
  tax_category,
  ...changes,
});
it('asks about items without a price only if the order has a total', () => {
  expect([lacksRate([part(), part({}, 0)], 118), lacksRate([part({}, 0)], 0), lacksRate([part()], 118)]).toEqual([true, false, false]);
});

it.each([
  ['2025-12-23T23:59', undefined],
  ['2025-12-24T00:00', 'Future'],
  ['', 'Please'],
])('checks the invoice date "%s" on 23 December: %s', (date, error) =>
  expect(invoiceDateError(date, '2025-12-23')?.split(' ')[0]).toBe(error),
);

it.each([
  ['10', 100, undefined],
  ['-10', 100, undefined],
  ['10.01', 100, 'greater than 10'],
  ['-10.01', 100, 'smaller than -10'],
  ['5', 3, 'invoice amount'],
  ['', 100, 'invalid'],
  ['-', 100, 'invalid'],
])('checks an adjustment of "%s" to a total of %d: %s', (typed, total, error) => {
  expect(adjustmentError(typed, total)?.slice(-(error?.length ?? 0))).toBe(error);
});
