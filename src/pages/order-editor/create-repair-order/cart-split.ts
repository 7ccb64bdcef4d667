import { computed, signal } from '@angular/core';
import { discountByPercent, withoutTypedDiscount } from '#rules/money/discount';
import { toNumber, type Amount } from '#rules/money/rounding';
import type { InsuranceCharges } from '#rules/money/split';
import type { Cart, Row } from './cart';

export interface SplitDraft extends InsuranceCharges {
  isOn: boolean;
}

/** The insurer's share of a row in percent. Without a share, the insurer pays the whole row; an emptied field counts as 0. */
export const insurerShare = ({ insurance_percentage }: Row) => Math.max(0, toNumber(insurance_percentage ?? 100));

/** Removes the discount from a row, because split bills have none. Items that a contract has paid for keep it. */
export const withoutDiscount = <R extends Row>(row: R): R => (row.by_contract ? row : discountByPercent(row, 0));

/** How the customer and the insurer split the bill of a cart. */
export class CartSplit {
  readonly isOn = signal(false);
  readonly salvage = signal<Amount>(0);
  readonly deductibles = signal<Amount>(0);
  /**
   * Whether the split bill ignores discounts. Those of packages and agreements stay in the rows, and apply again when the bill is no longer
   * split.
   */
  readonly leavesOutDiscounts = computed(
    () =>
      this.isOn() &&
      [...this.cart.services.enteredRows(), ...this.cart.parts.enteredRows()].some((row) => !row.by_contract && toNumber(row.discount)),
  );

  constructor(private readonly cart: Cart) {}

  /** Removes codes and the discounts that the user entered, because a split bill has none. */
  turnOn(): void {
    this.cart.code.drop();
    this.cart.discount.value.set('');
    for (const list of [this.cart.services, this.cart.parts]) {
      list.discount.set(0);
      list.change(withoutTypedDiscount);
    }
    this.isOn.set(true);
  }

  /** The rows with the insurer's share, as they are billed. */
  withShares<R extends Row>(rows: R[]): R[] {
    return this.isOn() ? rows.map((row) => ({ ...row, insurance_percentage: insurerShare(row) })) : rows;
  }

  draft(): SplitDraft {
    return { isOn: this.isOn(), salvage: this.salvage(), deductibles: this.deductibles() };
  }
  restore({ isOn, salvage, deductibles }: SplitDraft = { isOn: false, salvage: 0, deductibles: 0 }): void {
    this.isOn.set(isOn);
    this.salvage.set(salvage);
    this.deductibles.set(deductibles);
  }
}
