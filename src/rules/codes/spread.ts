import type { ItemType } from '#backend/words';
import { isIncluded } from '#rules/contracts/discounts';
import { discountByOrder, fixedAmountDiscount, percentOfAmount } from '#rules/money/discount';
import { rowAmounts, type RateTerms } from '#rules/money/line';
import { toNumber, type Amount } from '#rules/money/rounding';
import { itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';

type Row = ServiceLineItem | PartLineItem;

/** What a code takes off, and what of. */
export interface CodeDiscount {
  /** Empty: the whole order. "ALL" are the services and the parts that it names. */
  applicable_for?: string | null;
  services_list?: readonly number[] | null;
  parts_list?: readonly number[] | null;
  discount_type?: string | null;
  discount_value?: Amount;
  /** The most that a percent takes off. */
  max_discount?: Amount;
}

const namesItem = ({ services_list, parts_list }: CodeDiscount, type: ItemType, id: number) =>
  !!(type === 'PART' ? parts_list : services_list)?.includes(id);

const typeOf = (row: Row): ItemType => ('part' in row ? 'PART' : 'SERVICE');
const names = (code: CodeDiscount, row: Row) => namesItem(code, typeOf(row), itemId(row));

/** The code names items, and none of them is here. */
export const lacksItems = (code: CodeDiscount, rows: readonly Row[]) =>
  !!(code.services_list?.length || code.parts_list?.length) && !rows.some((row) => names(code, row));

/** Tells whether something is taken off this service or part. */
export function isCovered(code: CodeDiscount, type: ItemType, id: number): boolean {
  if (!toNumber(code.discount_value)) return false;
  return !code.applicable_for || ([type, 'ALL'].includes(code.applicable_for) && namesItem(code, type, id));
}

/** Tells whether a row takes the code's discount. What the customer has paid for with a contract stays free. */
export const takesCode = (code: CodeDiscount, row: Row): boolean => !isIncluded(row) && isCovered(code, typeOf(row), itemId(row));

/**
 * The one percent that the code takes off its rows. `price` is what they cost before tax, without the code; `taken` what others have of it,
 * which stay as they were billed.
 */
export function codePercent({ discount_type, discount_value, max_discount }: CodeDiscount, price: number, taken = 0): number {
  if (!price) return 0;
  const shareOfRest = (amount: Amount) => percentOfAmount(Math.max(0, toNumber(amount) - taken), price);
  if (discount_type === 'AMOUNT') return Math.min(100, shareOfRest(discount_value));
  const most = toNumber(max_discount) > 0 ? shareOfRest(max_discount) : 100;
  return Math.min(toNumber(discount_value), most);
}

/** A row with the percent that it has by the code, which can't be typed over. */
export const discountByCode = <R extends Row>(row: R, { discount_type }: CodeDiscount, percent: number, terms: RateTerms): R =>
  discount_type === 'AMOUNT' ? fixedAmountDiscount(row, percent, terms) : discountByOrder(row, percent);

/** What the code's rows cost before tax, with the discounts that they have. */
export const codedPrice = (code: CodeDiscount, rows: readonly Row[], terms: RateTerms): number =>
  rows.reduce((sum, row) => (takesCode(code, row) ? sum + rowAmounts(row, terms).cost : sum), 0);

/** A fixed amount is more than what there is to take it off. */
export const exceedsPrice = (code: CodeDiscount, rows: readonly Row[], terms: RateTerms): boolean =>
  code.discount_type === 'AMOUNT' && toNumber(code.discount_value) > codedPrice(code, rows, terms);
