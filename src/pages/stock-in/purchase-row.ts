import { computed, signal, type Signal, type WritableSignal } from '@angular/core';
import type { TaxCategory } from '#backend/lists';
import { toNumber, type Amount } from '#rules/money/rounding';
import { applyDiscount, type DiscountKind } from '#rules/stock-in/discount';
import {
  foreignPrice,
  lineAmounts,
  netPrice,
  unitCost,
  withForeignPrice,
  withPrice,
  withPurchaseTax,
  type PurchaseTerms,
} from '#rules/stock-in/pricing';
import type { PurchasedPart } from '#rules/stock-in/purchased-part';
import { withMargin, withSellingPrice } from '#rules/stock-in/selling-price';

export interface RowTerms extends PurchaseTerms {
  /** Selling prices follow from what is paid. */
  hasMargins: boolean;
}

/** One purchased part that people change. */
export class PurchaseRow {
  readonly given: WritableSignal<PurchasedPart>;
  readonly amounts = computed(() => lineAmounts(this.given(), this.terms()));
  /** What the price's field holds, perhaps not a number yet, as long as nothing has to be worked out. */
  readonly price = computed((): Amount => {
    const { price, basis } = this.given();
    const isAsGiven = basis === 'net' || (basis === 'untaxed' && !this.terms().isTaxed);
    return isAsGiven ? price : netPrice(this.given(), this.terms());
  });
  readonly cost = computed(() => unitCost(this.given(), this.terms()));
  readonly foreignPrice = computed(() => foreignPrice(this.given(), this.terms()));
  /** How many pieces will be in stock. */
  readonly stock = computed(() => this.given().stock + toNumber(this.given().quantity));

  constructor(
    line: PurchasedPart,
    readonly terms: Signal<RowTerms>,
  ) {
    this.given = signal(line);
  }

  setQuantity(quantity: Amount): void {
    this.given.update((line) => ({ ...line, quantity }));
  }
  isMoreThanOrdered(quantity: Amount): boolean {
    return toNumber(quantity) > (this.given().ordered ?? Infinity);
  }
  /** From now on nobody is asked about more pieces than were ordered. */
  freeQuantity(): void {
    this.given.update((line) => ({ ...line, ordered: undefined }));
  }

  setPrice(price: Amount): void {
    this.reprice((line) => withPrice(line, price, this.terms()));
  }
  setForeignPrice(price: Amount): void {
    this.reprice((line) => withForeignPrice(line, price, this.terms()));
  }
  /** Sets the price before the vendor's discount, or the discount itself. Gives why it can't be taken off, in words. */
  setDiscount(kind: DiscountKind | undefined, typed: Pick<PurchasedPart, 'priceBefore' | 'discount'> = {}): string | undefined {
    const input = { priceBefore: this.price(), ...this.given(), ...typed };
    const { line, objection } = applyDiscount(input, kind, this.terms());
    // the first digits of a price may be less than the discount, which is for the whole of it
    this.given.set(objection && typed.priceBefore ? { ...line, discount: input.discount } : line);
    return objection;
  }
  setPurchaseTax(tax: TaxCategory): void {
    this.given.update((line) => withPurchaseTax(line, tax, this.terms()));
  }

  setMargin(margin: Amount): void {
    this.given.update((line) => withMargin({ ...line, isPricedSince: undefined }, margin, this.terms()));
  }
  setSellingPrice(price: Amount): void {
    this.given.update((line) => withSellingPrice(line, price, this.terms()));
  }
  setSellingTax(sellingTax: TaxCategory): void {
    this.given.update((line) => ({ ...line, sellingTax }));
  }

  private reprice(change: (line: PurchasedPart) => PurchasedPart): void {
    const { hasMargins } = this.terms();
    this.given.update((line) => (hasMargins && !line.isPricedSince ? withMargin(change(line), line.margin, this.terms()) : change(line)));
  }
}
