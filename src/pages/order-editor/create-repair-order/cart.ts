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
  offWhichCame,
  onTopOf,
  refusedPercent,
  typedOver,
  withoutTyped,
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
  partedRow,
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
import { NO_MORE_INCLUDED, percentError } from './order-faults';

export type Row = ServiceLineItem | PartLineItem;
export type Refusal = ReturnType<typeof refusedPercent> | 'aboveLimitTogether';

/** One row of the order. */
export class CartEntry<R extends Row = Row> extends ItemRow<R> {
  /** What a discount of the whole order can be taken off, before tax. */
  readonly price = computed(() => {
    const row = this.given();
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
    if (Number(typedRate(this.given()) || -1) >= 0) return undefined;
    this.setRate(0);
    return text("The price can't be below 0");
  }
  override setQuantity(quantity: Amount): Objection {
    super.setQuantity(quantity);
    return this.list.cart.contract.dropExceeded() ? NO_MORE_INCLUDED : undefined;
  }
  override settleQuantity(): Objection {
    const [billed, more] = partedRow(this.row());
    if (!billed || !more) return undefined;
    const isMore = ({ given }: CartEntry<R>) => {
      const row = given();
      return !row.billed && !row.is_sold && !toNumber(row.discount) && itemId(row) === itemId(more) && rateOf(row) === rateOf(more);
    };
    // whoever types the quantity once more means all of them, again
    const existing = this.list.entries().find(isMore);
    this.list.put(
      this.list.entries().flatMap((entry) => {
        if (entry === existing) return { ...entry.given(), quantity: more.quantity };
        return entry === this ? (existing ? [billed] : [billed, more]) : entry.given();
      }),
    );
    return text('What was returned stays as it was billed: the other pieces have a row of their own.');
  }
  set(changes: { description: string } | { insurance_percentage: Amount }): void {
    this.given.update((row) => ({ ...row, ...changes }));
  }
  /** A percent that may not be given becomes 0. */
  override setDiscount(percent: Amount): Objection {
    const refusal = refusedPercent(percent, undefined);
    this.given.update((row) => typedOver(row, discountByPercent(row, refusal ? 0 : percent)));
    return refusal && percentError(refusal, undefined);
  }
  override setDiscountValue(value: Amount): Objection {
    this.given.update((row) => typedOver(row, discountByValue(row, value)));
    return undefined;
  }
  remove(): void {
    this.list.entries.update((entries) => entries.filter((entry) => entry !== this));
  }
}

/** What came back and what a contract has paid for stays as it is. */
const isOpen = (row: Row) => !row.billed && !isIncluded(row);

/** The services, or the parts. */
export class CartList<R extends Row = Row> {
  readonly entries = signal<readonly CartEntry<R>[]>([]);
  readonly rows = computed(() => this.entries().map((entry) => entry.row()));
  readonly amounts = computed(() => this.entries().map((entry) => entry.amounts()));
  /** Rates are entered with tax. Undefined until the garage's habit is known or somebody decides. */
  readonly taxInclusive = signal<boolean | undefined>(undefined);
  readonly isTaxInclusive = computed(() => this.taxInclusive() ?? this.inclusiveByDefault);
  /** One percent for all rows, also for those that are added, as long as this page is open; 0: each has its own. */
  readonly discount = signal<Amount>(0);

  constructor(
    readonly cart: Cart,
    private readonly inclusiveByDefault: boolean,
  ) {}

  /** The rows as they were given, without the discounts of the whole order. */
  given(): R[] {
    return this.entries().map((entry) => entry.given());
  }

  /** An item that is here already keeps its entry, so that only new ones are drawn. */
  setRows(rows: readonly R[]): void {
    const existing = [...this.entries()];
    const entryOf = (row: R) => {
      const at = existing.findIndex((entry) => itemId(entry.given()) === itemId(row));
      if (at < 0) return new CartEntry(this, row);
      const [entry] = existing.splice(at, 1) as [CartEntry<R>];
      entry.given.set(row);
      return entry;
    };
    this.entries.set(rows.map(entryOf));
  }

  /** Rows as a picker gives them, which lack what the catalogue doesn't know. Tells whether there are more than the contract includes. */
  take(picked: readonly R[]): boolean {
    return this.put(picked.map((row) => this.completed(row)));
  }
  completed(row: R): R {
    const { insurance_percentage = 100 } = row;
    return followDiscount(withDefaultTax({ ...withRate(row, toNumber(rateOf(row))), insurance_percentage }, this.cart.taxes));
  }
  /** The same for rows that lack nothing. */
  put(rows: readonly R[]): boolean {
    this.setRows(rows);
    const isExceeded = this.cart.contract.dropExceeded();
    this.cart.giveCredit();
    return isExceeded;
  }

  /** The percent of package or contract, beside which others may be typed. */
  private granted(row: R): number {
    const had = toNumber(row.instead_of ?? row.discount);
    if (!row.is_sold && !row.by_credit) return had;
    // a shared bill was stored without the discounts of its packages
    return Math.max(Math.min(toNumber(row.by_package), had), this.cart.contract.givenOn(row, had));
  }
  /** The percent that somebody has given on all rows, also before they were stored. */
  readonly percent = computed((): Amount => {
    if (toNumber(this.discount())) return this.discount();
    const percents = this.given()
      .filter(isOpen)
      .map((row) => offWhichCame(row.discount, this.granted(row)));
    const [first = 0] = percents;
    return percents.every((percent) => percent === first) ? first : 0;
  });

  /** Takes the place of what was typed or agreed in the rows. A percent that may not be given becomes 0. */
  discountAll(percent: Amount): Refusal {
    const refusal = this.cart.refused(percent, this.entries(), (row) => this.granted(row as R));
    // of rows with several percents the field shows none: emptied it says nothing, but a typed 0 takes them off
    if (percent !== '' || toNumber(this.percent()))
      this.change((row) => (isOpen(row) ? typedOver(row, discountByPercent(row, this.granted(row))) : row));
    this.discount.set(refusal ? 0 : percent);
    if (toNumber(this.discount())) this.cart.discount.drop();
    return refusal;
  }

  change(change: (row: R) => R): void {
    for (const { given } of this.entries()) given.update(change);
  }
  /** Changes all rows at once, where one of them counts for another. Tells whether any became another one. */
  changeAll(change: (rows: readonly R[]) => readonly R[]): boolean {
    const before = this.given();
    const after = change(before);
    this.setRows(after);
    return after.some((row, index) => row !== before[index]);
  }

  /** What a row was given before, such as by its package, stays: discounts for many rows come off what is left to pay. */
  discounted(row: R): R {
    if (row.billed) return asBilled(row, this.cart.terms());
    if (isIncluded(row)) return row;
    if (this.cart.split.isOn()) return withoutDiscount(row);
    const { discount, terms } = this.cart;
    if (discount.percent()) {
      const whole = onTopOf(row.discount, discount.percent());
      const discounted = discount.option() === 'A' ? fixedAmountDiscount(row, whole, terms()) : discountByOrder(row, whole);
      return { ...discounted, own_discount: toNumber(row.discount) };
    }
    // what came back has all of it: the row takes part, with nothing for now
    if (discount.isGiven()) return { ...row, own_discount: toNumber(row.discount) };
    return this.cart.code.discounted(this.withPercent(row));
  }
  private withPercent(row: R): R {
    const percent = toNumber(this.discount());
    return percent ? typedOver(row, discountByOrder(row, onTopOf(this.granted(row), percent))) : row;
  }
  /** The rows with all that was typed for them, without what is given on the whole order. */
  own(): R[] {
    return this.given().map((row) => (isOpen(row) ? this.withPercent(row) : row));
  }
}

const DEFAULTS = toGarageProperties([]);

interface CartSetting {
  /** The garage's `is_tax_applicable`. */
  isGstActive?: boolean;
  /** The parts desk hands out the parts of the stored order one by one. */
  isIssuingParts?: boolean;
  /** The highest percent that the user may give; missing means any. */
  maxDiscount?: number | null;
  customerId?: number;
  time_zone?: string;
}

/** A cart as it is kept while the order isn't stored. */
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

/** The cart of an order. Discounts of the whole order follow each change of its rows by themselves. */
export class Cart {
  readonly isGstActive: boolean;
  /** The parts desk has moved the part on: it alone may change how many there are. */
  readonly isOnItsWay: (row: Row) => boolean;
  readonly maxDiscount: number | null | undefined;
  readonly services = new CartList<ServiceLineItem>(this, DEFAULTS.service_tax_inclusive);
  readonly parts = new CartList<PartLineItem>(this, DEFAULTS.part_tax_inclusive);
  readonly lists: readonly CartList[] = [this.services, this.parts];
  readonly contract = new CartContract(this);
  readonly split = new CartSplit(this);
  readonly discount = new CartDiscount(this);
  readonly code: AppliedCode;

  /** The garage's tax categories, once they are known. */
  taxes: readonly TaxCategory[] = [];
  private credit: Partial<CustomerCredit> = {};
  /** The stored order was sold over the counter: only its invoice is changed here. */
  private readonly isSale = signal(false);

  readonly terms = computed<RateTerms>(() => ({
    isGstActive: this.isGstActive,
    serviceTaxInclusive: this.services.isTaxInclusive(),
    partTaxInclusive: this.parts.isTaxInclusive(),
  }));
  readonly isEmpty = computed(() => this.lists.every((list) => !list.entries().length));
  /** Something of the stored order came back: who pays for it stays as it was billed. */
  readonly hasReturns = computed(() => this.entries().some((entry) => entry.given().billed));
  readonly totals = computed(() => totalsOf(this.services.amounts(), this.parts.amounts()));

  readonly entries = computed(() => this.lists.flatMap((list) => list.entries()));
  /** What is given on the whole order, as it is stored. */
  readonly whole = computed((): WholeDiscount | undefined => (this.discount.isGiven() ? this.discount.terms() : this.code.terms()));

  constructor({ isGstActive = false, isIssuingParts = false, maxDiscount, customerId, time_zone }: CartSetting) {
    this.isGstActive = isGstActive;
    this.isOnItsWay = (row) => 'part' in row && isInIssuance(row, { part_issuance_enabled: isIssuingParts });
    this.maxDiscount = maxDiscount;
    this.code = new AppliedCode({
      services: () => this.services.given(),
      parts: () => this.parts.given(),
      terms: this.terms,
      change: (change) => {
        for (const list of this.lists) list.change(change);
      },
      value: (counts) => this.codedValue(counts),
      total: () => this.totals().order.total,
      customerId: () => customerId,
      time_zone,
      makeRoom: (code) => this.discount.makeRoom(code),
      putBack: (aside) => this.discount.putBack(aside),
      kept: withoutTyped,
      clearDiscounts: () => {
        for (const list of this.lists) {
          list.discount.set(0);
          list.change(withoutTyped);
        }
      },
    });
  }

  /** A code asks of a repair order what its rates come to, and of a sale over the counter what is to be paid without the code. */
  private codedValue(counts: (row: Row) => boolean): number {
    const rows = [...this.services.given(), ...this.parts.given()].filter(counts);
    if (this.isSale()) return sumAmounts(rows.map((row) => rowAmounts(row, this.terms()))).total;
    return rows.reduce((sum, row) => sum + rateOf(row) * toNumber(row.quantity), 0);
  }

  /** Why a percent can't be taken off these rows. The user's limit holds for all that a row is given. */
  refused(
    percent: Amount,
    entries: readonly CartEntry[],
    kept: (row: Row) => Amount = (row) => row.discount,
    limit = this.maxDiscount,
  ): Refusal {
    const refusal = refusedPercent(percent, limit);
    if (refusal || !toNumber(percent)) return refusal;
    const own = entries.filter((entry) => entry.price()).map((entry) => onTopOf(entry.lowered(), toNumber(kept(entry.given()))));
    return refusedPercent(onTopOf(Math.max(0, ...own), toNumber(percent)), limit) && 'aboveLimitTogether';
  }

  setTaxes(taxes: readonly TaxCategory[]): void {
    this.taxes = taxes;
    for (const list of this.lists) list.change((row) => withDefaultTax(row, taxes));
  }

  /** Takes over what another cart was told about garage and customer. */
  learn({ taxes, credit, code }: Cart): void {
    this.setTaxes(taxes);
    this.setCredit(credit);
    this.code.learn(code);
  }

  /** Takes over a stored order, whose rates are shown as they were entered. */
  load(order: Order): void {
    const { selected_services, selected_parts, service_inclusive, part_inclusive } = cartFromOrder(order, this.isGstActive);
    if (selected_services.length) this.services.taxInclusive.set(service_inclusive);
    if (selected_parts.length) this.parts.taxInclusive.set(part_inclusive);
    this.show(order, { services: selected_services, parts: selected_parts });
  }
  /** Takes over a stored order as another cart would show it. */
  loadAs({ services, parts, terms }: Cart, order: Order): void {
    this.services.taxInclusive.set(services.taxInclusive());
    this.parts.taxInclusive.set(parts.taxInclusive());
    this.show(order, rowsFromLines(order, terms()));
  }
  private show(order: Order, { services, parts }: { services: ServiceLineItem[]; parts: PartLineItem[] }): void {
    // older orders don't tell what their lines have from packages
    const isTold = [...services, ...parts].some(({ by_package }) => by_package !== undefined);
    const packages = isTold
      ? []
      : (order.packages ?? []).map((orderPackage) => orderRowsOfPackage({ ...orderPackage, mrp: orderPackage.price }, this.terms()));
    const sold = <R extends Row>(rows: R[], packed: readonly Row[]) =>
      rows.map((row) => {
        const { by_package } = packed.find((item) => itemId(item) === itemId(row)) ?? row;
        // a user may have lowered it since, but a shared bill has no discounts at all
        const kept = order.split_bill_enabled ? by_package : by_package && Math.min(by_package, toNumber(row.discount));
        return { ...row, is_sold: true, by_package: kept };
      });
    const [packedServices, packedParts] = [packages.flatMap((item) => item.services), packages.flatMap((item) => item.parts)];
    this.services.setRows(sold(services, packedServices));
    this.parts.setRows(sold(parts, packedParts));
    this.contract.applied.set(order.customer_amc_package_id);
    this.isSale.set(order.order_type === 'COUNTER_SALE');
    this.code.load(order);
    this.discount.load(order);
  }

  setCredit(credit: Partial<CustomerCredit>): void {
    this.dropCredit();
    this.credit = credit;
    this.giveCredit();
  }
  /** Gives what was agreed with the customer to new rows without a discount of their own. Where somebody typed none, there is none. */
  giveCredit(): void {
    for (const list of this.lists) list.change((row) => this.credited(row));
  }
  credited<R extends Row>(row: R): R {
    const { enabled, service_discount, part_discount } = this.credit;
    const percent = 'part' in row ? part_discount : service_discount;
    const isTyped = row.instead_of !== undefined;
    const isGiven = toNumber(row.discount) || toNumber(row.discountValue) || this.contract.isSoldBy(row);
    return !enabled || !percent || isTyped || isGiven || row.is_sold ? row : { ...discountByPercent(row, percent), by_credit: percent };
  }
  /** Takes off what was agreed with a customer: a draft may hold that of somebody else. */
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
    this.contract.leave();
    this.split.restore();
    this.code.drop();
    for (const list of this.lists) {
      list.entries.set([]);
      list.discount.set(0);
    }
  }

  draft(): CartDraft {
    return {
      services: this.services.given(),
      parts: this.parts.given(),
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
    // a quantity may have been typed when the page was left
    for (const entry of this.entries()) entry.settleQuantity();
  }
}
