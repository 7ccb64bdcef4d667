import { computed, signal } from '@angular/core';
import type { CustomerAmcPackage } from '#backend/contracts';
import type { Order } from '#backend/orders';
import {
  applyContract,
  contractBefore,
  discountOn,
  dropExceeded,
  givesMore,
  offeredRows,
  recognizeContract,
  scarceItems,
  withoutContract,
} from '#rules/contracts/discounts';
import { toNumber } from '#rules/money/rounding';
import { itemId } from '#rules/orders/cart';
import type { Cart, Row } from './cart';

export interface ContractDraft {
  /** The contract whose items were put into the cart: what the user took out again isn't offered a second time. */
  offered?: number;
  applied?: number;
}

/** The maintenance contract of the vehicle that a cart is for. */
export class CartContract {
  /** Undefined while it isn't known, and for a vehicle without one. */
  readonly held = signal<CustomerAmcPackage | undefined>(undefined);
  /** The contract whose discount the order takes. */
  readonly applied = signal<number | undefined>(undefined);
  /** By the stored order the contract itself is paid. It takes nothing off there. */
  private readonly isOwnSale = signal(false);
  private readonly rows = computed<Row[]>(() => [...this.cart.services.given(), ...this.cart.parts.given()]);
  /** The contract has a discount for this cart that the user didn't take. */
  readonly isForgotten = computed(() => {
    const contract = this.held();
    return !!contract && givesMore(this.rows(), contract, this.maySplit);
  });
  /** A part that the parts desk has moved on stays one line, and so does what came back. */
  private readonly maySplit = (row: Row) => !row.billed && !this.cart.isOnItsWay(row);

  private offered?: number;
  private readonly offeredContent = signal('');
  private readonly content = computed(() => {
    const entries = [...this.cart.services.entries(), ...this.cart.parts.entries()];
    return JSON.stringify(entries.map((entry) => [itemId(entry.given()), entry.given().quantity, entry.isAsOffered]));
  });
  /** The cart holds what the contract put there, and nobody did anything with it. */
  readonly isUntouched = computed(() => !this.applied() && this.content() === this.offeredContent());

  constructor(private readonly cart: Cart) {}

  private changeRows(change: <R extends Row>(rows: readonly R[]) => R[]): boolean {
    const services = this.cart.services.changeAll(change);
    return this.cart.parts.changeAll(change) || services;
  }

  /** Takes the vehicle's contract. Without one, what another contract gave is gone. `order`: the stored order that is changed. */
  hold(contract?: CustomerAmcPackage, order?: Order): void {
    const id = contract?.customer_package_id;
    this.isOwnSale.set(!!order?.amc_invoice);
    if (this.applied() !== id) this.leave();
    if (!contract) return this.held.set(undefined);
    const isUnderIt = order?.customer_amc_package_id === id && !order?.amc_invoice;
    const held = isUnderIt ? contractBefore(contract, order!) : contract;
    this.held.set(held);
    if (isUnderIt) this.changeRows((rows) => recognizeContract(rows, held));
    this.dropExceeded();
  }

  /**
   * A new order begins with what is left of the contract, unless its cart holds services, or parts, already. Tells whether that was
   * still to be done.
   */
  offer(): boolean {
    const contract = this.held();
    if (!contract || contract.customer_package_id === this.offered) return false;
    this.offered = contract.customer_package_id;
    const { services, parts } = this.cart;
    const rows = offeredRows(contract);
    if (!services.entries().length) services.take(rows.services);
    if (!parts.entries().length) parts.take(rows.parts);
    this.offeredContent.set(this.content());
    return true;
  }

  /** Tells whether the contract gives anything on what is in the cart. */
  apply(): boolean {
    const contract = this.held()!;
    this.changeRows((rows) => applyContract(rows, contract, this.maySplit));
    const isUsed = this.rows().some(({ by_contract }) => by_contract);
    if (isUsed) this.applied.set(contract.customer_package_id);
    return isUsed;
  }

  /** What the contract has left of items of which the cart holds more. */
  scarce(): { name: string; left: number }[] {
    const { services, parts } = this.held()!;
    return [...scarceItems(this.cart.services.given(), services), ...scarceItems(this.cart.parts.given(), parts)];
  }

  /** Takes off what the contract has no more of. Tells whether there was any. */
  dropExceeded(): boolean {
    const contract = this.held();
    return !!contract && !!this.applied() && this.changeRows((rows) => dropExceeded(rows, contract));
  }

  /** The order leaves the contract, and loses its discounts. */
  leave(): void {
    this.applied.set(undefined);
    this.changeRows((rows) => rows.map(withoutContract));
  }

  /** Percent that the row has from the contract without being included. `had`: what it was given before anything was typed. */
  givenOn(row: Row, had: number): number {
    const contract = this.held();
    if (!contract || !this.applied() || this.isOwnSale()) return 0;
    const { item, discount } = discountOn(row, contract);
    return item || had < discount ? 0 : toNumber(discount);
  }

  /** Whether the row is the service by which the contract itself is sold. */
  isSoldBy(row: Row): boolean {
    return 'service' in row && row.service.service_id === this.held()?.service_id;
  }

  /** What the contract's own invoice tells of it. */
  terms() {
    const contract = this.held();
    if (!contract) return undefined;
    const { services: amcServices, parts: amcParts, discount_on_parts: part_discount, discount_on_services: service_discount } = contract;
    return { amcServices, amcParts, amcOtherDiscounts: { part_discount, service_discount } };
  }

  draft(): ContractDraft {
    return { offered: this.offered, applied: this.applied() };
  }
  restore({ offered, applied }: ContractDraft = {}): void {
    this.offered = offered;
    this.applied.set(applied);
  }
}
