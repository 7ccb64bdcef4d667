import { computed, signal, type Signal, type WritableSignal } from '@angular/core';
import type { TaxCategory } from '#backend/lists';
import { discountByPercent, discountByValue, followDiscount } from '#rules/money/discount';
import { rateOf, rowAmounts, type Amounts, type RateTerms } from '#rules/money/line';
import { toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf } from '#rules/money/tax';
import { withRate, withTaxCategory, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';

/** The message that explains why a row didn't accept the typed number. Undefined if it did. */
export type Objection = string | undefined;

/** A row of a cart that the user edits: `entered` without and `row` with the discounts on the whole cart. */
export class ItemRow<R extends ServiceLineItem | PartLineItem = ServiceLineItem | PartLineItem> {
  readonly entered: WritableSignal<R>;
  readonly row: Signal<R>;
  readonly amounts: Signal<Amounts>;
  /** By how many percent the user has lowered the rate below the catalogue price. It counts as a discount. */
  readonly lowered = signal(0);

  constructor(row: R, terms: () => RateTerms, discounted: (row: R) => R = (input) => input) {
    this.entered = signal(row);
    this.row = computed(() => discounted(this.entered()));
    this.amounts = computed(() => rowAmounts(this.row(), terms()));
  }

  setQuantity(quantity: Amount): Objection {
    this.entered.update((row) => followDiscount({ ...row, quantity }));
    return undefined;
  }
  /** Called when the user has left the quantity field. */
  settleQuantity(): Objection {
    return undefined;
  }
  setRate(rate: Amount): void {
    this.entered.update((row) => followDiscount(withRate(row, rate)));
  }
  /** Called when the user has left the rate field. */
  settleRate(): Objection {
    return undefined;
  }
  setDiscount(percent: Amount): Objection {
    this.entered.update((row) => discountByPercent(row, percent));
    return undefined;
  }
  setDiscountValue(value: Amount): Objection {
    this.entered.update((row) => discountByValue(row, value));
    return undefined;
  }
  setTax(category: TaxCategory): void {
    this.entered.update((row) => {
      const { came_with_tax = taxRateOf(row.tax_category) } = row;
      return { ...withTaxCategory(row, category), came_with_tax: came_with_tax === taxRateOf(category) ? undefined : came_with_tax };
    });
  }

  /** Sets the price for the current customer, unless the user has entered a price. */
  offer(rate: Amount): void {
    if (this.isAsOffered) this.entered.update((row) => followDiscount({ ...withRate(row, rate), offered: rate }));
  }
  get isAsOffered(): boolean {
    const row = this.entered();
    return row.offered !== undefined && toNumber(row.offered) === rateOf(row);
  }
}
