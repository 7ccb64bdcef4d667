/*
 * Tests whether a code is refused, first for the value and customer of an order, then for the rows
 * of a cart. Each case names only the conditions that matter to it, and the rest comes from an
 * active code and a shared use. A missing last entry means that the code is accepted. The order of
 * the checks counts, as the first reason found is the one returned.
 */
import { expect, it } from 'vitest';
import { refusedCode, refusedForCart, type CartRefusal, type CodeConditions, type CodeRefusal, type CodeUse } from './checks';

/**
 * In UTC this is still a Sunday, but a garage four or more hours ahead already has Monday. The
 * weekday is passed in, so the checks don't derive it from the time.
 */
const USE: CodeUse = { time: '2024-03-31T20:00:00', weekday: 'MONDAY', customer_id: 7, value: 300 };

// Dates are compared by their first 19 characters, so the "Z" has no effect and an equal second is
// still valid. `isKept` skips the status, dates, weekdays, uses and customer, but not the minimum.
it.each<[string, CodeConditions, Partial<CodeUse>, CodeRefusal?]>([
  ['inactive', { status: false }, {}, 'inactive'],
  ['starts in a second', { valid_from: '2024-03-31T20:00:01' }, {}, 'early'],
  ['starts now', { valid_from: '2024-03-31T20:00:00' }, {}],
  ['in its last second', { valid_till: '2024-03-31T20:00:00Z' }, {}],
  ['ended a second ago', { valid_till: '2024-03-31T19:59:59' }, {}, 'expired'],
  ['without an end', { valid_till: null }, {}],
  ['on other days', { applicable_days: ['SUNDAY'] }, {}, 'weekday'],
  ['on this day', { applicable_days: ['SUNDAY', 'MONDAY'] }, {}],
  ['on any day', { applicable_days: [] }, {}],
  ['the order is a cent too small', { minimum_order_amount: 500 }, { value: 499.99 }, 'minimum'],
  ['the order is large enough', { minimum_order_amount: 500 }, { value: 500 }],
  ['used up', { max_usage_count: 10, used_count: 10 }, {}, 'uses'],
  ['one use left', { max_usage_count: 10, used_count: 9 }, {}],
  ['used up, without limit', { max_usage_count: 10, used_count: 10, unlimited: true }, {}],
  [
    'already used by a stored order, although it has expired for others',
    { status: false, valid_till: '2024-01-01T00:00:00', max_usage_count: 10, used_count: 10, customer_ids: [8] },
    { isKept: true },
  ],
  ['already used by a stored order that is now too small', { minimum_order_amount: 500 }, { isKept: true }, 'minimum'],
  ['500 off 300', { discount_type: 'AMOUNT', discount_value: 500 }, {}, 'value'],
  ['60 percent off 50', { discount_type: 'PERCENTAGE', discount_value: 60 }, { value: 50 }],
  ['cashback only, and the order is too small', { is_discount_in_loyalty: true, loyalty_minimum_order_amount: 301 }, {}, 'cashbackMinimum'],
  ['cashback and a discount', { is_discount_in_loyalty: true, loyalty_minimum_order_amount: 301, discount_value: 5 }, {}],
  ['for another customer', { assigned_to_user: 8 }, {}, 'customer'],
  ['for several customers, including this one', { assigned_to_user: 8, customer_ids: [8, 7] }, {}],
  ['for certain customers, while none is chosen', { customer_ids: [8] }, { customer_id: undefined }, 'customer'],
])('accepts or refuses a code: %s', (_, code, use, refusal) => {
  // Without this default, codes that set no status would be refused as inactive, unless they are
  // kept.
  expect(refusedCode({ status: true, ...code }, { ...USE, ...use })).toBe(refusal);
});

// The value of 300 in `USE` lets an amount of 101 pass the checks for orders. It is refused
// because the rows that it applies to cost only 100.
it.each<[string, CodeConditions, CartRefusal?]>([
  ['it is for another part', { applicable_for: 'PART', parts_list: [2] }, 'items'],
  ['it is for a service with the same id as the part', { applicable_for: 'SERVICE', services_list: [1] }, 'items'],
  ['it is for several items, including this part', { applicable_for: 'ALL', services_list: [9], parts_list: [1] }],
  [
    'its amount exceeds the price of its part',
    { applicable_for: 'PART', parts_list: [1], discount_type: 'AMOUNT', discount_value: 101 },
    'value',
  ],
  ['its amount exceeds the price of the cart', { discount_type: 'AMOUNT', discount_value: 101 }, 'value'],
  ['its amount equals the price of its part', { applicable_for: 'PART', parts_list: [1], discount_type: 'AMOUNT', discount_value: 100 }],
])('accepts or refuses a code for a cart with one part: %s', (_, code, refusal) => {
  // The `part` member marks the row as a part, so its id 1 is looked up in `parts_list` and not in
  // `services_list`.
  const rows = [{ part: { part_id: 1, part_display_name: 'Filter', mrp: 100 }, quantity: 1, discount: 0 }];
  const terms = { isGstActive: true, serviceTaxInclusive: false, partTaxInclusive: false };
  expect(refusedForCart({ status: true, ...code }, USE, rows, terms)).toBe(refusal);
});
