import type { Dated } from '#core/backend/changed-meanwhile';
import type { FormNames } from '#core/typed/both-changed';
import type { EditedLists } from '#core/typed/edited-lists';
import { mergedBy, mergedChoice } from '#core/typed/joined-choice';
import { text } from '#core/words/text';
import { dayStart, toLocalTimeInStandardFormat } from '#core/words/dates';
import type { DiscountCode, PromotionItemType } from '#backend/discounts';
import type { DiscountType, ItemType, Weekday } from '#backend/words';
import { WEEKDAYS } from '#rules/appointments/working-days';
import { toNumber, type Amount } from '#rules/money/rounding';

/** "COUPON" is one of the older codes, which may give a discount and a cashback at once: they can be edited, but no longer made. */
export type CodeKind = 'FIXED' | 'CONDITION' | 'LOYALTY' | 'COUPON';

/** A customer, service or part that the code is limited to. */
export interface Named {
  id: number;
  name: string;
}
/** What is to be bought, or what is given for it. */
export interface RuleItem {
  type: PromotionItemType;
  /** A service or part number, or a category's name. "0" is any item of the type, "" none yet. */
  number: string;
  /** As people read it. */
  name: string;
  quantity: number;
}

/** A discount code as it is being typed. Days are held as the times at which they begin in the garage. */
export interface CodeForm extends Dated {
  discount_code: string;
  promotion_name: string;
  description: string;
  valid_from: string | null;
  valid_till: string | null;
  life_time: boolean;
  max_usage_count: Amount;
  unlimited: boolean;
  /** Kept by the backend. */
  used_count: number;
  applicable_days: Weekday[];
  is_customer_selection_checked: boolean;
  customers: Named[];
  publish_to_portal: boolean;
  status: boolean;
  kind: CodeKind;

  minimum_order_amount: Amount;
  discount_type: DiscountType;
  discount_value: Amount;
  max_discount: Amount;
  applicable_for: ItemType | 'ALL' | 'NONE';
  services: Named[];
  parts: Named[];

  buy: RuleItem;
  get: RuleItem;
  /** Percent off what is given. */
  rule_discount: Amount;
  isFree: boolean;

  loyalty_minimum_order_amount: Amount;
  loyalty_discount_type: DiscountType;
  loyalty_discount_value: Amount;
  max_cashback: Amount;
  /** Days. */
  loyalty_validity: Amount;
}

export const CODE_NAMES: FormNames<CodeForm> = {
  written: {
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
  chosen: {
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

/** Without a day the code holds on all of them, which can't stand beside a choice. */
export function mergedDays(...lists: Parameters<typeof mergedChoice<Weekday>>): Weekday[] | undefined {
  const merged = mergedChoice(...lists);
  const [own, stored] = lists;
  return own.length && stored.length && merged.length ? WEEKDAYS.filter((day) => merged.includes(day)) : undefined;
}

const named = mergedBy(({ id }: Named) => id);

export const CODE_LISTS: EditedLists<CodeForm> = {
  applicable_days: { join: mergedDays },
  customers: { join: named, under: 'is_customer_selection_checked' },
  services: { join: named, under: 'applicable_for' },
  parts: { join: named, under: 'applicable_for' },
};

const NO_ITEM: RuleItem = { type: 'SERVICE_CATEGORY', number: '', name: '', quantity: 1 };
const NO_RULE = { buy: NO_ITEM, get: NO_ITEM, rule_discount: 0, isFree: false };

/** `today` is the garage's: "2024-03-31". */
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

/** What a stored code names by id or number only. */
export interface CodeNames {
  customers: Named[];
  services: Named[];
  parts: Named[];
  buy: string;
  get: string;
}

function kindOf({ type, promotion_rule: rule }: DiscountCode): CodeKind {
  if (rule?.buy_item_number && rule.get_item_number) return 'CONDITION';
  return type === 'LOYALTY' ? 'LOYALTY' : type === 'PROMOTION' ? 'FIXED' : 'COUPON';
}

/** Days as the garage's people count them. */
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

// What changes along with a choice

export function withKind(form: CodeForm, kind: CodeKind): CodeForm {
  if (kind === 'CONDITION') return { ...form, kind, minimum_order_amount: '', discount_value: '', max_discount: '' };
  return kind === 'FIXED' ? { ...form, kind, ...NO_RULE } : { ...form, kind };
}

export function withLifetime(form: CodeForm, life_time: boolean, today: string): CodeForm {
  const valid_till = dayStart(life_time ? `${Number(today.slice(0, 4)) + 20}-01-01` : today);
  return { ...form, life_time, valid_till };
}

/** A limit that comes back must leave room for another use. */
export function withUnlimited(form: CodeForm, unlimited: boolean): CodeForm {
  const isUsedUp = !unlimited && form.used_count > toNumber(form.max_usage_count);
  return { ...form, unlimited, max_usage_count: isUsedUp ? form.used_count + 1 : form.max_usage_count };
}

export const withFree = (form: CodeForm, isFree: boolean): CodeForm => ({ ...form, isFree, rule_discount: isFree ? 100 : 0 });

export const withItemType = (item: RuleItem, type: PromotionItemType): RuleItem => ({ ...item, type, number: '', name: '' });

// What a code of its kind gives

export const givesDiscount = ({ kind }: CodeForm) => kind === 'FIXED' || kind === 'COUPON';
/** An amount is its own maximum. */
export const isCapped = ({ discount_type }: CodeForm) => discount_type === 'PERCENTAGE';
export const givesCashback = ({ kind, loyalty_discount_value }: CodeForm) =>
  kind === 'LOYALTY' || (kind === 'COUPON' && !!toNumber(loyalty_discount_value));
