/*
 * Exercises the functions that keep the purchase price, margin and selling price of a part
 * consistent. Each case feeds a set of fields through one or more of them, and the object that one
 * returns can be the input of the next. Where a tax changes nothing, `toBe` demands the very same
 * object.
 */
import { expect, it, test } from 'vitest';
import { enterMargin, enterPriceWithoutTax, enterPurchasePrice, enterPurchaseTax, isPriceDerived, type PartPrices } from './part-prices';

const NONE: PartPrices = { purchase_price: '', purchase_price_tax: '', margin: '', mrp: '' };

// The tie 0.125 is exact in binary and rounds up, while 1.005 is stored slightly below its decimal
// value and becomes 1.00.
test.each([
  ['118', 18, '100.00'],
  ['100', 18, '84.75'],
  ['250', 28, '195.31'],
  ['99.999', 0, '100.00'],
  ['1.005', 0, '1.00'],
  ['0.125', 0, '0.13'],
  ['', 18, ''],
])('a purchase price of %s at %i percent is %s without tax', (typed, tax, without) =>
  expect(enterPurchasePrice(NONE, typed, tax).purchase_price_tax).toBe(without),
);

test.each([
  ['100', 18, '118.00'],
  ['84.75', 18, '100.00'],
  ['195.31', 28, '250.00'],
  ['', 18, ''],
])('a price of %s without tax is, with %i percent tax, %s', (typed, tax, price) =>
  expect(enterPriceWithoutTax(NONE, typed, tax).purchase_price).toBe(price),
);

test('choosing a purchase tax keeps the price without tax', () => {
  const typed = enterPurchasePrice(NONE, '100', 0);
  // 100 / 1.18 is 84.75, which differs from the kept 100.00, so the price with tax is
  // recalculated.
  expect(enterPurchaseTax(typed, 18)).toMatchObject({ purchase_price: '118.00', purchase_price_tax: '100.00' });
  // 8.47 with tax would be 9.99
  const ten = enterPurchasePrice(NONE, '10', 18);
  expect(enterPurchaseTax(ten, 18)).toBe(ten);
  const unknown = { ...NONE, purchase_price: '100' };
  expect(enterPurchaseTax(unknown, 18)).toBe(unknown);
});

test.each([
  ['118', '20', '141.60'],
  ['99.99', '33', '132.99'],
  ['100', '99', '199.00'],
  ['100', '-10', '90.00'],
])('a purchase price of %s and a margin of %s percent result in the selling price %s', (purchase_price, margin, mrp) =>
  expect(enterMargin({ ...NONE, purchase_price }, margin, '')).toMatchObject({ margin, mrp }),
);

it('updates the selling price with the purchase price if there is a margin', () => {
  const prices = enterMargin(enterPurchasePrice(NONE, '100', 18), '20', '');
  expect(enterPurchasePrice(prices, '200', 18).mrp).toBe('240.00');
  expect(enterPriceWithoutTax(prices, '200', 18).mrp).toBe('283.20');
  // 100 at 18 percent left 84.75 without tax. At 0 percent that is also the price with tax, and
  // 84.75 * 1.2 is 101.70.
  expect(enterPurchaseTax(prices, 0).mrp).toBe('101.70');
});

it('restores the stored selling price when the margin is removed, but keeps a typed one', () => {
  const prices = enterMargin({ ...NONE, purchase_price: '100' }, '20', '150');
  expect(enterMargin(prices, '', '150').mrp).toBe('150');
  expect(enterMargin(prices, '', '').mrp).toBe('');
  const typed = { ...NONE, mrp: '75' };
  expect(enterPriceWithoutTax(typed, '50', 18).mrp).toBe('75');
  // A margin of 0 counts as none. As there was none before either, nothing is given up, and the
  // empty stored price doesn't replace 75.
  expect(enterMargin(typed, '0', '').mrp).toBe('75');
  // a margin has no effect without a purchase price, or if that is 0
  expect(isPriceDerived({ ...typed, margin: '20' })).toBe(false);
  expect(enterMargin({ ...typed, purchase_price: '0' }, '20', '').mrp).toBe('75');
});
