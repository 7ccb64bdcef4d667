import { expect, it } from 'vitest';
import { sendUtcDate } from '#core/words/dates';
import type { DiscountCode } from '#backend/discounts';
import { codeError, usageError } from './code-errors';
import {
  mergedDays,
  newCode,
  storedCode,
  withFree,
  withKind,
  withLifetime,
  withUnlimited,
  type CodeForm,
  type CodeNames,
} from './code-form';
import { codeRequest } from './code-request';

const today = '2025-06-10';
const garage = { garage_id: 3, group_id: 8 };
const items = (...ids: number[]) => ids.map((id) => ({ id, name: `#${id}` }));
const base: CodeForm = { ...newCode(today), discount_code: 'SUMMER10', promotion_name: 'Summer', life_time: true, unlimited: true };
const fixed: CodeForm = { ...base, discount_value: '15' };
const rule: CodeForm = {
  ...withKind(fixed, 'CONDITION'),
  buy: { type: 'PART_CATEGORY', number: 'Oil', name: 'Oil', quantity: 2 },
  get: { type: 'PART', number: 'P-7', name: 'Oil filter', quantity: 1 },
  rule_discount: '50',
};
const loyalty: CodeForm = { ...withKind(fixed, 'LOYALTY'), loyalty_discount_value: '5', loyalty_validity: '30' };
const coupon: CodeForm = { ...fixed, kind: 'COUPON', promotion_name: '' };

it.each<[CodeForm, Partial<CodeForm>, string | undefined]>([
  [fixed, {}, undefined],
  [fixed, { discount_code: '' }, 'Please provide discount code'],
  [fixed, { discount_code: 'SUMMER-10' }, 'A promotion code can only contain letters and digits.'],
  [fixed, { discount_code: 'SUMMER 10' }, 'A promotion code can only contain letters and digits.'],
  [fixed, { discount_code: 'صيف10' }, undefined],
  [fixed, { valid_from: '2025-06-09T00:00:00' }, "A discount code can't start before today"],
  [fixed, { life_time: false }, 'Please provide discount validity date'],
  [fixed, { life_time: false, valid_till: '2025-06-10T00:00:00' }, undefined],
  [
    fixed,
    { life_time: false, valid_from: '2025-07-01T00:00:00', valid_till: '2025-06-30T00:00:00' },
    'From date cannot be greater than to date',
  ],
  [fixed, { unlimited: false, max_usage_count: '0' }, 'Please provide discount usage count'],
  [fixed, { unlimited: false, max_usage_count: '-2' }, 'Maximum usage count cannot be negative'],
  [fixed, { unlimited: false, max_usage_count: '2.5' }, 'Please enter a whole number'],
  [fixed, { is_customer_selection_checked: true }, 'Please select customer'],
  [fixed, { promotion_name: ' ' }, 'Please enter promotion name'],
  [fixed, { applicable_for: 'SERVICE' }, 'Please select service to continue'],
  [fixed, { applicable_for: 'ALL', services: items(1, 2) }, 'Please select service and part to continue'],
  [fixed, { minimum_order_amount: '-1' }, 'Minimum discount amount cannot be negative'],
  [fixed, { max_discount: '0' }, 'Max discount amount cannot be negative or zero'],
  [fixed, { max_discount: '0', discount_type: 'AMOUNT' }, undefined],
  [fixed, { discount_value: '' }, 'Please enter a valid discount'],
  [fixed, { discount_value: '120' }, 'Discount value cannot be greater than 100'],
  [fixed, { discount_value: '120', discount_type: 'AMOUNT' }, undefined],
  [rule, {}, undefined],
  [rule, { buy: { ...rule.buy, number: '' } }, 'Please select what is to be bought'],
  [rule, { get: { ...rule.get, number: '' } }, 'Please select what the customer gets'],
  [rule, { rule_discount: '' }, 'Please enter discount'],
  [rule, { rule_discount: '-50' }, 'Please enter discount'],
  [rule, { rule_discount: '150' }, 'Discount should not be greater than 100'],
  [loyalty, { applicable_for: 'PART', discount_value: '900' }, undefined],
  [loyalty, { loyalty_discount_value: '' }, 'Loyalty cashback value cannot be negative or empty'],
  [loyalty, { loyalty_discount_value: '-1' }, 'Loyalty cashback value cannot be negative or empty'],
  [
    loyalty,
    { loyalty_discount_value: '110', loyalty_discount_type: 'PERCENTAGE' },
    'Loyalty cashback percentage cannot be greater than 100',
  ],
  [loyalty, { loyalty_validity: '-1' }, 'Please enter for how many days the cashback is valid'],
  [loyalty, { loyalty_validity: '0.5' }, 'Please enter a whole number'],
  [loyalty, { max_cashback: '0' }, 'Max cashback amount cannot be negative or zero'],
  [coupon, { discount_value: '', loyalty_discount_value: '5' }, undefined],
  [coupon, { loyalty_discount_value: '-5' }, 'Loyalty cashback value cannot be negative or empty'],
])('finds the first error in a new code (%#)', (form, typed, message) => {
  expect(codeError({ ...form, ...typed }, today)?.message).toBe(message);
});

it('accepts a stored code that started in the past, but no maximum below the number of its uses', () => {
  const stored = { ...fixed, valid_from: '2025-05-01T00:00:00', unlimited: false, max_usage_count: 6, used_count: 5 };
  expect(codeError(stored)).toBeUndefined();
  expect(usageError({ ...stored, max_usage_count: 5 })).toContain('You have consumed 5,');
  expect(withUnlimited({ ...stored, unlimited: true, used_count: 7, max_usage_count: 3 }, false).max_usage_count).toBe(8);
});

const NO_DISCOUNT = { discount_value: null, minimum_order_amount: null, max_discount: null, applicable_for: null };
const NO_CASHBACK = { is_discount_in_loyalty: false, loyalty_discount_type: null, loyalty_discount_value: null, max_cashback: null };
const typed = { minimum_order_amount: '', applicable_for: 'SERVICE', services: items(4, 5), parts: items(6) } as const;

it.each<[string, CodeForm, Partial<DiscountCode>]>([
  [
    'a fixed discount',
    { ...fixed, ...typed, loyalty_discount_value: '5' },
    {
      type: 'PROMOTION',
      discount_value: 15,
      minimum_order_amount: 0,
      max_discount: null,
      promotion_rule: null,
      applicable_for: 'SERVICE',
      services_list: [4, 5],
      parts_list: [],
      ...NO_CASHBACK,
    },
  ],
  ['an amount', { ...fixed, discount_type: 'AMOUNT', max_discount: '10' }, { discount_value: 15, max_discount: null }],
  ['a discount on everything', { ...fixed, ...typed, applicable_for: 'NONE' }, { applicable_for: null, services_list: [], parts_list: [] }],
  [
    'buy and get',
    { ...rule, ...typed },
    {
      type: 'PROMOTION',
      services_list: [],
      ...NO_DISCOUNT,
      ...NO_CASHBACK,
      promotion_rule: {
        buy_type: 'PART_CATEGORY',
        buy_item_number: 'Oil',
        buy_quantity: 2,
        get_type: 'PART',
        get_item_number: 'P-7',
        get_quantity: 1,
        discount: 50,
      },
    },
  ],
  [
    'a cashback',
    { ...loyalty, ...typed },
    {
      type: 'LOYALTY',
      services_list: [],
      promotion_rule: null,
      ...NO_DISCOUNT,
      is_discount_in_loyalty: true,
      loyalty_discount_type: 'AMOUNT',
      loyalty_discount_value: 5,
      loyalty_validity: 30,
    },
  ],
  [
    'an older code with both',
    { ...coupon, loyalty_discount_value: '5' },
    { type: 'COUPON', discount_value: 15, loyalty_discount_value: 5, is_discount_in_loyalty: true },
  ],
])('sends %s without the values entered for other kinds', (_kind, form, sent) => {
  expect(codeRequest(form, garage)).toMatchObject(sent);
});

it('sends whole days, the chosen customers, and null if there is no limit', () => {
  const limited = {
    ...fixed,
    discount_code: 'summer10 ',
    is_customer_selection_checked: true,
    customers: items(11, 12),
    max_usage_count: '3',
  };
  const request = codeRequest(withLifetime(limited, true, today), garage);
  expect(request).toMatchObject({
    discount_code: 'SUMMER10',
    max_usage_count: null,
    garage_id: [3],
    group_id: 8,
    customer_ids: [11, 12],
    assigned_to_user: 11,
    valid_from: '2025-06-10T00:00:00',
    valid_till: '2045-01-01T23:59:59',
  });
});

it('sends an unchanged code as it was loaded', () => {
  const zone = 'Asia/Dubai';
  const stored: DiscountCode = {
    ...codeRequest({ ...rule, customers: items(9), is_customer_selection_checked: true, applicable_days: ['MONDAY'] }, garage),
    valid_from: '2025-06-09T20:00:00',
    valid_till: '2025-07-01T19:59:59',
    life_time: false,
  };
  const names: CodeNames = { customers: items(9), services: [], parts: items(7), buy: 'Oil', get: 'Oil filter' };
  const form = storedCode(stored, names, zone);
  expect([form.valid_from, form.valid_till]).toEqual(['2025-06-10T00:00:00', '2025-07-01T00:00:00']);
  const { valid_from, valid_till, ...rest } = codeRequest(form, garage);
  expect({ ...rest, valid_from: sendUtcDate(valid_from, zone), valid_till: sendUtcDate(valid_till, zone) }).toEqual(stored);
});

it('clears the rule when another kind is chosen, and takes 100 percent off a free item', () => {
  const free = withFree(rule, true);
  expect(codeRequest(free, garage).promotion_rule?.discount).toBe(100);
  expect(withKind(free, 'FIXED')).toMatchObject({ rule_discount: 0, isFree: false, buy: { number: '' }, get: { number: '' } });
  expect(codeRequest({ ...rule, buy: { ...rule.buy, type: 'PART', number: '0' } }, garage).promotion_rule?.buy_quantity).toBe(0);
});

it.each<[string, DiscountCode['applicable_days'], DiscountCode['applicable_days'], DiscountCode['applicable_days']]>([
  ['each has added a day', ['FRIDAY', 'TUESDAY'], ['FRIDAY', 'MONDAY'], ['MONDAY', 'TUESDAY', 'FRIDAY']],
  ['this user has chosen all days', [], ['FRIDAY', 'MONDAY'], undefined],
  ['the colleague has chosen all days', ['FRIDAY', 'MONDAY'], [], undefined],
])('merges the days that two users have chosen, unless one has chosen all: %s', (_, mine, stored, merged) =>
  expect(mergedDays(mine!, stored!, ['FRIDAY'])).toEqual(merged),
);
