import { computed, signal } from '@angular/core';
import { discountByPercent, withoutTyped } from '#rules/money/discount';
import { toNumber, type Amount } from '#rules/money/rounding';
import type { InsuranceCharges } from '#rules/money/split';
import type { Cart, Row } from './cart';

export interface SplitDraft extends InsuranceCharges {
  isOn: boolean;
}

/** The insurer's share of a row in percent. A row that names none is all the insurer's; an emptied field counts as 0. */
export const insurerShare = ({ insurance_percentage }: Row) => Math.max(0, toNumber(insurance_percentage ?? 100));

/** The row as a shared bill takes it: without its discount, but for what a contract has paid for. */
export const withoutDiscount = <R extends Row>(row: R): R => (row.by_contract ? row : discountByPercent(row, 0));

/** How customer and insurer share the bill of a cart. */
export class CartSplit {
  readonly isOn = signal(false);
  readonly salvage = signal<Amount>(0);
  readonly deductibles = signal<Amount>(0);
  /**
   * Whether the shared bill leaves out discounts. Those of packages and agreements stay with the rows, and count again once the bill is the
   * customer's alone.
   */
  readonly leavesOutDiscounts = computed(
    () =>
      this.isOn() && [...this.cart.services.given(), ...this.cart.parts.given()].some((row) => !row.by_contract && toNumber(row.discount)),
  );

  constructor(private readonly cart: Cart) {}

  /** A shared bill takes no discounts and no codes: what somebody typed is gone. */
  turnOn(): void {
    this.cart.code.drop();
    this.cart.discount.value.set('');
    for (const list of [this.cart.services, this.cart.parts]) {
      list.discount.set(0);
      list.change(withoutTyped);
    }
    this.isOn.set(true);
  }

  /** The rows as they are billed. */
  shared<R extends Row>(rows: R[]): R[] {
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
