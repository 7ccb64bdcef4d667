import { computed, signal } from '@angular/core';
import type { DiscountCode } from '#backend/discounts';
import type { Order, WholeDiscount } from '#backend/orders';
import type { ReplacedDiscounts } from '#blocks/codes/applied-code';
import { billedShare } from '#rules/codes/redistribute-discount';
import { discountByPercent, discountByValue, combinePercents, percentOfAmount, withTypedDiscount } from '#rules/money/discount';
import { rateOf } from '#rules/money/line';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import type { Cart, Refusal, Row } from './cart';

/** "A" is an amount off the whole order, "P" a percent. */
export type DiscountOption = 'A' | 'P';

export interface DiscountDraft {
  discountOption: DiscountOption;
  discountValue: Amount;
}

/** The discount that the user enters for the whole order. It is spread over all rows, except for those that stay as they were billed. */
export class CartDiscount {
  readonly option = signal<DiscountOption>('A');
  /** As the user typed it. */
  readonly value = signal<Amount>('');
  readonly isSet = computed(() => !!toNumber(this.value()));
  /** The share of the discount that rows with returned items keep. */
  readonly billedShare = computed(() => billedShare(this.cart.entries().map((entry) => entry.entered())));
  /** The price of the other rows before this discount. */
  readonly price = computed(() => this.cart.entries().reduce((sum, entry) => sum + entry.price(), 0));
  private readonly requestedPercent = computed(() => {
    const value = toNumber(this.value());
    if (this.option() === 'P') return value;
    return percentOfAmount(value > 0 ? Math.max(0, value - this.billedShare()) : value, this.price());
  });
  /** The percent that is taken off each row. */
  readonly percent = computed(() => Math.min(100, this.requestedPercent()));
  readonly terms = computed(() => ({
    discount_type: this.option() === 'A' ? ('AMOUNT' as const) : ('PERCENTAGE' as const),
    discount_value: toNumber(this.value()),
  }));
  /** The discount of the stored order. Other users may keep or lower it, even if it exceeds their own limit. */
  private readonly storedDiscount = signal<WholeDiscount | undefined>(undefined);
  /** Why the discount is refused, if it is. A valid discount can become invalid when a row is removed or the option is changed. */
  readonly refusal = computed((): Refusal => {
    const [stored, requested] = [this.storedDiscount(), this.terms()];
    const isAllowed = stored?.discount_type === requested.discount_type && requested.discount_value <= toNumber(stored.discount_value);
    return this.cart.refusalOf(this.requestedPercent(), this.cart.entries(), undefined, isAllowed ? 100 : this.cart.maxDiscount);
  });
  /**
   * Whether the user changed the discount in a way that conflicts with returned items: to an amount below the share that these keep, or to
   * a percent although there are no other items.
   */
  readonly contradictsReturned = computed(() => {
    const [stored, { discount_type, discount_value }] = [this.storedDiscount(), this.terms()];
    const isStored = stored?.discount_type === discount_type && toNumber(stored.discount_value) === discount_value;
    if (!discount_value || isStored || !this.cart.hasReturns()) return false;
    return discount_type === 'AMOUNT' ? discount_value < round(this.billedShare()) : !this.price();
  });

  constructor(private readonly cart: Cart) {}

  /** Sets the discount. A discount that isn't allowed becomes 0. */
  enter(value: Amount): Refusal {
    this.value.set(value);
    const refusal = this.refusal();
    if (refusal) this.value.set(0);
    if (this.isSet()) for (const list of this.cart.lists) list.discount.set(0);
    return refusal;
  }
  clear(): void {
    if (this.isSet()) this.enter(0);
  }

  /** All discounts that apply to more than one row. */
  private get sharedDiscounts() {
    return [this.value, ...this.cart.lists.map(({ discount }) => discount)];
  }
  private typedRowDiscounts(): Amount[] {
    const typed = this.cart.entries().flatMap((entry) => (entry.entered().instead_of === undefined ? [] : [entry.entered()]));
    return typed.map(({ hasDiscountPercent, discount, discountValue }) => (hasDiscountPercent ? discount : discountValue));
  }

  /** Removes the discounts that a code replaces, and returns them. */
  makeRoom({ applicable_for, discount_value, promotion_rule }: Partial<DiscountCode>): ReplacedDiscounts {
    if (!toNumber(discount_value) && !promotion_rule) this.moveToRows();
    const replaced = discount_value && !applicable_for ? this.sharedDiscounts : [this.value];
    const aside = { wholes: replaced.map((discount) => discount()), rows: this.typedRowDiscounts() };
    for (const discount of replaced) if (toNumber(discount())) discount.set(0);
    return aside;
  }
  /** Restores the discounts that a code had replaced, unless the user has entered others since. */
  putBack({ wholes, rows }: ReplacedDiscounts): void {
    const isTyped =
      this.sharedDiscounts.some((discount) => toNumber(discount())) ||
      this.typedRowDiscounts().some((discount) => !rows.includes(discount));
    if (!isTyped) wholes.forEach((value, index) => this.sharedDiscounts[index]!.set(value));
  }
  /**
   * Moves the order's discount into its rows. An order stores either such a discount or a code, and a code that only gives loyalty points
   * must not replace a discount.
   */
  private moveToRows(): void {
    const [percent, isAmount] = [this.percent(), this.option() === 'A'];
    if (!percent) return;
    const discounted = <R extends Row>(row: R): R => {
      const totalPercent = combinePercents(row.discount, percent);
      return isAmount
        ? discountByValue(row, (rateOf(row) * toNumber(row.quantity) * totalPercent) / 100)
        : discountByPercent(row, totalPercent);
    };
    for (const entry of this.cart.entries()) if (entry.price()) entry.entered.update((row) => withTypedDiscount(row, discounted(row)));
    this.value.set(0);
  }

  /** Loads the discount of a stored order. Not for older orders, which don't say how much of their rows' discounts belongs to it. */
  load({ whole_discount, discount_code_id, services_break_up, parts_break_up }: Order): void {
    const hasOwnDiscounts = [...services_break_up, ...parts_break_up].some(({ own_discount }) => own_discount !== undefined);
    if (!whole_discount || discount_code_id || !hasOwnDiscounts) return;
    this.option.set(whole_discount.discount_type === 'PERCENTAGE' ? 'P' : 'A');
    this.value.set(whole_discount.discount_value);
    this.storedDiscount.set(whole_discount);
  }

  draft(): DiscountDraft {
    return { discountOption: this.option(), discountValue: this.value() };
  }
  restore({ discountOption, discountValue }: DiscountDraft): void {
    this.option.set(discountOption);
    this.value.set(discountValue);
  }
}
