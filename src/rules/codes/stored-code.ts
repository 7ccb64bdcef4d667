import type { DiscountCode } from '#backend/discounts';
import type { WholeDiscount } from '#backend/orders';
import { offWhichCame, percentOfAmount } from '#rules/money/discount';
import { rowAmounts, type RateTerms } from '#rules/money/line';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { codedPrice, takesCode, type CodeDiscount } from './spread';

// A stored row has one discount, in which that of the order's code is contained. Where the order doesn't tell, the two are told apart here.

/** What an order keeps of its code. Members that the code lacks are named, too: one that it is given later doesn't count. */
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
  /** Percent. */
  discount?: number;
}
export type StoredCode = CodeDiscount & { promotion_rule?: Gift | null };

/** Tells whether a buy-and-get code may have discounted the row. A row doesn't know its category. */
function mayBeGift({ get_type = '', get_item_number = '0', discount: off = 100 }: Gift, row: Row): boolean {
  const number = 'part' in row ? row.part.part_number : row.service.service_number;
  const isNamed = get_type.endsWith('CATEGORY') || get_item_number === '0' || get_item_number === number;
  // whole pieces are given for less: any other percent comes from a package or an agreement
  const pieces = round((toNumber(row.discount) * toNumber(row.quantity)) / off);
  const isShare = toNumber(row.discount) === off || Number.isInteger(pieces);
  return get_type.startsWith('part' in row ? 'PART' : 'SERVICE') && isNamed && isShare;
}

/** The one percent that the code took off its rows. `cost` is what was left of their price. */
function percentTaken({ discount_type, discount_value, max_discount, promotion_rule }: StoredCode, cost: number): number {
  const shareOf = (amount: Amount) => percentOfAmount(amount, cost + toNumber(amount));
  if (promotion_rule) return 100;
  if (discount_type === 'AMOUNT') return shareOf(discount_value);
  return Math.min(toNumber(discount_value), toNumber(max_discount) > 0 ? shareOf(max_discount) : 100);
}

/** Tells the percent that a row had before the code came off it; undefined where the code took nothing. */
export function discountBeforeCode(code: StoredCode, rows: readonly Row[], terms: RateTerms): (row: Row) => number | undefined {
  const { promotion_rule: rule } = code;
  const isOwn = (row: Row) => !!toNumber(row.discount) && (rule ? mayBeGift(rule, row) : takesCode(code, row));
  const taken = percentTaken(code, codedPrice(code, rows.filter(isOwn), terms));
  return (row) => (isOwn(row) ? offWhichCame(row.discount, taken) : undefined);
}

/** What the code took off all rows together, before tax. */
export function discountOfCode(code: StoredCode, rows: readonly Row[], terms: RateTerms): number {
  const before = discountBeforeCode(code, rows, terms);
  const ofRow = (row: Row) => ((toNumber(row.discount) - (before(row) ?? toNumber(row.discount))) / 100) * rowAmounts(row, terms).price;
  return round(rows.reduce((sum, row) => sum + ofRow(row), 0));
}
