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
  /** The contract whose items were put into the cart. This is done only once, so that items that the user removed don't come back. */
  offered?: number;
  applied?: number;
}

/** The maintenance contract of the vehicle that the cart is for. */
export class CartContract {
  /** Undefined until the contract is loaded, and for a vehicle without one. */
  readonly current = signal<CustomerAmcPackage | undefined>(undefined);
  /** The id of the contract whose discount the order uses. */
  readonly applied = signal<number | undefined>(undefined);
  /** The stored order is the sale of the contract itself, which gets no discount from it. */
  private readonly isContractSale = signal(false);
  private readonly rows = computed<Row[]>(() => [...this.cart.services.enteredRows(), ...this.cart.parts.enteredRows()]);
  /** Whether the contract has a discount for this cart that the user hasn't applied. */
  readonly hasUnusedDiscount = computed(() => {
    const contract = this.current();
    return !!contract && givesMore(this.rows(), contract, this.maySplit);
  });
  /**
   * Whether a row may be split into pieces that the contract includes and others. Not if pieces were returned or the parts desk is
   * processing the part.
   */
  private readonly maySplit = (row: Row) => !row.billed && !this.cart.isBeingIssued(row);

  private offered?: number;
  private readonly offeredContent = signal('');
  private readonly content = computed(() => {
    const entries = [...this.cart.services.entries(), ...this.cart.parts.entries()];
    return JSON.stringify(entries.map((entry) => [itemId(entry.entered()), entry.entered().quantity, entry.isAsOffered]));
  });
  /** Whether the cart still contains exactly what the contract has put into it. */
  readonly isUntouched = computed(() => !this.applied() && this.content() === this.offeredContent());

  constructor(private readonly cart: Cart) {}

  private changeRows(change: <R extends Row>(rows: readonly R[]) => R[]): boolean {
    const services = this.cart.services.changeAll(change);
    return this.cart.parts.changeAll(change) || services;
  }

  /** Sets the vehicle's contract and removes the discounts of any other contract. `order` is the stored order that is being edited. */
  setCurrent(contract?: CustomerAmcPackage, order?: Order): void {
    const id = contract?.customer_package_id;
    this.isContractSale.set(!!order?.amc_invoice);
    if (this.applied() !== id) this.remove();
    if (!contract) return this.current.set(undefined);
    const usesContract = order?.customer_amc_package_id === id && !order?.amc_invoice;
    const available = usesContract ? contractBefore(contract, order!) : contract;
    this.current.set(available);
    if (usesContract) this.changeRows((rows) => recognizeContract(rows, available));
    this.dropExceeded();
  }

  /**
   * Fills the cart of a new order with what is left of the contract. Services, or parts, are only added if the cart has none yet. Returns
   * false without a contract, or if this was done before.
   */
  addIncludedItems(): boolean {
    const contract = this.current();
    if (!contract || contract.customer_package_id === this.offered) return false;
    this.offered = contract.customer_package_id;
    const { services, parts } = this.cart;
    const rows = offeredRows(contract);
    if (!services.entries().length) services.setPickedRows(rows.services);
    if (!parts.entries().length) parts.setPickedRows(rows.parts);
    this.offeredContent.set(this.content());
    return true;
  }

  /** Applies the contract's discounts. Returns whether any row has one. */
  apply(): boolean {
    const contract = this.current()!;
    this.changeRows((rows) => applyContract(rows, contract, this.maySplit));
    const isUsed = this.rows().some(({ by_contract }) => by_contract);
    if (isUsed) this.applied.set(contract.customer_package_id);
    return isUsed;
  }

  /** The items of which the cart contains more than the contract has left. */
  exceededItems(): { name: string; left: number }[] {
    const { services, parts } = this.current()!;
    return [...scarceItems(this.cart.services.enteredRows(), services), ...scarceItems(this.cart.parts.enteredRows(), parts)];
  }

  /** Removes the contract's discount from items that exceed what the contract has left. Returns whether there were any. */
  dropExceeded(): boolean {
    const contract = this.current();
    return !!contract && !!this.applied() && this.changeRows((rows) => dropExceeded(rows, contract));
  }

  /** Removes the contract and its discounts from the order. */
  remove(): void {
    this.applied.set(undefined);
    this.changeRows((rows) => rows.map(withoutContract));
  }

  /**
   * The percent that the row gets from the contract's general discount. 0 if the contract includes the item itself. `previousPercent` is
   * the row's percent before the user entered another one.
   */
  generalDiscountOn(row: Row, previousPercent: number): number {
    const contract = this.current();
    if (!contract || !this.applied() || this.isContractSale()) return 0;
    const { item, discount } = discountOn(row, contract);
    return item || previousPercent < discount ? 0 : toNumber(discount);
  }

  /** Whether the row is the service under which the contract itself is sold. */
  isSoldBy(row: Row): boolean {
    return 'service' in row && row.service.service_id === this.current()?.service_id;
  }

  /** The contract's terms, as its own invoice shows them. */
  terms() {
    const contract = this.current();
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
