import type { Versioned } from '#core/backend/changed-meanwhile';
import type { FieldLabels } from '#core/typed/describe-conflicts';
import type { EditedLists } from '#core/typed/edited-lists';
import { mergeByKey, mergeChoices } from '#core/typed/merge-choices';
import { text } from '#core/words/text';
import { dayStart, toLocalTimeInStandardFormat } from '#core/words/dates';
import type { DiscountCode, PromotionItemType } from '#backend/discounts';
import type { DiscountType, ItemType, Weekday } from '#backend/value-types';
import { WEEKDAYS } from '#rules/appointments/working-days';
import { toNumber, type Amount } from '#rules/money/rounding';

/** "COUPON" is an older kind, which may give a discount and a cashback at once. Such codes can be edited, but not created. */
export type CodeKind = 'FIXED' | 'CONDITION' | 'LOYALTY' | 'COUPON';

/** A customer, service or part that the code is limited to. */
export interface NamedItem {
  id: number;
  name: string;
}
/** What the customer has to buy, or what the customer gets for it. */
export interface RuleItem {
  type: PromotionItemType;
  /** The number of a service or part, or the name of a category. "0" means any item of the type, "" that nothing is chosen yet. */
  number: string;
  /** The name as it is shown. */
  name: string;
  quantity: number;
}

/** The form for a discount code. A day is kept as its start in the garage's local time, for example "2025-06-10T00:00:00". */
export interface CodeForm extends Versioned {
  discount_code: string;
  promotion_name: string;
  description: string;
  valid_from: string | null;
  valid_till: string | null;
  life_time: boolean;
  max_usage_count: Amount;
  unlimited: boolean;
  /** Counted by the backend. */
  used_count: number;
  applicable_days: Weekday[];
  is_customer_selection_checked: boolean;
  customers: NamedItem[];
  publish_to_portal: boolean;
  status: boolean;
  kind: CodeKind;

  minimum_order_amount: Amount;
  discount_type: DiscountType;
  discount_value: Amount;
  max_discount: Amount;
  applicable_for: ItemType | 'ALL' | 'NONE';
  services: NamedItem[];
  parts: NamedItem[];

  buy: RuleItem;
  get: RuleItem;
  /** The discount in percent on what the customer gets. */
  rule_discount: Amount;
  isFree: boolean;

  loyalty_minimum_order_amount: Amount;
  loyalty_discount_type: DiscountType;
  loyalty_discount_value: Amount;
  max_cashback: Amount;
  /** In days. */
  loyalty_validity: Amount;
}

export const CODE_NAMES: FieldLabels<CodeForm> = {
  withValue: {
    discount_code: text('Promotion code'),
    promotion_name: text('Promotion name'),
    description: text('Description'),
    valid_from: text('Validity from'),
    valid_till: text('Validity'),
    max_usage_count: text('Max usage count'),
    minimum_order_amount: text('Minimum order value'),
    discount_value: text('Discount value'),
    max_discount: text('Maximum discount allowed'),
    rule_discount: text('Discount'),
    loyalty_minimum_order_amount: text('Minimum order value'),
    loyalty_discount_value: text('Cashback value'),
    max_cashback: text('Maximum cashback value'),
    loyalty_validity: text('Days to use the cashback'),
  },
  withoutValue: {
    life_time: text('Lifetime'),
    unlimited: text('Unlimited'),
    applicable_days: text('Days'),
    is_customer_selection_checked: text('Customers'),
    customers: text('Customers'),
    publish_to_portal: text('Publish to portal'),
    status: text('Active'),
    kind: text('Promotion & loyalty details'),
    discount_type: text('Amount or percent'),
    applicable_for: text('Applicable for'),
    services: text('Services'),
    parts: text('Parts'),
    buy: text('Buy'),
    get: text('Get'),
    isFree: text('Free'),
    loyalty_discount_type: text('Amount or percent'),
  },
};

/**
 * Merges the days that two users have chosen. A code without days is valid on all days, which can't be merged with a choice. Then undefined
 * is returned.
 */
export function mergedDays(...lists: Parameters<typeof mergeChoices<Weekday>>): Weekday[] | undefined {
  const merged = mergeChoices(...lists);
  const [mine, stored] = lists;
  return mine.length && stored.length && merged.length ? WEEKDAYS.filter((day) => merged.includes(day)) : undefined;
}

const mergeNamed = mergeByKey(({ id }: NamedItem) => id);

export const CODE_LISTS: EditedLists<CodeForm> = {
  applicable_days: { merge: mergedDays },
  customers: { merge: mergeNamed, enabledBy: 'is_customer_selection_checked' },
  services: { merge: mergeNamed, enabledBy: 'applicable_for' },
  parts: { merge: mergeNamed, enabledBy: 'applicable_for' },
};

const NO_ITEM: RuleItem = { type: 'SERVICE_CATEGORY', number: '', name: '', quantity: 1 };
const NO_RULE = { buy: NO_ITEM, get: NO_ITEM, rule_discount: 0, isFree: false };

/** `today` is the garage's local date, for example "2024-03-31". */
export const newCode = (today: string): CodeForm => ({
  discount_code: '',
  promotion_name: '',
  description: '',
  kind: 'FIXED',
  status: true,
  publish_to_portal: false,
  valid_from: dayStart(today),
  valid_till: null,
  life_time: false,
  applicable_days: [],
  max_usage_count: '',
  unlimited: false,
  used_count: 0,
  is_customer_selection_checked: false,
  customers: [],
  minimum_order_amount: '',
  discount_type: 'PERCENTAGE',
  discount_value: '',
  max_discount: '',
  applicable_for: 'NONE',
  services: [],
  parts: [],
  ...NO_RULE,
  loyalty_minimum_order_amount: '',
  loyalty_discount_type: 'AMOUNT',
  loyalty_discount_value: '',
  max_cashback: '',
  loyalty_validity: '',
});

/** The names of the customers and items to which a stored code refers by id or number. */
export interface CodeNames {
  customers: NamedItem[];
  services: NamedItem[];
  parts: NamedItem[];
  buy: string;
  get: string;
}

function kindOf({ type, promotion_rule: rule }: DiscountCode): CodeKind {
  if (rule?.buy_item_number && rule.get_item_number) return 'CONDITION';
  return type === 'LOYALTY' ? 'LOYALTY' : type === 'PROMOTION' ? 'FIXED' : 'COUPON';
}

/** Converts a time in UTC to the start of the day in the garage's time zone. */
const dayOf = (time: string | null | undefined, zone: string | undefined) => {
  const local = time && time !== 'Invalid date' ? toLocalTimeInStandardFormat(time, zone) : null;
  return local && dayStart(local);
};

export function storedCode(code: DiscountCode, names: CodeNames, zone: string | undefined): CodeForm {
  const { promotion_rule: rule } = code;
  const { customers, services, parts } = names;
  return {
    updated_at: code.updated_at,
    discount_code: code.discount_code,
    promotion_name: code.promotion_name ?? '',
    description: code.description ?? '',
    kind: kindOf(code),
    status: !!code.status,
    publish_to_portal: !!code.publish_to_portal,
    valid_from: dayOf(code.valid_from, zone),
    valid_till: dayOf(code.valid_till, zone),
    life_time: !!code.life_time,
    applicable_days: code.applicable_days ?? [],
    max_usage_count: code.max_usage_count ?? '',
    unlimited: !!code.unlimited,
    used_count: toNumber(code.used_count),
    is_customer_selection_checked: !!code.is_customer_selection_checked || !!code.customer_ids?.length,
    customers,
    minimum_order_amount: code.minimum_order_amount ?? '',
    max_discount: code.max_discount ?? '',
    discount_type: code.discount_type ?? 'PERCENTAGE',
    discount_value: code.discount_value ?? '',
    applicable_for: code.applicable_for || 'NONE',
    services,
    parts,
    buy: rule ? { type: rule.buy_type, number: rule.buy_item_number, name: names.buy, quantity: rule.buy_quantity || 1 } : NO_ITEM,
    get: rule ? { type: rule.get_type, number: rule.get_item_number, name: names.get, quantity: rule.get_quantity || 1 } : NO_ITEM,
    rule_discount: rule?.discount ?? 0,
    isFree: rule?.discount === 100,
    loyalty_minimum_order_amount: code.loyalty_minimum_order_amount ?? '',
    loyalty_discount_type: code.loyalty_discount_type ?? 'AMOUNT',
    loyalty_discount_value: code.loyalty_discount_value ?? '',
    max_cashback: code.max_cashback ?? '',
    loyalty_validity: code.loyalty_validity ?? '',
  };
}

// Changes that follow from a choice

export function withKind(form: CodeForm, kind: CodeKind): CodeForm {
  if (kind === 'CONDITION') return { ...form, kind, minimum_order_amount: '', discount_value: '', max_discount: '' };
  return kind === 'FIXED' ? { ...form, kind, ...NO_RULE } : { ...form, kind };
}

export function withLifetime(form: CodeForm, life_time: boolean, today: string): CodeForm {
  const valid_till = dayStart(life_time ? `${Number(today.slice(0, 4)) + 20}-01-01` : today);
  return { ...form, life_time, valid_till };
}

/** When the uses are limited again, the limit must allow at least one more use. */
export function withUnlimited(form: CodeForm, unlimited: boolean): CodeForm {
  const isUsedUp = !unlimited && form.used_count > toNumber(form.max_usage_count);
  return { ...form, unlimited, max_usage_count: isUsedUp ? form.used_count + 1 : form.max_usage_count };
}

export const withFree = (form: CodeForm, isFree: boolean): CodeForm => ({ ...form, isFree, rule_discount: isFree ? 100 : 0 });

export const withItemType = (item: RuleItem, type: PromotionItemType): RuleItem => ({ ...item, type, number: '', name: '' });

// What a code gives, depending on its kind

export const givesDiscount = ({ kind }: CodeForm) => kind === 'FIXED' || kind === 'COUPON';
/** Only a percentage can have a maximum. */
export const isCapped = ({ discount_type }: CodeForm) => discount_type === 'PERCENTAGE';
export const givesCashback = ({ kind, loyalty_discount_value }: CodeForm) =>
  kind === 'LOYALTY' || (kind === 'COUPON' && !!toNumber(loyalty_discount_value));
