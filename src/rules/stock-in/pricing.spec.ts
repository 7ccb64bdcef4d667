/*
 * Checks how the price of a purchase line moves between its forms: with and without tax, in the
 * vendor's currency, before and after a discount, and as the base of a selling price. The
 * functions return lines that are passed on to the next one, so many tests chain two steps and
 * then read the result through `netPrice` or `unitCost`. What a price includes depends on its
 * basis together with the terms, which is why the same line is often read under both taxed and
 * untaxed terms.
 */
import { describe, expect, it } from 'vitest';
import type { Amount } from '#rules/money/rounding';
import { applyDiscount, withForeignPriceBefore, type DiscountKind } from './discount';
import {
  foreignPrice,
  inverseRate,
  lineAmounts,
  netPrice,
  sumOf,
  unitCost,
  withForeignPrice,
  withPrice,
  withPurchaseTax,
  type PurchaseLine,
} from './pricing';
import { isSoldBelowCost, withMargin, withSellingPrice, type SoldLine } from './selling-price';

const taxed = { isTaxed: true };
const untaxed = { isTaxed: false };
const tax = (total_value: number) => ({ total_value });
/**
 * The basis is `net` unless a test overrides it, so with taxed terms the rate is added on top of
 * `price`.
 */
const line = (price: Amount, rate?: number, more: Partial<SoldLine> = {}): SoldLine => ({
  quantity: 1,
  price,
  basis: 'net',
  purchaseTax: rate === undefined ? undefined : tax(rate),
  sellingPrice: undefined,
  ...more,
});
const sum = (lines: PurchaseLine[], terms = taxed) => sumOf(lines.map((purchaseLine) => lineAmounts(purchaseLine, terms)));

describe('The price of purchased parts', () => {
  it.each([
    ['a part with tax', line('100', 18, { quantity: '3' }), 118, { total: 354, tax: 54 }],
    ['a rate of three decimals', line(10_000, 8.875), 10_887.5, { total: 10_887.5, tax: 887.5 }],
    ['parts of a cent in the unit price', line(50.555, 10, { quantity: 100 }), 55.6105, { total: 5561.05, tax: 505.55 }],
    ['no rate', line(100), 100, { total: 100, tax: 0 }],
    ['no price yet', line('', 18), 0, { total: 0, tax: 0 }],
    ['a price that includes tax', line(118, 18, { basis: 'gross', quantity: 2 }), 118, { total: 236, tax: 36 }],
  ])('is calculated with tax: %s', (_case, soldLine, cost, amounts) => {
    // The unit cost must keep parts of a cent: 50.555 plus 10% is 55.6105, and 100 units cost
    // 5561.05. A unit cost rounded to 55.61 would give 5561.
    expect(unitCost(soldLine, taxed)).toBe(cost);
    expect(sum([soldLine])).toEqual(amounts);
  });

  it('is rounded in the total after each line', () => {
    // Each 0.004 is rounded away before the next is added. Rounding only at the end would turn
    // 0.012 into 0.01.
    expect(sum([line(0.004, 0), line(0.004, 0), line(0.004, 0)]).total).toBe(0);
  });

  it('does not change when tax is removed and added again', () => {
    for (const price of [10, 33.33, 99.99, 100, 100.01]) {
      const stored = line(price, 18, { basis: 'gross' });
      expect(unitCost(stored, taxed)).toBe(price);
      // Takes the tax out and stores the result as a net price, which adds the tax again. This
      // only returns the same price because `netPrice` doesn't round.
      expect(unitCost(withPrice(stored, netPrice(stored, taxed), taxed), taxed)).toBe(price);
    }
  });

  it('is the net price without tax, and does not change when tax is switched off and on again', () => {
    const typedTaxed = line(100, 18, { quantity: 3 });
    expect(sum([typedTaxed], untaxed)).toEqual({ total: 300, tax: 0 });

    // Under untaxed terms the typed 118 gets the basis `untaxed`, meaning everything that has to
    // be paid. Once tax is switched on, 118 already includes it: 100 net plus 18 for each unit, so
    // three units still cost 354, of which 54 is tax.
    const typedUntaxed = withPrice(typedTaxed, 118, untaxed);
    expect(sum([typedUntaxed], untaxed)).toEqual({ total: 354, tax: 0 });
    expect(netPrice(typedUntaxed, taxed)).toBeCloseTo(100, 10);
    expect(sum([typedUntaxed], taxed)).toEqual({ total: 354, tax: 54 });
  });

  it('keeps its amount without tax if the tax changes', () => {
    const input = line(118, 18, { basis: 'gross' });
    // The gross price of 118 holds 100 net at 18%. That net price is kept, and the new rate is
    // applied to it.
    expect(unitCost(withPurchaseTax(input, tax(0), taxed), taxed)).toBe(100);
    expect(unitCost(withPurchaseTax(input, tax(28), taxed), taxed)).toBe(128);
  });
});

describe("Prices in the vendor's currency", () => {
  it.each([
    ['exchange rate 3.75', '75', { isTaxed: true, conversionRate: 3.75 }, 20],
    ['not rounded', '33.333', { isTaxed: false, conversionRate: 3 }, 11.111],
    ['empty', '', { isTaxed: true, conversionRate: 3 }, 0],
    ['a negative price is ignored', '-3', { isTaxed: true, conversionRate: 3 }, 5],
    ['ignored without an exchange rate', '75', { isTaxed: true }, 5],
  ])('are converted: %s', (_case, typed, terms, net) => {
    // The line starts at 5, so a result of 5 shows that the typed price was ignored. An empty
    // price isn't ignored but counts as 0.
    expect(netPrice(withForeignPrice(line(5, 18), typed, terms), terms)).toBeCloseTo(net, 10);
  });

  it('stay as typed until the price, the exchange rate or the tax changes', () => {
    const terms = { isTaxed: false, conversionRate: 3 };
    const typed = withForeignPrice(line(0, 25), '33.', terms);
    // The typed string comes back with its trailing dot, because a recalculated number would
    // change the user's input.
    expect(foreignPrice(typed, terms)).toBe('33.');
    expect(foreignPrice(typed, { ...terms, conversionRate: 4 })).toBe(44);
    // The price in the garage's currency is 33 / 3 = 11. With tax switched on, it includes 25%, so
    // the net price is 8.8, and 8.8 * 3 = 26.4.
    expect(foreignPrice(typed, { ...terms, isTaxed: true })).toBe(26.4);
    // `withPrice` drops the typed foreign price, so the result is calculated: 12.34567 without 25%
    // tax, times 4, rounded to four decimals.
    expect(foreignPrice(withPrice(typed, 12.34567, terms), { isTaxed: true, conversionRate: 4 })).toBe(39.5061);
    expect(foreignPrice(line(12.34567), { isTaxed: true, conversionRate: 4 })).toBe(49.3827);
  });

  it('use an exchange rate that can be shown the other way round', () => expect([3, 80].map(inverseRate)).toEqual([0.3333, 0.0125]));
});

describe('Selling prices', () => {
  it.each([
    [20, untaxed, 120],
    [20, taxed, 141.6],
    [0, taxed, 100],
    ['0', taxed, 100],
    [-10, untaxed, 90],
  ])('are calculated from a margin of %s percent', (margin, terms, price) => {
    // With 20 percent, 100 becomes 120, and the sales tax of 18% makes it 141.6 in a taxed
    // purchase. The purchase tax of 5% has no effect on these results.
    expect(withMargin(line(100, 5, { sellingTax: tax(18) }), margin, terms).sellingPrice).toBe(price);
  });

  it('stay the same without a margin', () => {
    const sold = { sellingPrice: 280, soldBefore: { sellingPrice: 280 } };
    const [began, now] = [line(100, 5, sold), line(160, 5, sold)];
    expect(withMargin(now, undefined, untaxed).sellingPrice).toBe(280);
    // Clearing the margin must bring back 280 from `soldBefore`, not keep the price calculated
    // from 20 percent.
    expect(withMargin(withMargin(began, '20', untaxed), '', untaxed)).toMatchObject({ margin: '', sellingPrice: 280 });
  });

  it('lose their tax when the user types another price, and get it back with the initial price', () => {
    const soldBefore = { sellingPrice: 150, sellingTax: tax(18) };
    const began = line(100, 18, { ...soldBefore, soldBefore });
    const other = withSellingPrice(began, '15', taxed);
    expect(other.sellingTax).toBeUndefined();
    // The initial price is recognized although it is now the string '150' and was the number 150.
    expect(withSellingPrice(other, '150', taxed).sellingTax).toEqual(tax(18));
    expect(withSellingPrice(began, '15', untaxed).sellingTax).toEqual(tax(18));
  });

  // With tax, the cost is 80 * 1.18 = 94.4, which is more than 90. Without tax it is 80.
  it.each([
    ['the cost includes paid tax', line(80, 18, { sellingPrice: '90' }), taxed, true],
    ['no tax was paid', line(80, 18, { sellingPrice: '90' }), untaxed, false],
    ['no selling price', line(80), untaxed, true],
  ])('are compared with the cost: %s', (_case, soldLine, terms, isBelow) => expect(isSoldBelowCost(soldLine, terms)).toBe(isBelow));
});

describe("The vendor's discount", () => {
  it.each<[string, Amount, Amount, DiscountKind | undefined, number, boolean]>([
    ['by a percentage', 200, 10, 'PERCENTAGE', 180, false],
    ['by 100 %', 200, 100, 'PERCENTAGE', 0, false],
    ['not by more than 100 %', 200, 101, 'PERCENTAGE', 200, true],
    ['by an amount', 50, 20, 'AMOUNT', 30, false],
    ['not by more than the price', 50, 60, 'AMOUNT', 50, true],
    ['not by a negative discount', 50, -5, 'AMOUNT', 50, true],
    ['not if the price is negative', -50, 5, 'AMOUNT', 7, true],
    ['not without a price before discount', undefined, 5, 'AMOUNT', 7, false],
    ['not if discounts are switched off', 50, 20, undefined, 50, false],
  ])('reduces the price: %s', (_case, priceBefore, discount, kind, price, isRefused) => {
    // The line starts with a price of 7, so 7 in the result means that the price wasn't touched.
    // The other refused discounts set it back to the full price before discount.
    const after = applyDiscount({ ...line(7, 18), priceBefore, discount }, kind, taxed);
    expect([netPrice(after.line, taxed), !!after.objection]).toEqual([price, isRefused]);
  });

  it("is taken off the converted price if the user types a price in the vendor's currency", () => {
    expect(withForeignPriceBefore(line(0), 100, { isTaxed: true, conversionRate: 4 })).toMatchObject({ priceBefore: 25 });
  });
});
