import { computed, signal } from '@angular/core';
import { text } from '#core/words/text';
import { toGarageProperties } from '#backend/garage-properties';
import type { CustomerCredit } from '#backend/customers';
import type { TaxCategory } from '#backend/lists';
import type { Order, WholeDiscount } from '#backend/orders';
import { isIncluded } from '#rules/contracts/discounts';
import {
  discountByOrder,
  discountByPercent,
  discountByValue,
  fixedAmountDiscount,
  followDiscount,
  firstPercentOf,
  combinePercents,
  refusedPercent,
  withTypedDiscount,
  withoutTypedDiscount,
} from '#rules/money/discount';
import { AppliedCode, type CodeDraft } from '#blocks/codes/applied-code';
import { rateOf, rowAmounts, type RateTerms } from '#rules/money/line';
import { toNumber, type Amount } from '#rules/money/rounding';
import { sumAmounts, totalsOf } from '#rules/money/totals';
import { isInIssuance } from '#rules/orders/allowed';
import {
  asBilled,
  cartFromOrder,
  itemId,
  splitReturnedRow,
  rowsFromLines,
  type PartLineItem,
  type ServiceLineItem,
  typedRate,
  withDefaultTax,
  withRate,
} from '#rules/orders/cart';
import { orderRowsOfPackage } from '#rules/packages/package-rows';
import { ItemRow, type Objection } from '#blocks/orders/item-row';
import { CartContract, type ContractDraft } from './cart-contract';
import { CartDiscount, type DiscountDraft } from './cart-discount';
import { CartSplit, type SplitDraft, withoutDiscount } from './cart-split';
import { NO_MORE_INCLUDED, percentError } from './order-errors';

export type Row = ServiceLineItem | PartLineItem;
export type Refusal = ReturnType<typeof refusedPercent> | 'aboveLimitTogether';

/** A row of the order. */
export class CartEntry<R extends Row = Row> extends ItemRow<R> {
  /** The price before tax to which a discount on the whole order applies. 0 for rows that are excluded from it. */
  readonly price = computed(() => {
    const row = this.entered();
    return isIncluded(row) || row.billed ? 0 : rowAmounts(row, this.list.cart.terms()).cost;
  });

  constructor(
    readonly list: CartList<R>,
    row: R,
  ) {
    super(
      row,
      () => list.cart.terms(),
      (input) => list.discounted(input),
    );
  }

  override settleRate(): Objection {
    if (Number(typedRate(this.entered()) || -1) >= 0) return undefined;
    this.setRate(0);
    return text("The price can't be below 0");
  }
  override setQuantity(quantity: Amount): Objection {
    super.setQuantity(quantity);
    return this.list.cart.contract.dropExceeded() ? NO_MORE_INCLUDED : undefined;
  }
  override settleQuantity(): Objection {
    const [billed, additional] = splitReturnedRow(this.row());
    if (!billed || !additional) return undefined;
    const canTakeAdditional = ({ entered }: CartEntry<R>) => {
      const row = entered();
      return (
        !row.billed && !row.is_sold && !toNumber(row.discount) && itemId(row) === itemId(additional) && rateOf(row) === rateOf(additional)
      );
    };
    // typing the quantity again replaces the additional pieces instead of adding to them
    const existing = this.list.entries().find(canTakeAdditional);
    this.list.setCompleteRows(
      this.list.entries().flatMap((entry) => {
        if (entry === existing) return { ...entry.entered(), quantity: additional.quantity };
        return entry === this ? (existing ? [billed] : [billed, additional]) : entry.entered();
      }),
    );
    return text('Returned pieces stay as they were billed. The others have their own row.');
  }
  set(changes: { description: string } | { insurance_percentage: Amount }): void {
    this.entered.update((row) => ({ ...row, ...changes }));
  }
  /** A percent that isn't allowed becomes 0. */
  override setDiscount(percent: Amount): Objection {
    const refusal = refusedPercent(percent, undefined);
    this.entered.update((row) => withTypedDiscount(row, discountByPercent(row, refusal ? 0 : percent)));
    return refusal && percentError(refusal, undefined);
  }
  override setDiscountValue(value: Amount): Objection {
    this.entered.update((row) => withTypedDiscount(row, discountByValue(row, value)));
    return undefined;
  }
  remove(): void {
    this.list.entries.update((entries) => entries.filter((entry) => entry !== this));
  }
}

/** Whether the row can get other discounts. Returned items, and those that a contract has paid for, stay as they are. */
const isDiscountable = (row: Row) => !row.billed && !isIncluded(row);

/** The services or the parts of the order. */
export class CartList<R extends Row = Row> {
  readonly entries = signal<readonly CartEntry<R>[]>([]);
  readonly rows = computed(() => this.entries().map((entry) => entry.row()));
  readonly amounts = computed(() => this.entries().map((entry) => entry.amounts()));
  /** Whether rates include tax. Undefined until the garage's settings are loaded or the user decides. */
  readonly taxInclusive = signal<boolean | undefined>(undefined);
  readonly isTaxInclusive = computed(() => this.taxInclusive() ?? this.inclusiveByDefault);
  /** A percent for all rows, including those that are added while the page is open. With 0, each row has its own. */
  readonly discount = signal<Amount>(0);

  constructor(
    readonly cart: Cart,
    private readonly inclusiveByDefault: boolean,
  ) {}

  /** The rows as they were entered, without discounts on the whole order. */
  enteredRows(): R[] {
    return this.entries().map((entry) => entry.entered());
  }

  /** Keeps the entries of existing items, so that only new ones are rendered. */
  setRows(rows: readonly R[]): void {
    const existing = [...this.entries()];
    const entryOf = (row: R) => {
      const at = existing.findIndex((entry) => itemId(entry.entered()) === itemId(row));
      if (at < 0) return new CartEntry(this, row);
      const [entry] = existing.splice(at, 1) as [CartEntry<R>];
      entry.entered.set(row);
      return entry;
    };
    this.entries.set(rows.map(entryOf));
  }

  /**
   * Sets the rows that a picker returned, and completes them, for example with the tax. Returns whether they exceed what the contract
   * includes.
   */
  setPickedRows(picked: readonly R[]): boolean {
    return this.setCompleteRows(picked.map((row) => this.completed(row)));
  }
  completed(row: R): R {
    const { insurance_percentage = 100 } = row;
    return followDiscount(withDefaultTax({ ...withRate(row, toNumber(rateOf(row))), insurance_percentage }, this.cart.taxes));
  }
  /** Like `setPickedRows`, for rows that are complete. */
  setCompleteRows(rows: readonly R[]): boolean {
    this.setRows(rows);
    const isExceeded = this.cart.contract.dropExceeded();
    this.cart.giveCredit();
    return isExceeded;
  }

  /** The percent that the row has from its package or contract. The user's discount for all rows applies in addition to it. */
  private basePercent(row: R): number {
    const rowPercent = toNumber(row.instead_of ?? row.discount);
    if (!row.is_sold && !row.by_credit) return rowPercent;
    // split bills are stored without the discounts of their packages
    return Math.max(Math.min(toNumber(row.by_package), rowPercent), this.cart.contract.generalDiscountOn(row, rowPercent));
  }
  /** The percent that the user gave on all rows, also if it was stored since. 0 if the rows differ. */
  readonly percent = computed((): Amount => {
    if (toNumber(this.discount())) return this.discount();
    const percents = this.enteredRows()
      .filter(isDiscountable)
      .map((row) => firstPercentOf(row.discount, this.basePercent(row)));
    const [first = 0] = percents;
    return percents.every((percent) => percent === first) ? first : 0;
  });

  /** Replaces the discounts that were typed or agreed for single rows by one percent. A percent that isn't allowed becomes 0. */
  discountAll(percent: Amount): Refusal {
    const refusal = this.cart.refusalOf(percent, this.entries(), (row) => this.basePercent(row as R));
    // if the rows have different percents, the field shows none: emptying it changes nothing, but a typed 0 removes them
    if (percent !== '' || toNumber(this.percent()))
      this.change((row) => (isDiscountable(row) ? withTypedDiscount(row, discountByPercent(row, this.basePercent(row))) : row));
    this.discount.set(refusal ? 0 : percent);
    if (toNumber(this.discount())) this.cart.discount.clear();
    return refusal;
  }

  change(change: (row: R) => R): void {
    for (const { entered } of this.entries()) entered.update(change);
  }
  /** Changes all rows in one step, for changes where rows depend on each other. Returns whether any row has changed. */
  changeAll(change: (rows: readonly R[]) => readonly R[]): boolean {
    const before = this.enteredRows();
    const after = change(before);
    this.setRows(after);
    return after.some((row, index) => row !== before[index]);
  }

  /**
   * Applies the discounts on the whole order to a row. They are taken off what is left after the row's own discount, such as that of its
   * package.
   */
  discounted(row: R): R {
    if (row.billed) return asBilled(row, this.cart.terms());
    if (isIncluded(row)) return row;
    if (this.cart.split.isOn()) return withoutDiscount(row);
    const { discount, terms } = this.cart;
    if (discount.percent()) {
      const totalPercent = combinePercents(row.discount, discount.percent());
      const discounted = discount.option() === 'A' ? fixedAmountDiscount(row, totalPercent, terms()) : discountByOrder(row, totalPercent);
      return { ...discounted, own_discount: toNumber(row.discount) };
    }
    // returned items use up the whole discount: this row takes part in it, but with a share of 0 for now
    if (discount.isSet()) return { ...row, own_discount: toNumber(row.discount) };
    return this.cart.code.discounted(this.withPercent(row));
  }
  private withPercent(row: R): R {
    const percent = toNumber(this.discount());
    return percent ? withTypedDiscount(row, discountByOrder(row, combinePercents(this.basePercent(row), percent))) : row;
  }
  /** The rows with the percent for all of them, but without discounts on the whole order. */
  rowsWithCommonPercent(): R[] {
    return this.enteredRows().map((row) => (isDiscountable(row) ? this.withPercent(row) : row));
  }
}

const DEFAULTS = toGarageProperties([]);

interface CartOptions {
  /** The garage's `is_tax_applicable`: whether it charges tax at all. */
  isGstActive?: boolean;
  /** The parts desk issues the parts of the stored order individually. */
  isIssuingParts?: boolean;
  /** The highest percent that the user may give; missing means no limit. */
  maxDiscount?: number | null;
  customerId?: number;
  time_zone?: string;
}

/** A cart as the browser keeps it until the order is stored. */
export interface CartDraft extends DiscountDraft {
  services: ServiceLineItem[];
  parts: PartLineItem[];
  serviceTaxInclusive?: boolean;
  partTaxInclusive?: boolean;
  serviceDiscount: Amount;
  partDiscount: Amount;
  contract?: ContractDraft;
  split?: SplitDraft;
  code?: CodeDraft;
}

/** The cart of an order. Discounts on the whole order are recalculated whenever a row changes. */
export class Cart {
  readonly isGstActive: boolean;
  /** Whether the parts desk is processing the part. Then only the desk may change its quantity. */
  readonly isBeingIssued: (row: Row) => boolean;
  readonly maxDiscount: number | null | undefined;
  readonly services = new CartList<ServiceLineItem>(this, DEFAULTS.service_tax_inclusive);
  readonly parts = new CartList<PartLineItem>(this, DEFAULTS.part_tax_inclusive);
  readonly lists: readonly CartList[] = [this.services, this.parts];
  readonly contract = new CartContract(this);
  readonly split = new CartSplit(this);
  readonly discount = new CartDiscount(this);
  readonly code: AppliedCode;

  /** The garage's tax categories. Empty until they are loaded. */
  taxes: readonly TaxCategory[] = [];
  private credit: Partial<CustomerCredit> = {};
  /** The stored order is a counter sale. Only its invoice is edited here. */
  private readonly isCounterSale = signal(false);

  readonly terms = computed<RateTerms>(() => ({
    isGstActive: this.isGstActive,
    serviceTaxInclusive: this.services.isTaxInclusive(),
    partTaxInclusive: this.parts.isTaxInclusive(),
  }));
  readonly isEmpty = computed(() => this.lists.every((list) => !list.entries().length));
  /** Whether items of the stored order were returned. Then the user can't change who pays the bill any more. */
  readonly hasReturns = computed(() => this.entries().some((entry) => entry.entered().billed));
  readonly totals = computed(() => totalsOf(this.services.amounts(), this.parts.amounts()));

  readonly entries = computed(() => this.lists.flatMap((list) => list.entries()));
  /** The discount on the whole order, as it is stored. */
  readonly wholeDiscount = computed((): WholeDiscount | undefined => (this.discount.isSet() ? this.discount.terms() : this.code.terms()));

  constructor({ isGstActive = false, isIssuingParts = false, maxDiscount, customerId, time_zone }: CartOptions) {
    this.isGstActive = isGstActive;
    this.isBeingIssued = (row) => 'part' in row && isInIssuance(row, { part_issuance_enabled: isIssuingParts });
    this.maxDiscount = maxDiscount;
    this.code = new AppliedCode({
      services: () => this.services.enteredRows(),
      parts: () => this.parts.enteredRows(),
      terms: this.terms,
      change: (change) => {
        for (const list of this.lists) list.change(change);
      },
      value: (counts) => this.valueForCode(counts),
      total: () => this.totals().order.total,
      customerId: () => customerId,
      time_zone,
      removeReplacedDiscounts: (code) => this.discount.makeRoom(code),
      restoreReplacedDiscounts: (aside) => this.discount.putBack(aside),
      kept: withoutTypedDiscount,
      clearDiscounts: () => {
        for (const list of this.lists) {
          list.discount.set(0);
          list.change(withoutTypedDiscount);
        }
      },
    });
  }

  /**
   * The value that is compared with a code's minimum: for a repair order the sum of its rates as entered, for a counter sale the total
   * without the code.
   */
  private valueForCode(counts: (row: Row) => boolean): number {
    const rows = [...this.services.enteredRows(), ...this.parts.enteredRows()].filter(counts);
    if (this.isCounterSale()) return sumAmounts(rows.map((row) => rowAmounts(row, this.terms()))).total;
    return rows.reduce((sum, row) => sum + rateOf(row) * toNumber(row.quantity), 0);
  }

  /**
   * Why a percent can't be taken off these rows. The user's limit applies to all discounts of a row together: `keptPercent` returns the
   * discount that a row keeps in addition.
   */
  refusalOf(
    percent: Amount,
    entries: readonly CartEntry[],
    keptPercent: (row: Row) => Amount = (row) => row.discount,
    limit = this.maxDiscount,
  ): Refusal {
    const refusal = refusedPercent(percent, limit);
    if (refusal || !toNumber(percent)) return refusal;
    const percents = entries
      .filter((entry) => entry.price())
      .map((entry) => combinePercents(entry.lowered(), toNumber(keptPercent(entry.entered()))));
    return refusedPercent(combinePercents(Math.max(0, ...percents), toNumber(percent)), limit) && 'aboveLimitTogether';
  }

  setTaxes(taxes: readonly TaxCategory[]): void {
    this.taxes = taxes;
    for (const list of this.lists) list.change((row) => withDefaultTax(row, taxes));
  }

  /** Takes over the settings of garage and customer that another cart has loaded. */
  copySettings({ taxes, credit, code }: Cart): void {
    this.setTaxes(taxes);
    this.setCredit(credit);
    this.code.copyRecord(code);
  }

  /** Loads a stored order. Its rates are shown as they were entered. */
  load(order: Order): void {
    const { selected_services, selected_parts, service_inclusive, part_inclusive } = cartFromOrder(order, this.isGstActive);
    if (selected_services.length) this.services.taxInclusive.set(service_inclusive);
    if (selected_parts.length) this.parts.taxInclusive.set(part_inclusive);
    this.show(order, { services: selected_services, parts: selected_parts });
  }
  /** Loads a stored order with the tax settings of another cart. */
  loadAs({ services, parts, terms }: Cart, order: Order): void {
    this.services.taxInclusive.set(services.taxInclusive());
    this.parts.taxInclusive.set(parts.taxInclusive());
    this.show(order, rowsFromLines(order, terms()));
  }
  private show(order: Order, { services, parts }: { services: ServiceLineItem[]; parts: PartLineItem[] }): void {
    // older orders don't store which discounts come from packages
    const hasPackageDiscounts = [...services, ...parts].some(({ by_package }) => by_package !== undefined);
    const packages = hasPackageDiscounts
      ? []
      : (order.packages ?? []).map((orderPackage) => orderRowsOfPackage({ ...orderPackage, mrp: orderPackage.price }, this.terms()));
    const markAsSold = <R extends Row>(rows: R[], packageRows: readonly Row[]) =>
      rows.map((row) => {
        const { by_package } = packageRows.find((item) => itemId(item) === itemId(row)) ?? row;
        // the user may have lowered it since, but on a split bill the stored discount is always 0
        const currentPercent = order.split_bill_enabled ? by_package : by_package && Math.min(by_package, toNumber(row.discount));
        return { ...row, is_sold: true, by_package: currentPercent };
      });
    const [packedServices, packedParts] = [packages.flatMap((item) => item.services), packages.flatMap((item) => item.parts)];
    this.services.setRows(markAsSold(services, packedServices));
    this.parts.setRows(markAsSold(parts, packedParts));
    this.contract.applied.set(order.customer_amc_package_id);
    this.isCounterSale.set(order.order_type === 'COUNTER_SALE');
    this.code.load(order);
    this.discount.load(order);
  }

  setCredit(credit: Partial<CustomerCredit>): void {
    this.dropCredit();
    this.credit = credit;
    this.giveCredit();
  }
  /**
   * Gives the discount agreed with the customer to new rows without a discount of their own. If the user has removed it, it stays removed.
   */
  giveCredit(): void {
    for (const list of this.lists) list.change((row) => this.withCredit(row));
  }
  withCredit<R extends Row>(row: R): R {
    const { enabled, service_discount, part_discount } = this.credit;
    const percent = 'part' in row ? part_discount : service_discount;
    const isTyped = row.instead_of !== undefined;
    const isExcluded = toNumber(row.discount) || toNumber(row.discountValue) || this.contract.isSoldBy(row);
    return !enabled || !percent || isTyped || isExcluded || row.is_sold ? row : { ...discountByPercent(row, percent), by_credit: percent };
  }
  /** Removes the discounts agreed with a customer, because a draft may contain those of another one. */
  dropCredit(): void {
    for (const list of this.lists)
      list.change((row) => {
        const { by_credit, by_contract, discount, instead_of } = row;
        if (!by_credit || by_contract) return row;
        if (toNumber(discount) === by_credit) return { ...discountByPercent(row, 0), by_credit: undefined };
        return instead_of === by_credit ? { ...row, instead_of: 0 } : row;
      });
  }

  clear(): void {
    this.discount.value.set('');
    this.contract.remove();
    this.split.restore();
    this.code.drop();
    for (const list of this.lists) {
      list.entries.set([]);
      list.discount.set(0);
    }
  }

  draft(): CartDraft {
    return {
      services: this.services.enteredRows(),
      parts: this.parts.enteredRows(),
      serviceTaxInclusive: this.services.taxInclusive(),
      partTaxInclusive: this.parts.taxInclusive(),
      serviceDiscount: this.services.discount(),
      partDiscount: this.parts.discount(),
      ...this.discount.draft(),
      contract: this.contract.draft(),
      split: this.split.draft(),
      code: this.code.draft(),
    };
  }

  restore(draft: CartDraft): void {
    this.services.setRows(draft.services);
    this.parts.setRows(draft.parts);
    this.services.taxInclusive.set(draft.serviceTaxInclusive);
    this.parts.taxInclusive.set(draft.partTaxInclusive);
    this.services.discount.set(draft.serviceDiscount);
    this.parts.discount.set(draft.partDiscount);
    this.discount.restore(draft);
    this.contract.restore(draft.contract);
    this.split.restore(draft.split);
    this.code.restore(draft.code);
    // the page may have been left while the user was typing a quantity
    for (const entry of this.entries()) entry.settleQuantity();
  }
}
