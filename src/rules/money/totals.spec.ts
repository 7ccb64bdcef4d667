import { expect, it } from 'vitest';
import { lineAmounts, rowAmounts, type PricedRow, type RateTerms } from './line';
import { componentRateInfo, taxComponents } from './tax-components';
import { discountRows, sumAmounts, totalsOf } from './totals';

const terms = (change: Partial<RateTerms> = {}): RateTerms => ({
  isGstActive: true,
  serviceTaxInclusive: false,
  partTaxInclusive: false,
  ...change,
});
const gst18 = { total_value: 18 };
const service = (
  price: number | string,
  quantity: number | string = 1,
  discount: number | string = 0,
  tax_category = gst18,
): PricedRow => ({
  service: { price },
  quantity,
  discount,
  tax_category,
});
const part = (mrp: number | string, quantity: number | string = 1, discount: number | string = 0, tax_category = gst18): PricedRow => ({
  part: { mrp },
  quantity,
  discount,
  tax_category,
});

const exclusive = terms();
const inclusive = terms({ serviceTaxInclusive: true, partTaxInclusive: true });
const untaxed = terms({ isGstActive: false, partTaxInclusive: true });
const free = { total_value: 0 };

it.each<[string, PricedRow[], RateTerms, { cost: number; discount: number; tax: number; total: number }]>([
  ['tax on top', [service(100, 1, 10)], exclusive, { cost: 90, discount: 10, tax: 16.2, total: 106.2 }],
  ['tax in the rate', [service(118, 1, 10)], inclusive, { cost: 90, discount: 10, tax: 16.2, total: 106.2 }],
  [
    'services without and parts with tax in the rate',
    [service(100), part(118)],
    terms({ partTaxInclusive: true }),
    { cost: 200, discount: 0, tax: 36, total: 236 },
  ],
  ['a garage without tax', [part(118)], untaxed, { cost: 118, discount: 0, tax: 0, total: 118 }],
  ['a category of 0 %', [part(118, 1, 0, free)], inclusive, { cost: 118, discount: 0, tax: 0, total: 118 }],
  ['everything off', [part(118, 3, 100)], inclusive, { cost: 0, discount: 300, tax: 0, total: 0 }],
  ['hours and litres', [service(80, 1.25), part(12.4, '3.5')], exclusive, { cost: 143.4, discount: 0, tax: 25.81, total: 169.21 }],
  ['fields being typed', [service('', 2), part('50', '')], exclusive, { cost: 0, discount: 0, tax: 0, total: 0 }],
  ['rates below a cent', [part(0.125, 250, 0, free)], exclusive, { cost: 31.25, discount: 0, tax: 0, total: 31.25 }],
  // rounding the tax of 54.9675 before adding up would give 360.35
  ['one rounding, at the end', [service(349, 1, 12.5)], exclusive, { cost: 305.38, discount: 43.63, tax: 54.96, total: 360.34 }],
  ['thirds of a cent', [1, 2, 3].map(() => part(1.85, 1)), exclusive, { cost: 5.55, discount: 0, tax: 1, total: 6.55 }],
])('calculates the total: %s', (_, rows, rateTerms, expected) => {
  const amounts = rows.map((row) => rowAmounts(row, rateTerms));
  expect(totalsOf(amounts, []).order).toMatchObject(expected);
});

it('shows the exact price before the discount', () => {
  const sums = sumAmounts([lineAmounts({ unit_price: 49.95, quantity: 1, discount: 10 })]);
  expect([...discountRows(sums).map(({ amount }) => amount), sums.cost]).toEqual([49.95, -4.99, 44.96]);
});

const gst = {
  total_value: 18,
  tax_component_list: [
    { tax_component_name: 'CGST', value: 9 },
    { tax_component_name: 'SGST', value: 9 },
  ],
};
const igst = { total_value: 18, tax_component_list: [{ tax_component_name: 'IGST', value: 18 }] };

it('names the components of the tax that is charged', () => {
  const services = [{ unit_price: 1000, quantity: 1, discount: 10, tax_category: gst }];
  const parts = [
    { unit_price: 100, quantity: 2, tax_category: igst },
    { unit_price: 50, quantity: 1, tax_category: gst },
    { unit_price: 5, quantity: 1 },
  ];
  const named = (...taxes: [name: string, amount: number, rate: number][]) => taxes.map(([name, amount, rate]) => ({ name, amount, rate }));
  expect(taxComponents(services, 162)).toEqual({ taxes: named(['CGST', 81, 9], ['SGST', 81, 9]), rounding: 0 });
  expect(taxComponents([...parts, ...services], 207)).toEqual({
    taxes: named(['IGST', 36, 18], ['CGST', 85.5, 9], ['SGST', 85.5, 9]),
    rounding: 0,
  });
  // 9 % is 434.5929, and both components are 869.1858 together; the tax that was charged is a cent higher
  expect(taxComponents([{ unit_price: 4828.81, quantity: 1, tax_category: gst }], 869.19)).toEqual({
    taxes: named(['CGST', 434.59, 9], ['SGST', 434.59, 9]),
    rounding: 0.01,
  });
  expect(taxComponents([{ unit_price: 100, quantity: 1, tax_category: { total_value: 5 } }, ...services], 167)).toEqual({
    taxes: named(['Tax', 5, 5], ['CGST', 81, 9], ['SGST', 81, 9]),
    rounding: 0,
  });
  expect(totalsOf(services.map(lineAmounts), parts.map(lineAmounts)).order.tax).toBe(207);
  expect(componentRateInfo(services[0]!, 9)).toBe('(81.00@9)');
});
