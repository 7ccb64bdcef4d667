import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { toNumber, type Amount } from '#rules/money/rounding';
import { givesCashback, givesDiscount, isCapped, type CodeForm } from './code-form';

export interface CodeError {
  /** The field with the error. */
  field: string;
  message: string;
}
/** `today` is only passed for new codes, because a stored code may have started in the past. */
type Check = [isWrong: (form: CodeForm, today?: string) => unknown, field: string, message: string];

const isEmpty = (value: Amount) => value === '' || value === null || value === undefined;
const isNegative = (value: Amount) => toNumber(value) < 0;
/** Whether a maximum is invalid. It is optional, but 0 would take the whole discount away. */
const isInvalidMaximum = (value: Amount) => !isEmpty(value) && toNumber(value) <= 0;
const isFraction = (value: Amount) => !Number.isInteger(toNumber(value));
const dayOf = (time: string | null) => time?.slice(0, 10) ?? '';

/** Spaces and the ASCII characters that are neither letters nor digits. */
const SYMBOLS = /[\s!-/:-@[-`{-~]/;

const WHOLE_NUMBER = text('Please enter a whole number');

const VALIDITY: Check[] = [
  [({ discount_code }) => !discount_code.trim(), 'discount_code', text('Please provide discount code')],
  [
    ({ discount_code }) => SYMBOLS.test(discount_code.trim()),
    'discount_code',
    text('A promotion code can only contain letters and digits.'),
  ],
  [
    ({ valid_from }, today) => today && valid_from && dayOf(valid_from) < today,
    'validity',
    text("A discount code can't start before today"),
  ],
  [
    ({ valid_from, valid_till, life_time }) => !valid_from || !(valid_till || life_time),
    'validity',
    text('Please provide discount validity date'),
  ],
  [
    ({ valid_from, valid_till }) => valid_till && dayOf(valid_till) < dayOf(valid_from),
    'validity',
    text('From date cannot be greater than to date'),
  ],
  [({ max_usage_count, unlimited }) => !unlimited && !toNumber(max_usage_count), 'usage', text('Please provide discount usage count')],
  [({ max_usage_count, unlimited }) => !unlimited && isNegative(max_usage_count), 'usage', text('Maximum usage count cannot be negative')],
  [({ max_usage_count, unlimited }) => !unlimited && isFraction(max_usage_count), 'usage', WHOLE_NUMBER],
];

const CUSTOMERS: Check[] = [
  [
    ({ is_customer_selection_checked, customers }) => is_customer_selection_checked && !customers.length,
    'customers',
    text('Please select customer'),
  ],
];

const DISCOUNT: Check[] = [
  [({ applicable_for, services }) => applicable_for === 'SERVICE' && !services.length, 'items', text('Please select service to continue')],
  [({ applicable_for, parts }) => applicable_for === 'PART' && !parts.length, 'items', text('Please select part to continue')],
  [
    ({ applicable_for, services, parts }) => applicable_for === 'ALL' && !(services.length && parts.length),
    'items',
    text('Please select service and part to continue'),
  ],
  [
    ({ minimum_order_amount }) => isNegative(minimum_order_amount),
    'minimum_order_amount',
    text('Minimum discount amount cannot be negative'),
  ],
  [(form) => isCapped(form) && isInvalidMaximum(form.max_discount), 'max_discount', text('Max discount amount cannot be negative or zero')],
  [
    // an older code may give only a cashback
    (form) => isNegative(form.discount_value) || (isEmpty(form.discount_value) && !givesCashback(form)),
    'discount_value',
    text('Please enter a valid discount'),
  ],
  [
    ({ discount_type, discount_value }) => discount_type === 'PERCENTAGE' && toNumber(discount_value) > 100,
    'discount_value',
    text('Discount value cannot be greater than 100'),
  ],
];

const NAME: Check[] = [[({ promotion_name }) => !promotion_name.trim(), 'promotion_name', text('Please enter promotion name')]];

const RULE: Check[] = [
  [({ buy }) => !buy.number, 'buy', text('Please select what is to be bought')],
  [({ get }) => !get.number, 'get', text('Please select what the customer gets')],
  [({ rule_discount }) => toNumber(rule_discount) <= 0, 'rule_discount', text('Please enter discount')],
  [({ rule_discount }) => toNumber(rule_discount) > 100, 'rule_discount', text('Discount should not be greater than 100')],
];

const CASHBACK: Check[] = [
  [
    ({ loyalty_discount_value: value }) => isEmpty(value) || isNegative(value),
    'loyalty_discount_value',
    text('Loyalty cashback value cannot be negative or empty'),
  ],
  [
    ({ loyalty_validity }) => isNegative(loyalty_validity),
    'loyalty_validity',
    text('Please enter for how many days the cashback is valid'),
  ],
  [({ loyalty_validity }) => isFraction(loyalty_validity), 'loyalty_validity', WHOLE_NUMBER],
  [
    ({ loyalty_discount_type, loyalty_discount_value }) => loyalty_discount_type === 'PERCENTAGE' && toNumber(loyalty_discount_value) > 100,
    'loyalty_discount_value',
    text('Loyalty cashback percentage cannot be greater than 100'),
  ],
  [
    ({ loyalty_minimum_order_amount }) => isNegative(loyalty_minimum_order_amount),
    'loyalty_minimum_order_amount',
    text('Minimum order value for cashback cannot be negative'),
  ],
  [({ max_cashback }) => isInvalidMaximum(max_cashback), 'max_cashback', text('Max cashback amount cannot be negative or zero')],
];

/** The maximum must be higher than the number of uses so far. */
export function usageError({ unlimited, max_usage_count, used_count }: CodeForm): string | undefined {
  return used_count && !unlimited && toNumber(max_usage_count) <= used_count
    ? t('You have consumed {{count}}, please enter max usage count greater than consumed count', { count: used_count })
    : undefined;
}

/** The first error that prevents the code from being saved. */
export function codeError(form: CodeForm, today?: string): CodeError | undefined {
  const first = (checks: Check[]) => {
    const failed = checks.find(([isWrong]) => isWrong(form, today));
    return failed && { field: failed[1], message: failed[2] };
  };
  const usage = usageError(form);
  return (
    first(VALIDITY) ??
    (usage ? { field: 'usage', message: usage } : undefined) ??
    first([
      ...CUSTOMERS,
      ...(givesDiscount(form) ? DISCOUNT : []),
      ...(form.kind === 'COUPON' ? [] : NAME),
      ...(form.kind === 'CONDITION' ? RULE : []),
      ...(givesCashback(form) ? CASHBACK : []),
    ])
  );
}
