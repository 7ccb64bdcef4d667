import { text } from '#core/words/text';
import { rateOf } from '#rules/money/line';
import { type Amount, toNumber } from '#rules/money/rounding';
import type { PartLineItem, ServiceLineItem } from './cart';

export function quantityError(quantity: Amount, isPart: boolean): string | undefined {
  if (toNumber(quantity) > 0) return undefined;
  return isPart ? text('Entered part quantity must be greater than 0') : text('Entered service quantity must be greater than 0');
}

export const STAYS_BILLED = text('Some of this was already returned, so only its quantity can be increased.');
export const STAYS_WITH_DESK = text('Some of this was already returned, so only the parts counter can increase its quantity.');

/** Why a row can't be saved, as a message. In a new order every item needs a price; stored orders may have items without one. */
export function rowError(row: ServiceLineItem | PartLineItem, isGstActive: boolean, isNew = false): string | undefined {
  if (row.billed) return toNumber(row.quantity) < row.billed.quantity ? STAYS_BILLED : undefined;
  const rate = rateOf(row);
  const discount = toNumber(row.discount);
  if (isGstActive && !row.tax_category && (isNew || rate > 0)) return text('Tax % is missing for some of the parts/services.');
  const invalidQuantity = quantityError(row.quantity, 'part' in row);
  if (invalidQuantity) return invalidQuantity;
  if (rate < 0) return text('Rate cannot be negative');
  if (discount > 100 && row.hasDiscountValue) return text('Discount value cannot be greater than item value');
  if (discount < 0 || discount > 100) return text('Enter discount between 0 and 100');
  return undefined;
}
