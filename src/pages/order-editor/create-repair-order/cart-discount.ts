import { computed, signal } from '@angular/core';
import type { DiscountCode } from '#backend/discounts';
import type { Order, WholeDiscount } from '#backend/orders';
import type { Aside } from '#blocks/codes/applied-code';
import { billedShare } from '#rules/codes/spread-anew';
import { discountByPercent, discountByValue, onTopOf, percentOfAmount, typedOver } from '#rules/money/discount';
import { rateOf } from '#rules/money/line';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import type { Cart, Refusal, Row } from './cart';

/** "A" is an amount off the whole order, "P" a percent. */
export type DiscountOption = 'A' | 'P';

export interface DiscountDraft {
  discountOption: DiscountOption;
  discountValue: Amount;
}

/** What somebody types off the whole order. It falls on all rows, but for those that stay as they were billed. */
export class CartDiscount {
  readonly option = signal<DiscountOption>('A');
  /** As it was typed. */
  readonly value = signal<Amount>('');
  readonly isGiven = computed(() => !!toNumber(this.value()));
  /** What rows that came back keep of it. */
  readonly billedShare = computed(() => billedShare(this.cart.entries().map((entry) => entry.given())));
  /** What the others cost before it. */
  readonly price = computed(() => this.cart.entries().reduce((sum, entry) => sum + entry.price(), 0));
  private readonly asked = computed(() => {
    const value = toNumber(this.value());
    if (this.option() === 'P') return value;
    return percentOfAmount(value > 0 ? Math.max(0, value - this.billedShare()) : value, this.price());
  });
  /** What it takes off each row. */
  readonly percent = computed(() => Math.min(100, this.asked()));
  readonly terms = computed(() => ({
    discount_type: this.option() === 'A' ? ('AMOUNT' as const) : ('PERCENTAGE' as const),
    discount_value: toNumber(this.value()),
  }));
  /** What the stored order was given already. Others may leave it so, or give less, though it is more than they may give. */
  private readonly granted = signal<WholeDiscount | undefined>(undefined);
  /** A removed row or another option can leave a discount that may not be given. */
  readonly refusal = computed((): Refusal => {
    const [granted, requested] = [this.granted(), this.terms()];
    const isGranted = granted?.discount_type === requested.discount_type && requested.discount_value <= toNumber(granted.discount_value);
    return this.cart.refused(this.asked(), this.cart.entries(), undefined, isGranted ? 100 : this.cart.maxDiscount);
  });
  /** Another discount was typed than the stored one: less than what came back keeps, or a percent of nothing else. */
  readonly contradictsReturned = computed(() => {
    const [granted, { discount_type, discount_value }] = [this.granted(), this.terms()];
    const isStored = granted?.discount_type === discount_type && toNumber(granted.discount_value) === discount_value;
    if (!discount_value || isStored || !this.cart.hasReturns()) return false;
    return discount_type === 'AMOUNT' ? discount_value < round(this.billedShare()) : !this.price();
  });

  constructor(private readonly cart: Cart) {}

  /** A discount that may not be given becomes 0. */
  type(value: Amount): Refusal {
    this.value.set(value);
    const refusal = this.refusal();
    if (refusal) this.value.set(0);
    if (this.isGiven()) for (const list of this.cart.lists) list.discount.set(0);
    return refusal;
  }
  drop(): void {
    if (this.isGiven()) this.type(0);
  }

  /** All that is given on more than one row. */
  private get wholes() {
    return [this.value, ...this.cart.lists.map(({ discount }) => discount)];
  }
  private typedInRows(): Amount[] {
    const typed = this.cart.entries().flatMap((entry) => (entry.given().instead_of === undefined ? [] : [entry.given()]));
    return typed.map(({ hasDiscountPercent, discount, discountValue }) => (hasDiscountPercent ? discount : discountValue));
  }

  /** A code takes the place of what is given on the whole order. */
  makeRoom({ applicable_for, discount_value, promotion_rule }: Partial<DiscountCode>): Aside {
    if (!toNumber(discount_value) && !promotion_rule) this.giveToRows();
    const replaced = discount_value && !applicable_for ? this.wholes : [this.value];
    const aside = { wholes: replaced.map((discount) => discount()), rows: this.typedInRows() };
    for (const discount of replaced) if (toNumber(discount())) discount.set(0);
    return aside;
  }
  /** The code has gone again. What was typed since then stands instead. */
  putBack({ wholes, rows }: Aside): void {
    const isTyped =
      this.wholes.some((discount) => toNumber(discount())) || this.typedInRows().some((typedInRow) => !rows.includes(typedInRow));
    if (!isTyped) wholes.forEach((value, index) => this.wholes[index]!.set(value));
  }
  /** The rows take it over. An order names either that or its code, and one that only brings points takes nothing's place. */
  private giveToRows(): void {
    const [percent, isAmount] = [this.percent(), this.option() === 'A'];
    if (!percent) return;
    const discounted = <R extends Row>(row: R): R => {
      const whole = onTopOf(row.discount, percent);
      return isAmount ? discountByValue(row, (rateOf(row) * toNumber(row.quantity) * whole) / 100) : discountByPercent(row, whole);
    };
    for (const entry of this.cart.entries()) if (entry.price()) entry.given.update((row) => typedOver(row, discounted(row)));
    this.value.set(0);
  }

  /** Takes over that of a stored order. Older ones don't tell what of their rows' discounts it is. */
  load({ whole_discount: typed, discount_code_id, services_break_up, parts_break_up }: Order): void {
    const isTold = [...services_break_up, ...parts_break_up].some(({ own_discount }) => own_discount !== undefined);
    if (!typed || discount_code_id || !isTold) return;
    this.option.set(typed.discount_type === 'PERCENTAGE' ? 'P' : 'A');
    this.value.set(typed.discount_value);
    this.granted.set(typed);
  }

  draft(): DiscountDraft {
    return { discountOption: this.option(), discountValue: this.value() };
  }
  restore({ discountOption, discountValue }: DiscountDraft): void {
    this.option.set(discountOption);
    this.value.set(discountValue);
  }
}
