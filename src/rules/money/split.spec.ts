import { expect, it } from 'vitest';
import { splitBill, type SplitLine } from './split';

const services: SplitLine[] = [{ quantity: 2, unit_price: 100, insurance_percentage: 80, tax_category: { total_value: 18 } }];
const parts: SplitLine[] = [
  { quantity: 1, unit_price: 50, insurance_percentage: 0 },
  { quantity: 1, unit_price: 999 },
];

it('divides the lines and moves the charges from the insurer to the customer', () => {
  expect(splitBill(services, parts, { salvage: '20', deductibles: 30 })).toMatchObject({
    CUSTOMER: { services: { cost: 40, tax: 7.2 }, parts: { cost: 50, tax: 0 }, order: { total: 97.2 }, payable: 147.2 },
    INSURANCE: { services: { cost: 160, tax: 28.8 }, parts: { cost: 0 }, order: { total: 188.8 }, payable: 138.8 },
    chargesFit: true,
  });
});

it.each([
  [160, '', true],
  [160, 0.01, false],
  ['', '', true],
  [-10, 20, false],
])('accepts salvage of %s and deductibles of %s if they fit into the insurer’s share before tax: %s', (salvage, deductibles, fits) =>
  expect(splitBill(services, parts, { salvage, deductibles }).chargesFit).toBe(fits),
);
