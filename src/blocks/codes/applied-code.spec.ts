import { expect, it } from 'vitest';
import type { DiscountCode } from '#backend/discounts';
import { discountByPercent } from '#rules/money/discount';
import { rowAmounts, type RateTerms } from '#rules/money/line';
import { totalsOf } from '#rules/money/totals';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { AppliedCode } from './applied-code';
import type { CodeDiscount } from '#rules/codes/spread';

const INCLUSIVE: RateTerms = { isGstActive: true, serviceTaxInclusive: true, partTaxInclusive: true };
const GST = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const part = (part_id: number, mrp: number, more: Partial<PartLineItem> = {}): PartLineItem => ({
  quantity: 1,
  discount: 0,
  part: { part_id, part_display_name: 'Filter', mrp },
  ...more,
});
const service = (service_id: number, price: number): ServiceLineItem => ({
  quantity: 1,
  discount: 7,
  service: { service_id, service_display_name: 'Wash', price },
});
/** 2 × 118 including 18 % tax, and 100 without tax. */
const COUNTER = [part(1, 118, { quantity: 2, tax_category: GST }), part(2, 100)];

const amount = (discount_value: number, more: CodeDiscount = {}): CodeDiscount => ({ discount_type: 'AMOUNT', discount_value, ...more });
const percent = (discount_value: number, more: CodeDiscount = {}): CodeDiscount => ({
  ...amount(discount_value, more),
  discount_type: 'PERCENTAGE',
});

/** Applies a code as in a counter sale, where it replaces all other discounts. */
function spreadCode(code: CodeDiscount, rows: readonly (PartLineItem | ServiceLineItem)[]) {
  const applied = new AppliedCode({
    services: () => rows.filter((row) => 'service' in row),
    parts: () => rows.filter((row) => 'part' in row),
    terms: () => INCLUSIVE,
    kept: (row) => discountByPercent(row, 0),
    value: () => 0,
    total: () => 0,
    customerId: () => undefined,
    change: () => undefined,
    clearDiscounts: () => undefined,
  });
  applied.apply(code as DiscountCode);
  return rows.map((row) => applied.discounted(row));
}

it.each<[string, CodeDiscount, (PartLineItem | ServiceLineItem)[], number[], number]>([
  ['10 % of 1000, at most 50', percent(10, { max_discount: 50 }), [service(1, 600), part(1, 400)], [5, 5], 50],
  ['50 off a counter sale', amount(50), COUNTER, [16.6667, 16.6667], 50],
  ['10 % off a counter sale, at most 15', percent(10, { max_discount: 15 }), COUNTER, [5, 5], 15],
  ['a maximum that only the price with tax would exceed', percent(10, { max_discount: 32 }), COUNTER, [10, 10], 30],
  [
    '20 off a listed service',
    amount(20, { applicable_for: 'SERVICE', services_list: [1] }),
    [service(1, 100), service(2, 50), part(1, 9)],
    [20, 7, 0],
    23.5,
  ],
  [
    'only parts, although the code also lists services',
    percent(10, { applicable_for: 'PART', services_list: [1], parts_list: [2] }),
    [service(1, 100), part(2, 100)],
    [7, 10],
    17,
  ],
  [
    'listed services and parts',
    percent(10, { applicable_for: 'ALL', services_list: [1], parts_list: [2] }),
    [service(1, 100), part(1, 100), part(2, 100)],
    [10, 0, 10],
    20,
  ],
  ['an amount above the price of the cart', amount(500), [part(1, 100)], [100], 100],
  ['an amount that needs a percent with five decimals', amount(99.99), [part(1, 7777.77), part(2, 23456.78)], [0.32013, 0.32013], 99.99],
  [
    'nothing off a part that a contract includes',
    amount(50),
    [part(1, 100, { by_contract: 'included', discount: 100 }), part(2, 100)],
    [100, 50],
    150,
  ],
  ['nothing for a code with cashback only', {}, [service(1, 100)], [7], 7],
  ['nothing off a free part', amount(50), [part(1, 0)], [0], 0],
])('calculates the discount: %s', (_, code, rows, percents, discount) => {
  const spread = spreadCode(code, rows);
  expect(spread.map((row) => row.discount)).toEqual(percents);
  expect(
    totalsOf(
      spread.map((row) => rowAmounts(row, INCLUSIVE)),
      [],
    ).order.discount,
  ).toBe(discount);
});
