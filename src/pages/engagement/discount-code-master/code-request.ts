import { dayEnd, dayStart } from '#core/words/dates';
import type { Garage } from '#core/session/records';
import type { DiscountCode, PromotionRule } from '#backend/discounts';
import { toNumber, type Amount } from '#rules/money/rounding';
import { givesCashback, givesDiscount, isCapped, type CodeForm, type NamedItem } from './code-form';

const idsOf = (items: readonly NamedItem[]) => items.map(({ id }) => id);
/** An empty field means no limit. */
const limit = (value: Amount) => (value === '' ? null : toNumber(value));

function discountPart(form: CodeForm) {
  const isFor = (type: 'SERVICE' | 'PART') => form.applicable_for === type || form.applicable_for === 'ALL';
  return {
    discount_type: form.discount_type,
    discount_value: toNumber(form.discount_value),
    minimum_order_amount: toNumber(form.minimum_order_amount),
    max_discount: isCapped(form) ? limit(form.max_discount) : null,
    applicable_for: form.applicable_for === 'NONE' ? null : form.applicable_for,
    services_list: isFor('SERVICE') ? idsOf(form.services) : [],
    parts_list: isFor('PART') ? idsOf(form.parts) : [],
  };
}
const NO_DISCOUNT = {
  discount_type: null,
  discount_value: null,
  minimum_order_amount: null,
  max_discount: null,
  applicable_for: null,
  services_list: [],
  parts_list: [],
};

const cashbackPart = (form: CodeForm) => ({
  is_discount_in_loyalty: true,
  loyalty_discount_type: form.loyalty_discount_type,
  loyalty_discount_value: toNumber(form.loyalty_discount_value),
  loyalty_minimum_order_amount: toNumber(form.loyalty_minimum_order_amount),
  max_cashback: limit(form.max_cashback),
  loyalty_validity: limit(form.loyalty_validity),
});
const NO_CASHBACK = {
  is_discount_in_loyalty: false,
  loyalty_discount_type: null,
  loyalty_discount_value: null,
  loyalty_minimum_order_amount: null,
  max_cashback: null,
  loyalty_validity: null,
};

const ruleOf = ({ buy, get, rule_discount }: CodeForm): PromotionRule => ({
  buy_type: buy.type,
  buy_item_number: buy.number,
  // if any item counts, the quantity doesn't matter
  buy_quantity: buy.number === '0' ? 0 : buy.quantity,
  get_type: get.type,
  get_item_number: get.number,
  get_quantity: get.quantity,
  discount: toNumber(rule_discount),
});

/**
 * Contains only what this kind of code uses, without the values that the user has entered for another kind. Times are the garage's local
 * time.
 */
export function codeRequest(form: CodeForm, { garage_id, group_id }: Pick<Garage, 'garage_id' | 'group_id'>): DiscountCode {
  const customer_ids = form.is_customer_selection_checked ? idsOf(form.customers) : [];
  return {
    updated_at: form.updated_at,
    discount_code: form.discount_code.trim().toUpperCase(),
    type: form.kind === 'FIXED' || form.kind === 'CONDITION' ? 'PROMOTION' : form.kind,
    promotion_name: form.promotion_name.trim(),
    description: form.description.trim(),
    status: form.status,
    publish_to_portal: form.publish_to_portal,
    applicable_days: form.applicable_days,
    valid_from: dayStart(form.valid_from!),
    valid_till: form.valid_till && dayEnd(form.valid_till),
    life_time: form.life_time,
    unlimited: form.unlimited,
    max_usage_count: form.unlimited ? null : toNumber(form.max_usage_count),
    garage_id: [garage_id],
    group_id,
    is_customer_selection_checked: form.is_customer_selection_checked,
    customer_ids,
    assigned_to_user: customer_ids[0] ?? null,
    ...(givesDiscount(form) ? discountPart(form) : NO_DISCOUNT),
    ...(givesCashback(form) ? cashbackPart(form) : NO_CASHBACK),
    promotion_rule: form.kind === 'CONDITION' ? ruleOf(form) : null,
  };
}
