import type { DiscountCode } from '#backend/discounts';
import type { WholeDiscount } from '#backend/orders';
import { firstPercentOf, percentOfAmount } from '#rules/money/discount';
import { rowAmounts, type RateTerms } from '#rules/money/line';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { codedPrice, takesCode, type CodeDiscount } from './spread';

// A stored row contains only one discount, which includes that of the order's code. For orders that don't store the row's own discount,
// these functions calculate it.

/**
 * The terms of the code that are stored with the order. Members that the code lacks are included as undefined, so that they aren't taken
 * from a later version of the code.
 */
export const termsOf = (code: Partial<DiscountCode>): WholeDiscount => ({
  discount_type: code.discount_type,
  discount_value: code.discount_value,
  max_discount: code.max_discount,
  applicable_for: code.applicable_for,
  services_list: code.services_list,
  parts_list: code.parts_list,
  minimum_order_amount: code.minimum_order_amount,
  promotion_rule: code.promotion_rule,
  is_discount_in_loyalty: code.is_discount_in_loyalty,
  loyalty_discount_type: code.loyalty_discount_type,
  loyalty_discount_value: code.loyalty_discount_value,
  loyalty_minimum_order_amount: code.loyalty_minimum_order_amount,
  max_cashback: code.max_cashback,
  loyalty_validity: code.loyalty_validity,
});

type Row = ServiceLineItem | PartLineItem;
interface Gift {
  get_type?: string;
  get_item_number?: string;
  /** In percent. */
  discount?: number;
}
export type StoredCode = CodeDiscount & { promotion_rule?: Gift | null };

/** Whether the row may have its discount from a buy-and-get code. Rows don't contain their category, so it isn't checked. */
function mayBeGift({ get_type = '', get_item_number = '0', discount: off = 100 }: Gift, row: Row): boolean {
  const number = 'part' in row ? row.part.part_number : row.service.service_number;
  const isNamed = get_type.endsWith('CATEGORY') || get_item_number === '0' || get_item_number === number;
  // a gift reduces the price of whole pieces; any other percent comes from a package or an agreement
  const pieces = round((toNumber(row.discount) * toNumber(row.quantity)) / off);
  const isShare = toNumber(row.discount) === off || Number.isInteger(pieces);
  return get_type.startsWith('part' in row ? 'PART' : 'SERVICE') && isNamed && isShare;
}

/** The percent that the code has taken off each of its rows. `cost` is the price of these rows after the discount. */
function percentTaken({ discount_type, discount_value, max_discount, promotion_rule }: StoredCode, cost: number): number {
  const shareOf = (amount: Amount) => percentOfAmount(amount, cost + toNumber(amount));
  if (promotion_rule) return 100;
  if (discount_type === 'AMOUNT') return shareOf(discount_value);
  return Math.min(toNumber(discount_value), toNumber(max_discount) > 0 ? shareOf(max_discount) : 100);
}

/** Returns a function that calculates the percent that a row had before the code. Undefined if the code hasn't changed the row. */
export function discountBeforeCode(code: StoredCode, rows: readonly Row[], terms: RateTerms): (row: Row) => number | undefined {
  const { promotion_rule: rule } = code;
  const isOwn = (row: Row) => !!toNumber(row.discount) && (rule ? mayBeGift(rule, row) : takesCode(code, row));
  const codePercentage = percentTaken(code, codedPrice(code, rows.filter(isOwn), terms));
  return (row) => (isOwn(row) ? firstPercentOf(row.discount, codePercentage) : undefined);
}

/** The discount of the code on all rows, before tax. */
export function discountOfCode(code: StoredCode, rows: readonly Row[], terms: RateTerms): number {
  const before = discountBeforeCode(code, rows, terms);
  const ofRow = (row: Row) => ((toNumber(row.discount) - (before(row) ?? toNumber(row.discount))) / 100) * rowAmounts(row, terms).price;
  return round(rows.reduce((sum, row) => sum + ofRow(row), 0));
}
