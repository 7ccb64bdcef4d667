import { computed, signal, type Signal, type WritableSignal } from '@angular/core';
import type { TaxCategory } from '#backend/lists';
import { discountByPercent, discountByValue, followDiscount } from '#rules/money/discount';
import { rateOf, rowAmounts, type Amounts, type RateTerms } from '#rules/money/line';
import { toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf } from '#rules/money/tax';
import { withRate, withTaxCategory, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';

/** Why a row took another number than the one that was typed, in words; undefined when it took it. */
export type Objection = string | undefined;

/** One row of a cart that people change: as it was given, and as it is with what comes off the cart as a whole. */
export class ItemRow<R extends ServiceLineItem | PartLineItem = ServiceLineItem | PartLineItem> {
  readonly given: WritableSignal<R>;
  readonly row: Signal<R>;
  readonly amounts: Signal<Amounts>;
  /** How many percent below the catalogue's price somebody has typed the rate: it counts like a discount. */
  readonly lowered = signal(0);

  constructor(row: R, terms: () => RateTerms, discounted: (row: R) => R = (input) => input) {
    this.given = signal(row);
    this.row = computed(() => discounted(this.given()));
    this.amounts = computed(() => rowAmounts(this.row(), terms()));
  }

  setQuantity(quantity: Amount): Objection {
    this.given.update((row) => followDiscount({ ...row, quantity }));
    return undefined;
  }
  /** Nobody types in the quantity any more. */
  settleQuantity(): Objection {
    return undefined;
  }
  setRate(rate: Amount): void {
    this.given.update((row) => followDiscount(withRate(row, rate)));
  }
  /** Nobody types in the rate any more. */
  settleRate(): Objection {
    return undefined;
  }
  setDiscount(percent: Amount): Objection {
    this.given.update((row) => discountByPercent(row, percent));
    return undefined;
  }
  setDiscountValue(value: Amount): Objection {
    this.given.update((row) => discountByValue(row, value));
    return undefined;
  }
  setTax(category: TaxCategory): void {
    this.given.update((row) => {
      const { came_with_tax = taxRateOf(row.tax_category) } = row;
      return { ...withTaxCategory(row, category), came_with_tax: came_with_tax === taxRateOf(category) ? undefined : came_with_tax };
    });
  }

  /** The customer's own price takes the place of another's, but not of one that was typed. */
  offer(rate: Amount): void {
    if (this.isAsOffered) this.given.update((row) => followDiscount({ ...withRate(row, rate), offered: rate }));
  }
  get isAsOffered(): boolean {
    const row = this.given();
    return row.offered !== undefined && toNumber(row.offered) === rateOf(row);
  }
}
