import { expect, it } from 'vitest';
import type { PartLineItem, ServiceLineItem } from './cart';
import { rowError } from './row-error';

type Row = ServiceLineItem | PartLineItem;

const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const part = (changes: Partial<Row> = {}, mrp: string | number = 100): Row => ({
  part: { part_id: 1, part_display_name: 'Filter', mrp },
  quantity: 1,
  discount: 0,
  tax_category,
  ...changes,
});
const service = (changes: Partial<Row> = {}): Row => ({
  service: { service_id: 1, service_display_name: 'Wash', price: 100 },
  quantity: 1,
  discount: 0,
  tax_category,
  ...changes,
});

it.each([
  ['with everything', part(), undefined, undefined],
  ['without tax', part({ tax_category: undefined }), 'Tax %', 'Tax %'],
  ['free and without tax', part({ tax_category: undefined }, 0), 'Tax %', undefined],
  ['without quantity', part({ quantity: '' }), 'Entered part quantity', 'Entered part quantity'],
  ['of quantity 0', service({ quantity: '0' }), 'Entered service quantity', 'Entered service quantity'],
  ['of a negative rate', part({}, '-5'), 'Rate cannot', 'Rate cannot'],
  ['of 120 % discount', part({ discount: 120, hasDiscountPercent: true }), 'Enter discount', 'Enter discount'],
  ['discounted by more than its price', service({ discount: 120, hasDiscountValue: true }), 'Discount value', 'Discount value'],
  ['free of charge', part({ discount: 100 }), undefined, undefined],
])('a row %s has in a new order the error "%s", in a stored order "%s"', (_, row, ifNew, ifChanged) => {
  expect(rowError(row, true, true)?.slice(0, ifNew?.length)).toBe(ifNew);
  expect(rowError(row, true, false)?.slice(0, ifChanged?.length)).toBe(ifChanged);
});

it('requires no tax if the garage charges none', () => expect(rowError(part({ tax_category: undefined }), false, true)).toBeUndefined());
