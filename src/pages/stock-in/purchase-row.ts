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
  /** Whether selling prices are calculated from purchase prices and margins. */
  hasMargins: boolean;
}

/** A part of a purchase that the user edits. */
export class PurchaseRow {
  readonly purchased: WritableSignal<PurchasedPart>;
  readonly amounts = computed(() => lineAmounts(this.purchased(), this.terms()));
  /** The price without tax. If nothing has to be calculated, this is the text in the field, which may not be a number yet. */
  readonly price = computed((): Amount => {
    const { price, basis } = this.purchased();
    const isEnteredPrice = basis === 'net' || (basis === 'untaxed' && !this.terms().isTaxed);
    return isEnteredPrice ? price : netPrice(this.purchased(), this.terms());
  });
  readonly cost = computed(() => unitCost(this.purchased(), this.terms()));
  readonly foreignPrice = computed(() => foreignPrice(this.purchased(), this.terms()));
  /** The number of pieces in stock after the delivery. */
  readonly stock = computed(() => this.purchased().stock + toNumber(this.purchased().quantity));

  constructor(
    line: PurchasedPart,
    readonly terms: Signal<RowTerms>,
  ) {
    this.purchased = signal(line);
  }

  setQuantity(quantity: Amount): void {
    this.purchased.update((line) => ({ ...line, quantity }));
  }
  isMoreThanOrdered(quantity: Amount): boolean {
    return toNumber(quantity) > (this.purchased().ordered ?? Infinity);
  }
  /** Accepts more pieces than were ordered from now on, without asking. */
  acceptAnyQuantity(): void {
    this.purchased.update((line) => ({ ...line, ordered: undefined }));
  }

  setPrice(price: Amount): void {
    this.reprice((line) => withPrice(line, price, this.terms()));
  }
  setForeignPrice(price: Amount): void {
    this.reprice((line) => withForeignPrice(line, price, this.terms()));
  }
  /** Sets the price before the vendor's discount, or the discount itself. Returns a message if the discount can't be applied. */
  setDiscount(kind: DiscountKind | undefined, typed: Pick<PurchasedPart, 'priceBefore' | 'discount'> = {}): string | undefined {
    const input = { priceBefore: this.price(), ...this.purchased(), ...typed };
    const { line, objection } = applyDiscount(input, kind, this.terms());
    // while the user is typing a price, its first digits may be less than the discount, so the discount is kept
    this.purchased.set(objection && typed.priceBefore ? { ...line, discount: input.discount } : line);
    return objection;
  }
  setPurchaseTax(tax: TaxCategory): void {
    this.purchased.update((line) => withPurchaseTax(line, tax, this.terms()));
  }

  setMargin(margin: Amount): void {
    this.purchased.update((line) => withMargin({ ...line, isPricedSince: undefined }, margin, this.terms()));
  }
  setSellingPrice(price: Amount): void {
    this.purchased.update((line) => withSellingPrice(line, price, this.terms()));
  }
  setSellingTax(sellingTax: TaxCategory): void {
    this.purchased.update((line) => ({ ...line, sellingTax }));
  }

  private reprice(change: (line: PurchasedPart) => PurchasedPart): void {
    const { hasMargins } = this.terms();
    this.purchased.update((line) =>
      hasMargins && !line.isPricedSince ? withMargin(change(line), line.margin, this.terms()) : change(line),
    );
  }
}
