import { expect, it } from 'vitest';
import { componentRefusal, lacksComponent } from './tax-rules';

it.each([
  ['CGST', '9', undefined],
  ['Zero-rated', '0', undefined],
  ['All', '100', undefined],
  ['', '9', 'Name and value should not be empty'],
  ['CGST', ' ', 'Name and value should not be empty'],
  ['CGST', '-1', 'Tax cannot be negative'],
  ['CGST', '1800', 'Tax should be a number from 0 to 100'],
  ['CGST', 'nine', 'Tax should be a number from 0 to 100'],
])('a tax component "%s" with "%s" percent has the error: %s', (name, value, refusal) =>
  expect(componentRefusal({ name, value })).toBe(refusal),
);

it('only active categories need a component', () => {
  const category = (active: boolean, ...values: number[]) => ({
    tax_category_id: 1,
    tax_name: 'VAT',
    total_value: 0,
    active,
    tax_component_list: values.map((value) => ({ tax_component_name: 'VAT', value })),
  });
  expect(lacksComponent([category(false), category(true, 5)])).toBe(false);
  expect(lacksComponent([category(true, 5), category(true)])).toBe(true);
});
