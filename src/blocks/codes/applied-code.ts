import { computed, signal } from '@angular/core';
import { garageToday, sendUtcDate, utcNow } from '#core/words/dates';
import type { DiscountCode, OrderBreakupRequest } from '#backend/discounts';
import type { Order, WholeDiscount } from '#backend/orders';
import { weekdayOf } from '#rules/appointments/working-days';
import { discountByPercent, onTopOf } from '#rules/money/discount';
import { rateOf, type RateTerms } from '#rules/money/line';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf } from '#rules/money/tax';
import { itemId, orderFromCart, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { refusedCode, refusedForCart, type CartRefusal } from '#rules/codes/checks';
import { codedPrice, codePercent, discountByCode, takesCode } from '#rules/codes/spread';
import { asGiven, billedShare } from '#rules/codes/spread-anew';
import { discountBeforeCode, termsOf } from '#rules/codes/stored-code';

type Row = ServiceLineItem | PartLineItem;
type Priced = Pick<OrderBreakupRequest, 'services_break_up' | 'parts_break_up'>;

/** What an order names its code by. */
export interface CodeMark {
  discount_code_id?: number | null;
  discount_code?: string | null;
}
export interface CodeDraft {
  mark?: CodeMark;
  code?: Partial<DiscountCode>;
  answered?: string;
  /** What made room for the code. */
  aside?: Aside;
}
/** The discounts on more than one row that a code took the place of, and those that were typed in rows by then. */
export interface Aside {
  wholes: readonly Amount[];
  rows: readonly Amount[];
}

/** A cart that takes discount codes. */
export interface CodedCart {
  /** The rows as they were given, without what the code takes off. */
  services(): readonly ServiceLineItem[];
  parts(): readonly PartLineItem[];
  terms(): RateTerms;
  change(change: <R extends Row>(row: R) => R): void;
  /** What the conditions of a code are compared with: the worth of the rows that count for it. */
  value(counts: (row: Row) => boolean): number;
  /** What is to be paid. */
  total(): number;
  customerId(): number | undefined;
  /** Codes are given to customers who aren't stored yet, too. */
  takesNewCustomers?: boolean;
  time_zone?: string;
  /** When the code must hold, in the garage's time; now unless said. Empty while it isn't known. */
  visit?(): string;
  /** What packages take off already: the code must take off at least as much. */
  given?(): number;
  /** Takes back what else was given on the whole cart, and tells what that was: the code takes its place. */
  makeRoom?(code: Partial<DiscountCode>): Aside;
  /** What was typed since then stands instead. */
  putBack?(aside: Aside): void;
  /** The row with the discounts that a code leaves it: its own comes off what is left to pay. */
  kept<R extends Row>(row: R): R;
  /** With a code that is taken off, all other discounts go. */
  clearDiscounts(): void;
}

/**
 * The discount code of a cart. What it takes off is reckoned anew with each change. Only buy-and-get codes are priced by the backend:
 * what it answered stands in the rows, and is asked for anew when the cart is another one.
 */
export class AppliedCode {
  /** Undefined without a code. */
  readonly mark = signal<CodeMark | undefined>(undefined);
  /**
   * The code's record. That of a stored order's code is still being loaded at first, and may be deleted: until then there are the terms that
   * the order keeps, if it does.
   */
  readonly code = signal<Partial<DiscountCode> | undefined>(undefined);
  /** What the order keeps of its code. An older order that nobody changed was priced on terms that nobody knows: it is given none. */
  readonly terms = computed(() => (this.code() && !(this.isGuessed() && this.isAnswered()) ? termsOf(this.code()!) : undefined));
  /** The code that the order is stored or was booked with: this use of it is counted. */
  private stored?: CodeMark;
  /** The terms under which the stored order was given its code: the garage may have changed them since. */
  private storedTerms?: WholeDiscount;
  /** The stored order doesn't tell what its code took off: that is guessed until the code is asked anew. */
  private readonly isGuessed = signal(false);
  private readonly aside = signal<Aside | undefined>(undefined);

  private readonly rows = computed<Row[]>(() => [...this.cart.services(), ...this.cart.parts()]);
  private readonly kept = computed(() =>
    this.rows().map((row) => (row.billed ? { ...row, billed: asGiven(row.billed) } : this.cart.kept(row))),
  );
  private readonly percent = computed(() => {
    const code = this.code()!;
    const open = this.kept().filter(({ billed }) => !billed);
    const taken = billedShare(this.rows().filter((row) => takesCode(code, row)));
    return codePercent(code, codedPrice(code, open, this.cart.terms()), taken);
  });

  private readonly content = computed(() => {
    const rows = this.rows().map((row) => [itemId(row), toNumber(row.quantity), rateOf(row), taxRateOf(row.tax_category)]);
    return JSON.stringify([rows, this.cart.terms(), this.cart.visit?.()]);
  });
  /** The cart for which the rows hold what the code takes off. */
  private readonly answered = signal('');
  private readonly isAnswered = computed(() => !!this.answered() && this.answered() === this.content());
  /** The cart that the backend is still to price, if any. */
  readonly unpriced = computed(() =>
    this.code()?.promotion_rule && this.rows().length && !this.isAnswered() ? this.content() : undefined,
  );

  /** The code is for the whole cart, and no row keeps a discount of its own. */
  readonly takesAll = computed(() => !!toNumber(this.code()?.discount_value) && !this.code()!.applicable_for);

  /** The code takes nothing off this cart: it is for other items, or for more of them. */
  readonly isIdle = computed(() => {
    const code = this.code();
    if (!code || !this.rows().length || this.unpriced()) return false;
    if (code.promotion_rule) return this.rows().every(({ by_code }) => by_code === undefined);
    return this.takesNothing(code);
  });

  /** Why the code that was applied can't be used any more: a draft may have waited for days, and be taken up for somebody else. */
  readonly lapse = computed(() => {
    const code = this.code();
    return code && refusedCode(code, this.use(code, Infinity));
  });

  /** Why nothing can be sold with the code as the cart is now: it may have changed since the code was applied. */
  readonly refusal = computed((): CartRefusal | undefined => {
    const code = this.code();
    return code && (this.refused(code) ?? (this.isIdle() && !this.isGuessed() ? 'items' : undefined));
  });

  constructor(readonly cart: CodedCart) {}

  /** What came back keeps what it was given: it takes no other code. */
  private takesNothing(code: Partial<DiscountCode>): boolean {
    const takes = (row: Row) => takesCode(code, row) && (!row.billed || this.isStored(code));
    return !!toNumber(code.discount_value) && !this.rows().some(takes);
  }
  refused(requested: Partial<DiscountCode>): CartRefusal | undefined {
    const { cart } = this;
    const code = this.asAgreed(requested);
    if (code.promotion_rule && cart.visit?.() === '') return 'day';
    // what came back stays as it was billed, and counts for no other code
    const counts = ({ billed }: Row) => !billed || this.isStored(code);
    const use = this.use(code, cart.value(counts));
    return refusedForCart(code, { ...use, given: cart.given?.() }, this.kept().filter(counts), cart.terms());
  }
  private use(code: Partial<DiscountCode>, value: number) {
    const { cart } = this;
    const visit = cart.visit?.();
    const time = sendUtcDate(visit, cart.time_zone) ?? utcNow();
    const weekday = weekdayOf(visit || garageToday(cart.time_zone));
    return { time, weekday, customer_id: cart.customerId(), value, isKept: this.isStored(code) };
  }
  /** The stored order's own code on the terms of that order, any other as the garage gives it now. */
  private asAgreed(code: Partial<DiscountCode>): Partial<DiscountCode> {
    return this.isStored(code) ? { ...code, ...this.storedTerms } : code;
  }
  /** The order is stored, or was booked, with this code. */
  isStored({ discount_code_id }: Partial<DiscountCode>): boolean {
    return !!discount_code_id && discount_code_id === this.stored?.discount_code_id;
  }

  /** Applies the code, or tells why it can't be used. */
  take(code: DiscountCode): CartRefusal | undefined {
    const refusal = this.refused(code) ?? (this.rows().some(({ billed }) => billed) && this.takesNothing(code) ? 'items' : undefined);
    if (refusal) return refusal;
    this.apply(code);
    return this.giveWay();
  }
  /** Takes the code off, and tells so, where the cart costs less without it. A cart that the backend is still to price keeps it until then. */
  giveWay(): CartRefusal | undefined {
    const code = this.code();
    if (!code || this.unpriced()) return undefined;
    if (this.givesReturned(code)) {
      this.withdraw();
      return 'returned';
    }
    const total = this.cart.total();
    this.code.set(undefined);
    this.putBack();
    if (total > this.cart.total()) {
      this.drop();
      return 'beaten';
    }
    this.makeRoom(code);
    this.code.set(code);
    return undefined;
  }
  apply(code: DiscountCode): void {
    this.makeRoom(code);
    this.mark.set({ discount_code_id: code.discount_code_id, discount_code: code.discount_code });
    this.code.set(this.asAgreed(code));
    this.answered.set('');
    this.isGuessed.set(false);
  }
  private givesReturned(code: Partial<DiscountCode>): boolean {
    return !!code.promotion_rule && !this.isStored(code) && this.rows().some(({ billed, by_code }) => billed && by_code !== undefined);
  }
  private makeRoom(code: Partial<DiscountCode>): void {
    this.aside.set(this.cart.makeRoom?.(code));
  }
  private putBack(): void {
    const aside = this.aside();
    if (aside) this.cart.putBack?.(aside);
  }
  /** The backend refuses the code: the cart is as if it hadn't been applied. */
  withdraw(): void {
    this.putBack();
    this.drop();
  }
  /** The user takes the code off, and with it all other discounts. */
  remove(): void {
    this.drop();
    this.cart.clearDiscounts();
  }
  /** Takes the code off. The rows keep what else they were given. */
  drop(): void {
    this.mark.set(undefined);
    this.code.set(undefined);
    this.aside.set(undefined);
    this.cart.change((row) => (row.by_code === undefined ? row : { ...row, by_code: undefined }));
  }

  /** The order was booked with this code, if any. */
  reserve(mark: CodeMark): void {
    this.stored = mark;
  }
  /** The cart is that of a stored order: its discounts stand as long as it stays as it is. */
  load({ discount_code_id, discount_code, whole_discount }: CodeMark & Pick<Order, 'whole_discount'>): void {
    if (!discount_code_id) return;
    this.stored = { discount_code_id, discount_code };
    this.mark.set(this.stored);
    this.answered.set(this.content());
    this.isGuessed.set(!whole_discount);
    if (!whole_discount) return;
    this.storedTerms = termsOf(whole_discount);
    this.recognize({ discount_code_id });
  }
  /** The record of the stored code has come. Where the order doesn't tell which discounts are the code's own, the record does. */
  recognize(record: Partial<DiscountCode>): void {
    const code = this.asAgreed(record);
    if (!this.code() && !this.rows().some(({ by_code }) => by_code !== undefined)) this.tellApart(code);
    this.code.set(code);
  }
  private tellApart(code: Partial<DiscountCode>): void {
    const before = discountBeforeCode(code, this.rows(), this.cart.terms());
    this.cart.change((row) => {
      const discount = before(row);
      return discount === undefined ? row : { ...discountByPercent(row, discount), by_code: toNumber(row.discount) };
    });
  }
  /** Another cart of the same stored order knows its code. */
  learn(other: AppliedCode): void {
    const existing = other.code();
    if (existing && other.isStored(existing)) this.recognize(existing);
  }

  /** A row with what the code takes off it. */
  discounted<R extends Row>(row: R): R {
    const code = this.code();
    if (!code) return row;
    const isTold = !!code.promotion_rule || this.isAnswered();
    const kept = this.cart.kept(row);
    const percent = isTold ? row.by_code : takesCode(code, row) ? onTopOf(kept.discount, this.percent()) : undefined;
    // a gift that takes off less than the row has anyway is none
    const isBeaten = !!code.promotion_rule && toNumber(percent) < toNumber(row.discount);
    if (percent === undefined || isBeaten) return row;
    return { ...discountByCode(row, code, percent, this.cart.terms()), own_discount: toNumber(kept.discount) };
  }

  /** The cart as a buy-and-get code is asked about it. */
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
  /** Only rows for which the code gives more than they have already take what was answered. */
  answer(content: string, { services_break_up, parts_break_up }: Partial<Priced>): void {
    if (content !== this.unpriced()) return;
    this.isGuessed.set(false);
    const services = [...(services_break_up ?? [])];
    const parts = [...(parts_break_up ?? [])];
    this.cart.change((row) => {
      const id = itemId(row);
      const at = 'part' in row ? parts.findIndex((line) => line.part_id === id) : services.findIndex((line) => line.service_id === id);
      const [line] = at < 0 ? [] : ('part' in row ? parts : services).splice(at, 1);
      const discount = toNumber(line?.discount);
      return { ...row, by_code: discount > toNumber(row.discount) ? discount : undefined };
    });
    this.answered.set(content);
  }

  draft(): CodeDraft {
    return { mark: this.mark(), code: this.code(), answered: this.answered(), aside: this.aside() };
  }
  restore({ mark, code, answered = '', aside }: CodeDraft = {}): void {
    this.mark.set(mark);
    this.code.set(code);
    this.answered.set(answered);
    this.aside.set(aside);
  }
}
