import { computed, signal, type WritableSignal } from '@angular/core';
import { garageNow } from '../../app/core/dates';
import type { Currency, Garage } from '../../app/core/records';
import type { PurchaseOrder } from '../../backend/purchase-orders';
import type { StockPurchaseRequest } from '../../backend/stock-in';
import type { GarageVendor } from '../../backend/vendors';
import { round } from '../money/rounding';
import type { DiscountKind } from './discount';
import { sumOfExpenses, toExpenses, type ExpenseRow } from './expenses';
import { sumOf } from './pricing';
import { PurchaseRow, type RowTerms } from './purchase-row';
import { purchaseItem, type PurchasedPart } from './purchased-part';

/** What a purchase holds beside its lines. */
export interface PurchaseForm {
  vendor?: GarageVendor;
  order?: Pick<PurchaseOrder, 'purchase_order_id' | 'purchase_reference_number' | 'date' | 'external_order_id'>;
  invoiceNumber: string;
  comments: string;
  /** By the garage's clock. */
  date: string | null;
  sendEmail: boolean;
  isTaxed: boolean;
  hasMargins: boolean;
  /** How the vendor's discounts on each line are typed; undefined without any. */
  discounts?: DiscountKind;
  /** Else it is on credit. */
  isPaid: boolean;
  /** The name of a payment method. */
  paymentMode: string;
  /** Prices are typed in the vendor's currency. */
  isForeign: boolean;
  /** Stays when `isForeign` is turned off. */
  currency?: Pick<Currency, 'currency_symbol'> & Partial<Currency>;
  conversionRate?: number;
  expenses: readonly ExpenseRow[];
  /** Addresses of the vendor's invoice, or pictures of it that aren't stored yet. */
  pictures: readonly string[];
  /** Stored expenses keep their own state of payment until somebody changes that of the purchase. */
  keepsPayments?: boolean;
}
export interface PurchaseDraft extends PurchaseForm {
  lines: readonly PurchasedPart[];
}

export const newPurchase = (garage: Garage): PurchaseDraft => ({
  ...{ invoiceNumber: '', comments: '', date: garageNow(garage.time_zone), sendEmail: false },
  ...{ isTaxed: !!garage.is_tax_applicable, hasMargins: false, isPaid: false, paymentMode: 'CASH', isForeign: false },
  ...{ expenses: [], pictures: [], lines: [] },
});

/** A purchase from a vendor that comes into stock. */
export class Purchase {
  readonly form: WritableSignal<PurchaseForm>;
  readonly rows = signal<readonly PurchaseRow[]>([]);

  readonly terms = computed(
    (): RowTerms => {
      const { isTaxed, hasMargins, conversionRate } = this.form();
      return { isTaxed, hasMargins, conversionRate };
    },
    // what is typed elsewhere doesn't price the lines anew
    { equal: (a, b) => a.isTaxed === b.isTaxed && a.hasMargins === b.hasMargins && a.conversionRate === b.conversionRate },
  );
  readonly amounts = computed(() => sumOf(this.rows().map((row) => row.amounts())));
  readonly expenses = computed(() => sumOfExpenses(this.form().expenses, this.terms().isTaxed));
  /** What the vendor gets. */
  readonly total = computed(() => round(this.amounts().total + this.expenses().total));

  constructor(private readonly garage: Garage) {
    const { lines: _none, ...form } = newPurchase(garage);
    this.form = signal(form);
  }

  readonly draft = computed((): PurchaseDraft => ({ ...this.form(), lines: this.rows().map(({ given }) => given()) }));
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
    this.rows.update((rows) => rows.filter((one) => one !== row));
  }
  private rowOf(line: PurchasedPart): PurchaseRow {
    return new PurchaseRow(line, this.terms);
  }

  rowOfPart(partId: number): PurchaseRow | undefined {
    return this.rows().find(({ given }) => given().part.part_id === partId);
  }

  /** Margins go with their switch, the selling prices that came of them stay. */
  setMargins(hasMargins: boolean): void {
    this.set({ hasMargins });
    if (!hasMargins) for (const { given } of this.rows()) given.update((line) => ({ ...line, margin: undefined }));
  }

  /** `isStored`: a correction, which leaves alone what was paid. */
  request(invoice_pdf_link: string, isStored: boolean): StockPurchaseRequest {
    const { vendor, order, invoiceNumber, date, isPaid, paymentMode, currency, conversionRate, ...form } = this.form();
    const { garage_id } = this.garage;
    const [parts, others, terms] = [this.amounts(), this.expenses(), this.terms()];
    const expenses = toExpenses(form.expenses, {
      ...{ isTaxed: terms.isTaxed, isPaid, keepsPayments: form.keepsPayments, payment_mode: paymentMode, garage_id },
      ...{ garage_vendor_id: vendor!.garage_vendor_id, ro_external_order_id: order?.external_order_id, expense_date: date! },
    });
    return {
      ...{ garage_id, vendor_id: vendor!.garage_vendor_id, purchase_order_id: order && String(order.purchase_order_id), expenses },
      ...{ purchase_date: date!, payment_reference_number: invoiceNumber.trim() || undefined, comments: form.comments },
      purchase_items: this.rows().map(({ given }) => purchaseItem(given(), terms)),
      ...{ payment_amount: this.total(), tax_amount: round(parts.tax + others.tax), purchase_item_tax: parts.tax },
      ...(isStored ? {} : { paid_amount: isPaid ? this.total() : 0 }),
      ...{ payment_mode: paymentMode, invoice_pdf_link: invoice_pdf_link || undefined, send_email: form.sendEmail },
      ...(currency && conversionRate ? { currency: currency.currency_symbol, conversion_rate: conversionRate } : {}),
    };
  }
}
