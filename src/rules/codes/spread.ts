import type { ItemType } from '#backend/value-types';
import { isIncluded } from '#rules/contracts/discounts';
import { discountByOrder, fixedAmountDiscount, percentOfAmount } from '#rules/money/discount';
import { rowAmounts, type RateTerms } from '#rules/money/line';
import { toNumber, type Amount } from '#rules/money/rounding';
import { itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';

type Row = ServiceLineItem | PartLineItem;

/** The discount of a code, and the items that it applies to. */
export interface CodeDiscount {
  /** If empty, the code applies to the whole order. "ALL" means the listed services and parts. */
  applicable_for?: string | null;
  services_list?: readonly number[] | null;
  parts_list?: readonly number[] | null;
  discount_type?: string | null;
  discount_value?: Amount;
  /** The maximum amount of a discount in percent. */
  max_discount?: Amount;
}

const namesItem = ({ services_list, parts_list }: CodeDiscount, type: ItemType, id: number) =>
  !!(type === 'PART' ? parts_list : services_list)?.includes(id);

const typeOf = (row: Row): ItemType => ('part' in row ? 'PART' : 'SERVICE');
const names = (code: CodeDiscount, row: Row) => namesItem(code, typeOf(row), itemId(row));

/** Whether the code lists items, and the cart contains none of them. */
export const lacksItems = (code: CodeDiscount, rows: readonly Row[]) =>
  !!(code.services_list?.length || code.parts_list?.length) && !rows.some((row) => names(code, row));

/** Whether the code gives a discount on this service or part. */
export function isCovered(code: CodeDiscount, type: ItemType, id: number): boolean {
  if (!toNumber(code.discount_value)) return false;
  return !code.applicable_for || ([type, 'ALL'].includes(code.applicable_for) && namesItem(code, type, id));
}

/** Whether the code gives a discount on this row. Items that are included in a contract are already paid for, so they never get one. */
export const takesCode = (code: CodeDiscount, row: Row): boolean => !isIncluded(row) && isCovered(code, typeOf(row), itemId(row));

/**
 * The percent that the code takes off each of its rows. `price` is their price before tax and without the code. `billedDiscount` is what
 * the code already takes off rows that were billed and stay as they are.
 */
export function codePercent({ discount_type, discount_value, max_discount }: CodeDiscount, price: number, billedDiscount = 0): number {
  if (!price) return 0;
  const shareOfRest = (amount: Amount) => percentOfAmount(Math.max(0, toNumber(amount) - billedDiscount), price);
  if (discount_type === 'AMOUNT') return Math.min(100, shareOfRest(discount_value));
  const maxPercent = toNumber(max_discount) > 0 ? shareOfRest(max_discount) : 100;
  return Math.min(toNumber(discount_value), maxPercent);
}

/** The row with the discount of the code, which the user can't change. */
export const discountByCode = <R extends Row>(row: R, { discount_type }: CodeDiscount, percent: number, terms: RateTerms): R =>
  discount_type === 'AMOUNT' ? fixedAmountDiscount(row, percent, terms) : discountByOrder(row, percent);

/** The price of the rows that the code applies to, before tax and after their own discounts. */
export const codedPrice = (code: CodeDiscount, rows: readonly Row[], terms: RateTerms): number =>
  rows.reduce((sum, row) => (takesCode(code, row) ? sum + rowAmounts(row, terms).cost : sum), 0);

/** Whether a fixed amount exceeds the price of the rows that it applies to. */
export const exceedsPrice = (code: CodeDiscount, rows: readonly Row[], terms: RateTerms): boolean =>
  code.discount_type === 'AMOUNT' && toNumber(code.discount_value) > codedPrice(code, rows, terms);
