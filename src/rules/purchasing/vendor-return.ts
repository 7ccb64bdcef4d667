import { text } from '#core/words/text';
import type { PartRecord } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import type { StockPurchase } from '#backend/stock-in';
import type { PartReturnCount, VendorCreditNote, VendorCreditNoteItem } from '#backend/vendors';
import { type Amount, round, toNumber } from '#rules/money/rounding';
import { taxRateOf, withoutTax } from '#rules/money/tax';

/** A purchased part, and how much of it can still be returned to the vendor. */
export interface ReturnLine {
  part_id: number;
  name: string;
  number?: string;
  /** The purchased quantity. */
  total: number;
  left: number;
  /** The price of one unit, with tax. */
  price: number;
  /** The tax included in the price, in percent. */
  rate: number;
  /** Whether the vendor charged tax on the purchase. */
  isTaxed: boolean;
  row: StockPurchase;
}

/** Returns one line for each part. If a part was purchased at several prices, the last one counts. */
export function returnLines(
  rows: readonly StockPurchase[],
  counts: readonly PartReturnCount[],
  parts: readonly PartRecord[],
  taxes: readonly TaxCategory[],
): ReturnLine[] {
  const latest = new Map(rows.map((row) => [row.part_id, row]));
  return [...latest.values()].map((row) => {
    const part = parts.find(({ part_id }) => part_id === row.part_id);
    const { total = 0, returned = 0 } = counts.find(({ part_id }) => part_id === row.part_id) ?? {};
    const category = taxes.find(({ tax_category_id }) => tax_category_id === row.purchase_tax_category_id);
    return {
      part_id: row.part_id,
      name: part?.part_name ?? '',
      number: part?.part_number,
      total,
      left: round(total - returned, 3),
      price: row.purchase_price,
      rate: row.tax_value ?? taxRateOf(category),
      isTaxed: !!row.tax_amount,
      row,
    };
  });
}

/** The typed quantity, and the last valid one. The refund is calculated from the valid one. */
export interface TypedQuantity {
  typed: Amount;
  quantity: number;
}

export function typeQuantity(line: ReturnLine, typed: Amount, before?: TypedQuantity): TypedQuantity {
  return { typed, quantity: quantityError(line, typed) ? (before?.quantity ?? 0) : toNumber(typed) };
}

const NEGATIVE = text('Negative quantity not allowed');

export function quantityError({ left }: ReturnLine, typed: Amount): string | undefined {
  const quantity = toNumber(typed);
  if (quantity < 0) return NEGATIVE;
  return quantity > left ? text('Returned quantity cannot be greater than purchase quantity') : undefined;
}

/** Why the line can't be returned yet, if so. */
export function returnError({ left }: ReturnLine, typed: Amount): string | undefined {
  const quantity = toNumber(typed);
  if (!quantity) return text('One or more of the selected part has returned quantity not defined');
  if (quantity < 0) return NEGATIVE;
  return quantity > left ? text("You can't return more than was bought") : undefined;
}

export function returnedItem({ part_id, name, number, price, rate, row }: ReturnLine, quantity: number): VendorCreditNoteItem {
  return {
    part_id,
    part_name: name,
    part_number: number,
    purchase_price: price,
    mrp_per_quantity: row.mrp_per_quantity,
    tax_category_id: row.purchase_tax_category_id ?? undefined,
    purchase_quantity: quantity,
    total_amount_return: quantity * price,
    total_tax: quantity * (price - withoutTax(price, rate)),
  };
}

/** The refund for all returned parts. It includes tax only for purchases that were billed with tax. */
export function returnTotals(
  returned: readonly { line: ReturnLine; item: VendorCreditNoteItem }[],
): Pick<VendorCreditNote, 'total_amount' | 'tax_amount'> {
  const sum = (amounts: readonly number[]) => round(amounts.reduce((all, value) => all + value, 0));
  return {
    total_amount: sum(returned.map(({ item }) => item.total_amount_return)),
    tax_amount: sum(returned.filter(({ line }) => line.isTaxed).map(({ item }) => item.total_tax)),
  };
}
