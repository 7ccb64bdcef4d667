import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { CODE_REFUSALS } from '#rules/codes/checks';
import { rateOf } from '#rules/money/line';
import { formatAmount } from '#rules/money/rounding';
import { rowError } from '#rules/orders/row-error';
import type { Cart, Refusal, Row } from './cart';
import type { OrderForm } from './order-form';

// Why an order can't be saved as it stands, in words.

/** Items without a price in an order that has one: it may be forgotten. */
export const lacksRate = (rows: readonly Row[], total: number) => total !== 0 && rows.some((row) => !rateOf(row));

export function percentError(refusal: NonNullable<Refusal>, limit: number | null | undefined): string {
  if (refusal === 'aboveHundred') return t('Discount % cannot be greater than 100');
  if (refusal === 'negative') return t('Discount % cannot be negative');
  if (refusal === 'aboveLimitTogether')
    return t('With the discounts that items have already, this is more than your max discount of {{limit}} %', { limit: limit ?? 100 });
  return t('Discount % cannot be greater than max discount of {{limit}} %', { limit: limit ?? 100 });
}

/** What came back stays as it was billed: a discount on the whole order can only be more than its share, and for the others. */
const keptByReturned = ({ discount: { billedShare, price } }: Cart) => {
  if (!price()) return t('All items of this order were returned, at least in part: they take no other discount.');
  return t('Returned items keep {{amount}} of the discount. The others can take up to {{rest}} more.', {
    amount: formatAmount(billedShare()),
    rest: formatAmount(price()),
  });
};

/** Why the order's discount isn't taken as typed. */
export function refusedDiscount(refusal: NonNullable<Refusal>, cart: Cart): string {
  if (refusal !== 'aboveHundred' || cart.discount.option() === 'P') return percentError(refusal, cart.maxDiscount);
  return cart.hasReturns() ? keptByReturned(cart) : t('Entered discount amount is greater than total order estimate');
}

/**
 * Why the order's discount, once taken, doesn't fit any more: others may have taken parts off the order. Who may not change it isn't held up
 * by that until the order is billed.
 */
export function discountError({ cart, isInvoice, may }: OrderForm): string | undefined {
  const { discount, maxDiscount, isEmpty } = cart;
  const { refusal, option } = discount;
  if (isEmpty() || !(may.price || isInvoice)) return undefined;
  if (discount.contradictsReturned()) return keptByReturned(cart);
  const refused = refusal();
  if (refused !== 'aboveHundred') return refused && percentError(refused, maxDiscount);
  if (cart.hasReturns() && option() === 'A') return keptByReturned(cart);
  return option() === 'P' ? t('Discount percentage should be in the range 0 to 100') : t("Discount shouldn't be greater than base amount");
}

/** The garage's days: an invoice can be dated back, but not ahead. */
export function invoiceDateError(date: string, today: string): string | undefined {
  if (!date) return text('Please provide correct invoice date and time to continue');
  return date.slice(0, 10) > today ? text('Future dates are not allowed') : undefined;
}

export function adjustmentError(typed: string, total: number): string | undefined {
  const adjustment = Number(typed);
  if (!typed.trim() || Number.isNaN(adjustment)) return text('Adjustment value entered is invalid');
  if (adjustment > total) return text('Adjustment amount cannot be greater than invoice amount');
  if (adjustment > 10) return text('Adjustment amount cannot be greater than 10');
  return adjustment < -10 ? text('Adjustment amount cannot be smaller than -10') : undefined;
}

export const NO_TAG = text('Please select at least one tag');
export const NO_MORE_INCLUDED = text('The contract includes no more of this: its discount was taken off.');
export const UNKNOWN_CONTRACT = text(
  "The vehicle's maintenance contract could not be read. Without it its discount can't be given: try again.",
);
export const NO_TIME = text('Please select estimated delivery time');

/** What the contract still has of items of which the cart holds more. */
export function scarceInContract({ contract }: Cart): string | undefined {
  const items = contract.scarce().map(({ name, left }) => `${left} × ${name}`);
  return items.length ? t('The contract has only this left: {{items}}', { items: items.join(', ') }) : undefined;
}

/** The first thing in the way of saving. */
export function orderError(form: OrderForm, today: string): string | undefined {
  const { bill, cart, isInvoice, isNew, lacksTag, lacksTime } = form;
  if (cart.isEmpty())
    return isNew ? text('Please select at least one part/service') : text('Please select at least one part/service to proceed');
  if (lacksTag()) return NO_TAG;
  const rows: Row[] = [...cart.parts.rows(), ...cart.services.rows()];
  const ofRow = rows.map((row) => rowError(row, cart.isGstActive, isNew)).find(Boolean);
  if (ofRow) return ofRow;
  if (lacksTime()) return NO_TIME;
  const refusal = cart.code.refusal();
  if (refusal) return CODE_REFUSALS[refusal];
  return discountError(form) ?? (isInvoice ? invoiceDateError(bill.date() ?? '', today) : undefined);
}
