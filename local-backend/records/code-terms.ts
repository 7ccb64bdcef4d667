import { flag, listOf, number, numbers, record, texts } from '../engine/records';

export const promotionRule = record({
  ...texts('buy_type buy_item_number get_type get_item_number'),
  ...numbers('buy_quantity get_quantity discount'),
});
export type PromotionRule = NonNullable<ReturnType<typeof promotionRule>>;

/** The discount of a code and its conditions. An order keeps them as they were when the code was applied. */
export const codeTerms = {
  ...texts('applicable_for discount_type loyalty_discount_type'),
  ...numbers(
    'discount_value minimum_order_amount max_discount loyalty_discount_value loyalty_minimum_order_amount max_cashback loyalty_validity',
  ),
  is_discount_in_loyalty: flag,
  services_list: listOf(number),
  parts_list: listOf(number),
  promotion_rule: promotionRule,
};
