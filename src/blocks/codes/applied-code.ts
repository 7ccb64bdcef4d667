import { computed, signal } from '@angular/core';
import { garageToday, sendUtcDate, utcNow } from '#core/words/dates';
import type { DiscountCode, OrderBreakupRequest } from '#backend/discounts';
import type { Order, WholeDiscount } from '#backend/orders';
import { weekdayOf } from '#rules/appointments/working-days';
import { discountByPercent, combinePercents } from '#rules/money/discount';
import { rateOf, type RateTerms } from '#rules/money/line';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf } from '#rules/money/tax';
import { itemId, orderFromCart, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { refusedCode, refusedForCart, type CartRefusal } from '#rules/codes/checks';
import { codedPrice, codePercent, discountByCode, takesCode } from '#rules/codes/spread';
import { withOwnDiscount, billedShare } from '#rules/codes/redistribute-discount';
import { discountBeforeCode, termsOf } from '#rules/codes/stored-code';

type Row = ServiceLineItem | PartLineItem;
type Priced = Pick<OrderBreakupRequest, 'services_break_up' | 'parts_break_up'>;

/** Identifies the discount code of an order. */
export interface CodeReference {
  discount_code_id?: number | null;
  discount_code?: string | null;
}
/** The state of an `AppliedCode`, kept in drafts. */
export interface CodeDraft {
  mark?: CodeReference;
  code?: Partial<DiscountCode>;
  /** The content of the cart that the backend has priced. */
  answered?: string;
  /** The discounts that the code has replaced. */
  aside?: ReplacedDiscounts;
}
/** Discounts that were removed because a code replaces them: those on all rows (`wholes`), and those that the user had entered in rows. */
export interface ReplacedDiscounts {
  wholes: readonly Amount[];
  rows: readonly Amount[];
}

/** A cart to which a discount code can be applied. */
export interface CodedCart {
  /** The rows without the code's discount. */
  services(): readonly ServiceLineItem[];
  parts(): readonly PartLineItem[];
  terms(): RateTerms;
  change(change: <R extends Row>(row: R) => R): void;
  /** The value of the rows that pass `counts`. It is compared with the conditions of the code, such as a minimum order value. */
  value(counts: (row: Row) => boolean): number;
  /** The amount to be paid. */
  total(): number;
  customerId(): number | undefined;
  /** Whether a code can be applied before the customer is stored. */
  takesNewCustomers?: boolean;
  time_zone?: string;
  /**
   * The day on which the code must be valid, in the garage's time zone. Empty until the user has chosen it. Carts without this function
   * need the code to be valid now.
   */
  visit?(): string;
  /** The discount from packages. The code must give at least as much. */
  packageDiscount?(): number;
  /** Removes the discounts on the whole cart that the code replaces, and returns them. */
  removeReplacedDiscounts?(code: Partial<DiscountCode>): ReplacedDiscounts;
  /** Restores these discounts, unless the user has entered others since. */
  restoreReplacedDiscounts?(aside: ReplacedDiscounts): void;
  /**
   * The row with only those discounts that can be combined with a code. The code's percent applies to the price that remains after them.
   */
  kept<R extends Row>(row: R): R;
  /** Removes all other discounts as well. Called when the user removes the code. */
  clearDiscounts(): void;
}

/**
 * The discount code of a cart. Its discount is recalculated after each change. Only buy-and-get codes are priced by the backend: their
 * discounts are kept in the rows (`by_code`) and requested again when the cart has changed.
 */
export class AppliedCode {
  /** The id and name of the code. Undefined if there is no code. */
  readonly reference = signal<CodeReference | undefined>(undefined);
  /**
   * The code's record. For a stored order, it is loaded later and may have been deleted. Until then, this contains the terms that were
   * stored with the order, if any.
   */
  readonly code = signal<Partial<DiscountCode> | undefined>(undefined);
  /**
   * The terms to store with the order. Undefined for an unchanged older order without stored terms, because nobody knows on which terms it
   * was priced.
   */
  readonly terms = computed(() => (this.code() && !(this.isEstimated() && this.isPriced()) ? termsOf(this.code()!) : undefined));
  /** The code with which the order was stored or booked. The backend has already counted this use. */
  private stored?: CodeReference;
  /** The terms of the code when the order was stored. The garage may have changed the code since. */
  private storedTerms?: WholeDiscount;
  /**
   * Whether the code's share of the discounts is an estimate, because the stored order doesn't contain it. It becomes exact when the code
   * is applied or priced again.
   */
  private readonly isEstimated = signal(false);
  private readonly replacedDiscounts = signal<ReplacedDiscounts | undefined>(undefined);

  private readonly rows = computed<Row[]>(() => [...this.cart.services(), ...this.cart.parts()]);
  private readonly kept = computed(() =>
    this.rows().map((row) => (row.billed ? { ...row, billed: withOwnDiscount(row.billed) } : this.cart.kept(row))),
  );
  private readonly percent = computed(() => {
    const code = this.code()!;
    const open = this.kept().filter(({ billed }) => !billed);
    const billedDiscount = billedShare(this.rows().filter((row) => takesCode(code, row)));
    return codePercent(code, codedPrice(code, open, this.cart.terms()), billedDiscount);
  });

  private readonly content = computed(() => {
    const rows = this.rows().map((row) => [itemId(row), toNumber(row.quantity), rateOf(row), taxRateOf(row.tax_category)]);
    return JSON.stringify([rows, this.cart.terms(), this.cart.visit?.()]);
  });
  /** The content of the cart for which the rows contain the code's discounts. */
  private readonly pricedContent = signal('');
  private readonly isPriced = computed(() => !!this.pricedContent() && this.pricedContent() === this.content());
  /** The content of the cart, if the backend still has to price it. */
  readonly unpriced = computed(() => (this.code()?.promotion_rule && this.rows().length && !this.isPriced() ? this.content() : undefined));

  /** Whether the code applies to the whole cart, so that no row keeps its own discount. */
  readonly takesAll = computed(() => !!toNumber(this.code()?.discount_value) && !this.code()!.applicable_for);

  /** Whether the code gives no discount on this cart, because it is for other items or larger quantities. */
  readonly hasNoEffect = computed(() => {
    const code = this.code();
    if (!code || !this.rows().length || this.unpriced()) return false;
    if (code.promotion_rule) return this.rows().every(({ by_code }) => by_code === undefined);
    return this.takesNothing(code);
  });

  /** Why the applied code is no longer valid, if so. A draft may be days old, or be continued for another customer. */
  readonly invalidReason = computed(() => {
    const code = this.code();
    return code && refusedCode(code, this.use(code, Infinity));
  });

  /** Why the cart can't be sold with the applied code, if so. It may have changed since the code was applied. */
  readonly refusal = computed((): CartRefusal | undefined => {
    const code = this.code();
    return code && (this.refused(code) ?? (this.hasNoEffect() && !this.isEstimated() ? 'items' : undefined));
  });

  constructor(readonly cart: CodedCart) {}

  /**
   * Whether the code gives no discount on any row. Returned items keep the discount with which they were billed, so no other code applies
   * to them.
   */
  private takesNothing(code: Partial<DiscountCode>): boolean {
    const takes = (row: Row) => takesCode(code, row) && (!row.billed || this.isStored(code));
    return !!toNumber(code.discount_value) && !this.rows().some(takes);
  }
  refused(requested: Partial<DiscountCode>): CartRefusal | undefined {
    const { cart } = this;
    const code = this.withStoredTerms(requested);
    if (code.promotion_rule && cart.visit?.() === '') return 'day';
    // returned items stay as they were billed, so they don't count for another code
    const counts = ({ billed }: Row) => !billed || this.isStored(code);
    const use = this.use(code, cart.value(counts));
    return refusedForCart(code, { ...use, packageDiscount: cart.packageDiscount?.() }, this.kept().filter(counts), cart.terms());
  }
  private use(code: Partial<DiscountCode>, value: number) {
    const { cart } = this;
    const visit = cart.visit?.();
    const time = sendUtcDate(visit, cart.time_zone) ?? utcNow();
    const weekday = weekdayOf(visit || garageToday(cart.time_zone));
    return { time, weekday, customer_id: cart.customerId(), value, isKept: this.isStored(code) };
  }
  /** The stored order's own code with the terms of that order, any other code with its current terms. */
  private withStoredTerms(code: Partial<DiscountCode>): Partial<DiscountCode> {
    return this.isStored(code) ? { ...code, ...this.storedTerms } : code;
  }
  /** Whether the order was stored or booked with this code. */
  isStored({ discount_code_id }: Partial<DiscountCode>): boolean {
    return !!discount_code_id && discount_code_id === this.stored?.discount_code_id;
  }

  /** Applies the code, or returns why it can't be used. */
  tryToApply(code: DiscountCode): CartRefusal | undefined {
    const refusal = this.refused(code) ?? (this.rows().some(({ billed }) => billed) && this.takesNothing(code) ? 'items' : undefined);
    if (refusal) return refusal;
    this.apply(code);
    return this.removeIfBeaten();
  }
  /**
   * Removes the code if the cart costs less without it, and returns the reason. Keeps the code while the backend still has to price the
   * cart.
   */
  removeIfBeaten(): CartRefusal | undefined {
    const code = this.code();
    if (!code || this.unpriced()) return undefined;
    if (this.appliesToReturned(code)) {
      this.withdraw();
      return 'returned';
    }
    const total = this.cart.total();
    this.code.set(undefined);
    this.restoreReplacedDiscounts();
    if (total > this.cart.total()) {
      this.drop();
      return 'beaten';
    }
    this.removeReplacedDiscounts(code);
    this.code.set(code);
    return undefined;
  }
  apply(code: DiscountCode): void {
    this.removeReplacedDiscounts(code);
    this.reference.set({ discount_code_id: code.discount_code_id, discount_code: code.discount_code });
    this.code.set(this.withStoredTerms(code));
    this.pricedContent.set('');
    this.isEstimated.set(false);
  }
  private appliesToReturned(code: Partial<DiscountCode>): boolean {
    return !!code.promotion_rule && !this.isStored(code) && this.rows().some(({ billed, by_code }) => billed && by_code !== undefined);
  }
  private removeReplacedDiscounts(code: Partial<DiscountCode>): void {
    this.replacedDiscounts.set(this.cart.removeReplacedDiscounts?.(code));
  }
  private restoreReplacedDiscounts(): void {
    const discounts = this.replacedDiscounts();
    if (discounts) this.cart.restoreReplacedDiscounts?.(discounts);
  }
  /** Restores the cart as it was before the code. Called when the backend refuses the code. */
  withdraw(): void {
    this.restoreReplacedDiscounts();
    this.drop();
  }
  /** Removes the code and all other discounts. Called when the user removes the code. */
  remove(): void {
    this.drop();
    this.cart.clearDiscounts();
  }
  /** Removes the code. The rows keep their other discounts. */
  drop(): void {
    this.reference.set(undefined);
    this.code.set(undefined);
    this.replacedDiscounts.set(undefined);
    this.cart.change((row) => (row.by_code === undefined ? row : { ...row, by_code: undefined }));
  }

  /** Stores with which code the order was booked. */
  reserve(reference: CodeReference): void {
    this.stored = reference;
  }
  /** Starts with the cart of a stored order. Its discounts stay the same until the cart changes. */
  load({ discount_code_id, discount_code, whole_discount }: CodeReference & Pick<Order, 'whole_discount'>): void {
    if (!discount_code_id) return;
    this.stored = { discount_code_id, discount_code };
    this.reference.set(this.stored);
    this.pricedContent.set(this.content());
    this.isEstimated.set(!whole_discount);
    if (!whole_discount) return;
    this.storedTerms = termsOf(whole_discount);
    this.recognize({ discount_code_id });
  }
  /**
   * Uses the loaded record of the stored order's code. If the order doesn't contain the code's share of the discounts, it is calculated
   * from the record.
   */
  recognize(record: Partial<DiscountCode>): void {
    const code = this.withStoredTerms(record);
    if (!this.code() && !this.rows().some(({ by_code }) => by_code !== undefined)) this.separateDiscounts(code);
    this.code.set(code);
  }
  private separateDiscounts(code: Partial<DiscountCode>): void {
    const before = discountBeforeCode(code, this.rows(), this.cart.terms());
    this.cart.change((row) => {
      const discount = before(row);
      return discount === undefined ? row : { ...discountByPercent(row, discount), by_code: toNumber(row.discount) };
    });
  }
  /** Copies the code's record from another cart of the same stored order, if that has loaded it. */
  copyRecord(other: AppliedCode): void {
    const code = other.code();
    if (code && other.isStored(code)) this.recognize(code);
  }

  /** The row including the code's discount. */
  discounted<R extends Row>(row: R): R {
    const code = this.code();
    if (!code) return row;
    const hasOwnPercent = !!code.promotion_rule || this.isPriced();
    const kept = this.cart.kept(row);
    const percent = hasOwnPercent ? row.by_code : takesCode(code, row) ? combinePercents(kept.discount, this.percent()) : undefined;
    // a gift is ignored if the row already has a higher discount
    const isBeaten = !!code.promotion_rule && toNumber(percent) < toNumber(row.discount);
    if (percent === undefined || isBeaten) return row;
    return { ...discountByCode(row, code, percent, this.cart.terms()), own_discount: toNumber(kept.discount) };
  }

  /** The cart as the backend needs it to price a buy-and-get code. */
  toPrice() {
    const [services, parts] = [this.cart.services(), this.cart.parts()];
    const order = orderFromCart(services, parts, this.cart.terms());
    const asEntered = <L>(lines: L[], rows: readonly Row[]) => lines.map((line, index) => ({ ...line, unit_price: rateOf(rows[index]!) }));
    return {
      services_break_up: asEntered(order.services_break_up, services),
      parts_break_up: asEntered(order.parts_break_up, parts),
      total_order_amount: round(order.labour_estimate + order.parts_estimate),
    };
  }
  /** Applies the discounts that the backend has calculated. A row only takes its discount if that is higher than its own. */
  applyPrices(content: string, { services_break_up, parts_break_up }: Partial<Priced>): void {
    if (content !== this.unpriced()) return;
    this.isEstimated.set(false);
    const services = [...(services_break_up ?? [])];
    const parts = [...(parts_break_up ?? [])];
    this.cart.change((row) => {
      const id = itemId(row);
      const at = 'part' in row ? parts.findIndex((line) => line.part_id === id) : services.findIndex((line) => line.service_id === id);
      const [line] = at < 0 ? [] : ('part' in row ? parts : services).splice(at, 1);
      const discount = toNumber(line?.discount);
      return { ...row, by_code: discount > toNumber(row.discount) ? discount : undefined };
    });
    this.pricedContent.set(content);
  }

  draft(): CodeDraft {
    return { mark: this.reference(), code: this.code(), answered: this.pricedContent(), aside: this.replacedDiscounts() };
  }
  restore({ mark, code, answered = '', aside }: CodeDraft = {}): void {
    this.reference.set(mark);
    this.code.set(code);
    this.pricedContent.set(answered);
    this.replacedDiscounts.set(aside);
  }
}
