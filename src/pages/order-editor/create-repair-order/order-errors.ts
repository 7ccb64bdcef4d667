import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { CODE_REFUSALS } from '#rules/codes/checks';
import { rateOf } from '#rules/money/line';
import { formatAmount } from '#rules/money/rounding';
import { rowError } from '#rules/orders/row-error';
import type { Cart, Refusal, Row } from './cart';
import type { OrderForm } from './order-form';

// The messages that tell the user why an order can't be saved.

/** Whether items have no price although the order has a total. The user may have forgotten it. */
export const lacksRate = (rows: readonly Row[], total: number) => total !== 0 && rows.some((row) => !rateOf(row));

export function percentError(refusal: NonNullable<Refusal>, limit: number | null | undefined): string {
  if (refusal === 'aboveHundred') return t('Discount % cannot be greater than 100');
  if (refusal === 'negative') return t('Discount % cannot be negative');
  if (refusal === 'aboveLimitTogether')
    return t('Together with the discounts on the items, this exceeds your maximum discount of {{limit}} %', { limit: limit ?? 100 });
  return t('Discount % cannot be greater than max discount of {{limit}} %', { limit: limit ?? 100 });
}

/**
 * Returned items keep their share of the discount. So a discount on the whole order can't be less than that share, and the rest applies to
 * the other items.
 */
const returnedItemsError = ({ discount: { billedShare, price } }: Cart) => {
  if (!price()) return t("All items of this order were returned, at least in part. Their discount can't be changed.");
  return t('Returned items keep {{amount}} of the discount. The others can take up to {{rest}} more.', {
    amount: formatAmount(billedShare()),
    rest: formatAmount(price()),
  });
};

/** Why a discount on the whole order is refused when the user types it. */
export function refusedDiscount(refusal: NonNullable<Refusal>, cart: Cart): string {
  if (refusal !== 'aboveHundred' || cart.discount.option() === 'P') return percentError(refusal, cart.maxDiscount);
  return cart.hasReturns() ? returnedItemsError(cart) : t('Entered discount amount is greater than total order estimate');
}

/**
 * Why a discount that was accepted before is no longer valid, for example because a colleague has removed parts. Users who may not change
 * prices can still save the order, but not bill it.
 */
export function discountError({ cart, isInvoice, may }: OrderForm): string | undefined {
  const { discount, maxDiscount, isEmpty } = cart;
  const { refusal, option } = discount;
  if (isEmpty() || !(may.price || isInvoice)) return undefined;
  if (discount.contradictsReturned()) return returnedItemsError(cart);
  const reason = refusal();
  if (reason !== 'aboveHundred') return reason && percentError(reason, maxDiscount);
  if (cart.hasReturns() && option() === 'A') return returnedItemsError(cart);
  return option() === 'P' ? t('Discount percentage should be in the range 0 to 100') : t("Discount shouldn't be greater than base amount");
}

/** Dates are in the garage's time zone. An invoice can be backdated, but not dated in the future. */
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
export const NO_MORE_INCLUDED = text("The contract doesn't include more of this, so its discount was removed.");
export const UNKNOWN_CONTRACT = text(
  "The vehicle's maintenance contract could not be loaded, so its discount can't be applied. Please try again.",
);
export const NO_TIME = text('Please select estimated delivery time');

/** Names the items of which the cart contains more than the contract has left. */
export function contractLimitMessage({ contract }: Cart): string | undefined {
  const items = contract.exceededItems().map(({ name, left }) => `${left} × ${name}`);
  return items.length ? t('The contract only includes this much more: {{items}}', { items: items.join(', ') }) : undefined;
}

/** The first error that prevents saving. */
export function orderError(form: OrderForm, today: string): string | undefined {
  const { bill, cart, isInvoice, isNew, lacksTag, lacksTime } = form;
  if (cart.isEmpty())
    return isNew ? text('Please select at least one part/service') : text('Please select at least one part/service to proceed');
  if (lacksTag()) return NO_TAG;
  const rows: Row[] = [...cart.parts.rows(), ...cart.services.rows()];
  const firstRowError = rows.map((row) => rowError(row, cart.isGstActive, isNew)).find(Boolean);
  if (firstRowError) return firstRowError;
  if (lacksTime()) return NO_TIME;
  const refusal = cart.code.refusal();
  if (refusal) return CODE_REFUSALS[refusal];
  return discountError(form) ?? (isInvoice ? invoiceDateError(bill.date() ?? '', today) : undefined);
}
