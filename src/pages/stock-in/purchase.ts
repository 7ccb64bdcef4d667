import { computed, signal, type WritableSignal } from '@angular/core';
import { garageNow } from '#core/words/dates';
import type { Currency, Garage } from '#core/session/records';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { StockPurchaseRequest } from '#backend/stock-in';
import type { GarageVendor } from '#backend/vendors';
import { round, toNumber } from '#rules/money/rounding';
import { vendorDue } from '#rules/vendors/due';
import type { DiscountKind } from '#rules/stock-in/discount';
import { expenseAmounts, sumOfExpenses, toExpenses, type ExpenseRow } from '#rules/stock-in/expenses';
import { sumOf } from '#rules/stock-in/pricing';
import { isUnchanged, purchaseItem, type PurchasedPart } from '#rules/stock-in/purchased-part';
import { PurchaseRow, type RowTerms } from './purchase-row';

/** A purchase without its lines. */
export interface PurchaseForm {
  vendor?: GarageVendor;
  order?: Pick<PurchaseOrder, 'purchase_order_id' | 'purchase_reference_number' | 'date' | 'external_order_id'>;
  invoiceNumber: string;
  comments: string;
  /** In the garage's time zone. */
  date: string | null;
  sendEmail: boolean;
  isTaxed: boolean;
  hasMargins: boolean;
  /** How the vendor's discounts are entered. Undefined if there are none. */
  discounts?: DiscountKind;
  /** Whether the purchase is paid at once. Otherwise it is on credit. */
  isPaid: boolean;
  /** The name of a payment mode. */
  paymentMode: string;
  /** Whether prices are entered in the vendor's currency. */
  isForeign: boolean;
  /** Kept when `isForeign` is switched off. */
  currency?: Pick<Currency, 'currency_symbol'> & Partial<Currency>;
  conversionRate?: number;
  expenses: readonly ExpenseRow[];
  /** The addresses of pictures of the vendor's invoice, including pictures that aren't uploaded yet. */
  pictures: readonly string[];
  /** The stored purchase, if this is a correction. */
  corrects?: Corrected;
}
export interface Corrected {
  /** The purchase as it was read. */
  read: PurchaseDraft;
  /** The correction that was sent without a response, so it is unknown whether it was saved. */
  sent?: PurchaseDraft;
  /** From the purchase order. */
  updated_at?: string | null;
  /** What the vendor has been paid for the parts. */
  paid: number;
}
export interface PurchaseDraft extends PurchaseForm {
  lines: readonly PurchasedPart[];
}

export const newPurchase = (garage: Garage): PurchaseDraft => ({
  invoiceNumber: '',
  comments: '',
  date: garageNow(garage.time_zone),
  sendEmail: false,
  isTaxed: !!garage.is_tax_applicable,
  hasMargins: false,
  isPaid: false,
  paymentMode: 'CASH',
  isForeign: false,
  expenses: [],
  pictures: [],
  lines: [],
});

/** A purchase from a vendor whose parts are added to the stock. */
export class Purchase {
  readonly form: WritableSignal<PurchaseForm>;
  readonly rows = signal<readonly PurchaseRow[]>([]);

  readonly terms = computed(
    (): RowTerms => {
      const { isTaxed, hasMargins, conversionRate } = this.form();
      return { isTaxed, hasMargins, conversionRate };
    },
    // the lines are recalculated only when one of these changes, not with every input
    { equal: (a, b) => a.isTaxed === b.isTaxed && a.hasMargins === b.hasMargins && a.conversionRate === b.conversionRate },
  );
  readonly amounts = computed(() => sumOf(this.rows().map((row) => row.amounts())));
  readonly expenses = computed(() => sumOfExpenses(this.form().expenses, this.terms().isTaxed));
  /** What the purchase costs, including other expenses. */
  readonly total = computed(() => round(this.amounts().total + this.expenses().total));
  /** A correction doesn't change what was paid. */
  readonly paid = computed(() => {
    const { isPaid, corrects, expenses } = this.form();
    if (!corrects) return isPaid ? this.total() : 0;
    return round(expenses.reduce((sum, { stored }) => sum + toNumber(stored?.paid_amount), corrects.paid));
  });
  /**
   * What is still due when a purchase is corrected. If too much was paid for the parts or for an expense, that doesn't reduce what is due
   * for the others.
   */
  readonly due = computed(() => {
    const others = this.form().expenses.map((row) => ({ ...expenseAmounts(row, this.terms().isTaxed), paid: row.stored?.paid_amount }));
    const costs = [{ total: this.amounts().total, paid: this.form().corrects?.paid }, ...others];
    return vendorDue(costs.map(({ total: amount, paid: paid_amount }) => ({ amount, paid_amount })));
  });
  readonly overpaid = computed(() => (this.form().corrects ? round(this.paid() + this.due() - this.total()) : 0));

  constructor(private readonly garage: Garage) {
    const { lines: _none, ...form } = newPurchase(garage);
    this.form = signal(form);
  }

  readonly draft = computed((): PurchaseDraft => ({ ...this.form(), lines: this.rows().map(({ purchased }) => purchased()) }));
  restore({ lines, ...form }: PurchaseDraft): void {
    this.form.set(form);
    this.setLines(lines);
  }

  set(changes: Partial<PurchaseForm>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }
  setLines(lines: readonly PurchasedPart[]): void {
    this.rows.set(lines.map((line) => this.rowOf(line)));
  }
  add(...lines: PurchasedPart[]): void {
    this.rows.update((rows) => [...rows, ...lines.map((line) => this.rowOf(line))]);
  }
  remove(row: PurchaseRow): void {
    this.rows.update((rows) => rows.filter((purchaseRow) => purchaseRow !== row));
  }
  private rowOf(line: PurchasedPart): PurchaseRow {
    return new PurchaseRow(line, this.terms);
  }

  rowOfPart(partId: number): PurchaseRow | undefined {
    return this.rows().find(({ purchased }) => purchased().part.part_id === partId);
  }

  /** Removes the purchase order, and those of its lines that the user hasn't changed. */
  dropOrder(orderLines: readonly PurchasedPart[], isTaxed: boolean): void {
    this.rows.update((rows) => rows.filter(({ purchased }) => !orderLines.some((orderLine) => isUnchanged(purchased(), orderLine))));
    this.set({ order: undefined });
    this.setTaxed(isTaxed);
  }

  /**
   * Changes the vendor. The lines are removed, since their prices are those of the previous vendor, and so is the purchase order. Only a
   * stored purchase keeps its order, which identifies it.
   */
  setVendor(vendor: GarageVendor): void {
    const { vendor: previous, corrects, order } = this.form();
    const isOther = !!previous && previous.garage_vendor_id !== vendor.garage_vendor_id;
    if (isOther) this.setLines([]);
    this.set({ vendor, order: isOther && !corrects ? undefined : order });
  }

  /** Also recalculates the vendor's discounts, which are subtracted from the price before tax or, without taxes, from the full price. */
  setTaxed(isTaxed: boolean): void {
    this.set({ isTaxed });
    const { discounts } = this.form();
    for (const row of this.rows()) if (discounts && row.purchased().priceBefore !== undefined) row.setDiscount(discounts);
  }

  /** If the user switches margins off, the selling prices that were calculated from them stay. */
  setMargins(hasMargins: boolean): void {
    this.set({ hasMargins });
    if (!hasMargins) for (const { purchased } of this.rows()) purchased.update((line) => ({ ...line, margin: undefined }));
  }

  /** `isStored` is true for a correction, which doesn't change what was paid. */
  request(invoice_pdf_link: string, isStored: boolean): StockPurchaseRequest {
    const { vendor, order, invoiceNumber, date, isPaid, paymentMode, currency, conversionRate, corrects, ...form } = this.form();
    const { garage_id } = this.garage;
    const [parts, others, terms] = [this.amounts(), this.expenses(), this.terms()];
    const expenses = toExpenses(form.expenses, {
      isTaxed: terms.isTaxed,
      isPaid: isPaid && !isStored,
      payment_mode: paymentMode,
      garage_id,
      garage_vendor_id: vendor!.garage_vendor_id,
      ro_external_order_id: order?.external_order_id,
      expense_date: date!,
    });
    return {
      garage_id,
      vendor_id: vendor!.garage_vendor_id,
      purchase_order_id: order && String(order.purchase_order_id),
      expenses,
      purchase_date: date!,
      payment_reference_number: invoiceNumber.trim() || undefined,
      comments: form.comments,
      purchase_items: this.rows().map(({ purchased }) => purchaseItem(purchased(), terms)),
      payment_amount: this.total(),
      tax_amount: round(parts.tax + others.tax),
      purchase_item_tax: parts.tax,
      ...(isStored ? { updated_at: corrects?.updated_at } : { paid_amount: this.paid() }),
      payment_mode: paymentMode,
      invoice_pdf_link: invoice_pdf_link || undefined,
      send_email: form.sendEmail,
      ...(currency && conversionRate ? { currency: currency.currency_symbol, conversion_rate: conversionRate } : {}),
    };
  }
}
