import { expect, it } from 'vitest';
import { refusedCode, refusedForCart, type CartRefusal, type CodeConditions, type CodeRefusal, type CodeUse } from './checks';

const USE: CodeUse = { time: '2024-03-31T20:00:00', weekday: 'MONDAY', customer_id: 7, value: 300 };

it.each<[string, CodeConditions, Partial<CodeUse>, CodeRefusal?]>([
  ['inactive', { status: false }, {}, 'inactive'],
  ['begins in a second', { valid_from: '2024-03-31T20:00:01' }, {}, 'early'],
  ['begins now', { valid_from: '2024-03-31T20:00:00' }, {}],
  ['in its last second', { valid_till: '2024-03-31T20:00:00Z' }, {}],
  ['ended a second ago', { valid_till: '2024-03-31T19:59:59' }, {}, 'expired'],
  ['for ever', { valid_till: null }, {}],
  ['on other days', { applicable_days: ['SUNDAY'] }, {}, 'weekday'],
  ['on this day', { applicable_days: ['SUNDAY', 'MONDAY'] }, {}],
  ['on any day', { applicable_days: [] }, {}],
  ['order a cent too small', { minimum_order_amount: 500 }, { value: 499.99 }, 'minimum'],
  ['order large enough', { minimum_order_amount: 500 }, { value: 500 }],
  ['used up', { max_usage_count: 10, used_count: 10 }, {}, 'uses'],
  ['one use left', { max_usage_count: 10, used_count: 9 }, {}],
  ['used up, without limit', { max_usage_count: 10, used_count: 10, unlimited: true }, {}],
  [
    'kept by a stored order, though it ended for everybody',
    { status: false, valid_till: '2024-01-01T00:00:00', max_usage_count: 10, used_count: 10, customer_ids: [8] },
    { isKept: true },
  ],
  ['kept by a stored order that became too small', { minimum_order_amount: 500 }, { isKept: true }, 'minimum'],
  ['500 off 300', { discount_type: 'AMOUNT', discount_value: 500 }, {}, 'value'],
  ['60 percent off 50', { discount_type: 'PERCENTAGE', discount_value: 60 }, { value: 50 }],
  ['cashback, order too small', { is_discount_in_loyalty: true, loyalty_minimum_order_amount: 301 }, {}, 'cashbackMinimum'],
  ['cashback beside a discount', { is_discount_in_loyalty: true, loyalty_minimum_order_amount: 301, discount_value: 5 }, {}],
  ['for somebody else', { assigned_to_user: 8 }, {}, 'customer'],
  ['for the second of its customers', { assigned_to_user: 8, customer_ids: [8, 7] }, {}],
  ['for somebody, nobody chosen', { customer_ids: [8] }, { customer_id: undefined }, 'customer'],
])('%s', (_, code, use, refusal) => {
  expect(refusedCode({ status: true, ...code }, { ...USE, ...use })).toBe(refusal);
});

it.each<[string, CodeConditions, CartRefusal?]>([
  ['names another part', { applicable_for: 'PART', parts_list: [2] }, 'items'],
  ['names a service with the id of the part', { applicable_for: 'SERVICE', services_list: [1] }, 'items'],
  ['names a part that is here', { applicable_for: 'ALL', services_list: [9], parts_list: [1] }],
  ['takes more than its part costs', { applicable_for: 'PART', parts_list: [1], discount_type: 'AMOUNT', discount_value: 101 }, 'value'],
  ['takes more than all of it costs', { discount_type: 'AMOUNT', discount_value: 101 }, 'value'],
  ['takes what its part costs', { applicable_for: 'PART', parts_list: [1], discount_type: 'AMOUNT', discount_value: 100 }],
])('on a cart with one part: %s', (_, code, refusal) => {
  const rows = [{ part: { part_id: 1, part_display_name: 'Filter', mrp: 100 }, quantity: 1, discount: 0 }];
  const terms = { isGstActive: true, serviceTaxInclusive: false, partTaxInclusive: false };
  expect(refusedForCart({ status: true, ...code }, USE, rows, terms)).toBe(refusal);
});
