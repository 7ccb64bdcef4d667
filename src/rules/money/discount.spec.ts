import { expect, it } from 'vitest';
import {
  discountByOrder,
  discountByPercent,
  discountByValue,
  fixedAmountDiscount,
  followDiscount,
  percentOfAmount,
  refusedPercent,
  type DiscountedRow,
} from './discount';
import { rowAmounts, type RateTerms } from './line';
import { sumAmounts } from './totals';

const terms: RateTerms = { isGstActive: true, serviceTaxInclusive: true, partTaxInclusive: false };
const gst18 = { total_value: 18 };
const service = (price: number, quantity: number | string = 1): DiscountedRow => ({ service: { price }, quantity, tax_category: gst18 });
const part = (mrp: number, quantity: number | string = 1): DiscountedRow => ({ part: { mrp }, quantity, tax_category: gst18 });

it('shows a typed percent as an amount, and a typed amount as a percent', () => {
  expect(discountByPercent(part(200, 3), '10')).toMatchObject({ discount: '10', discountValue: 60, hasDiscountPercent: true });
  expect(discountByValue(part(100, 2), 25)).toMatchObject({ discount: 12.5, hasDiscountValue: true, hasDiscountPercent: false });
  expect(discountByValue(discountByValue(part(100), 25), '')).toMatchObject({ discount: 0, discountValue: '', hasDiscountValue: false });
  expect(discountByPercent(discountByPercent(part(100), 5), '')).toMatchObject({ discountValue: 0, hasDiscountPercent: false });
});

it('takes exactly the typed amount off, whatever the percent', () => {
  const row = discountByValue(service(118, 3), 20);
  expect(sumAmounts([rowAmounts(row, terms)]).total).toBe(334);
});

it('keeps the typed discount when the quantity changes, even while its field is empty', () => {
  const typing = (row: DiscountedRow, ...quantities: (number | string)[]) =>
    quantities.reduce((latest, quantity) => followDiscount({ ...latest, quantity }), row);
  expect(typing(discountByValue(part(100), 10), '', 2)).toMatchObject({ discountValue: 10, discount: 5, hasDiscountValue: true });
  expect(typing(discountByPercent(part(100), 10), '', 2)).toMatchObject({ discountValue: 20, discount: 10, hasDiscountPercent: true });
});

it('spreads a fixed amount before tax over rates with and without it', () => {
  const rows = [service(118), part(100)];
  const price = () => sumAmounts(rows.map((row) => rowAmounts(row, terms))).price;
  const percent = percentOfAmount(20, price());
  const discounted = rows.map((row) => fixedAmountDiscount(row, percent, terms));
  expect(discounted).toMatchObject(
    [1, 2].map(() => ({ discount: 10, discountValue: 10, hasDiscountPercent: true, hasDiscountValue: true })),
  );
  expect(discounted.map((row) => sumAmounts([rowAmounts(row, terms)]).total)).toEqual([106.2, 106.2]);
});

it.each([
  [20, 3000, 0.6667],
  [500, 123456.78, 0.405],
  [33.33, 250000, 0.013332],
  [5, 0, 500],
])('takes %d off a price of %d as %d percent', (amount, price, percent) => expect(percentOfAmount(amount, price)).toBe(percent));

it('restores the previous discounts of the rows when the discount of the order is removed', () => {
  const row = discountByOrder(part(100), 15);
  expect(row).toMatchObject({ discountValue: 15, hasDiscountPercent: true, hasDiscountValue: true });
  expect(discountByOrder(row, 0)).toMatchObject({ discount: 0, discountValue: 0, hasDiscountPercent: false, hasDiscountValue: false });
});

it.each([
  [150, 20, 'aboveHundred'],
  [16, 15, 'aboveLimit'],
  [1, 0, 'aboveLimit'],
  [100, null, undefined],
  [-1, undefined, 'negative'],
  ['', 0, undefined],
])('checks %s percent against the limit %s: %s', (percent, limit, refused) => expect(refusedPercent(percent, limit)).toBe(refused));
