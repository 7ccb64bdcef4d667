import { signal } from '@angular/core';
import type { Invoice } from '#backend/invoices';
import type { Warranty } from '#backend/lists';
import { toNumber, type Amount } from '#rules/money/rounding';
import type { CartSplit } from './cart-split';

export interface BillDraft {
  invoiceDate?: string | null;
  warranty?: Warranty;
  adjustment: Amount;
  notify?: boolean;
  feedback?: boolean;
}

/** An invoice contains only the id of its warranty. */
const warrantyBy = (warranty_id?: number): Warranty | undefined => (warranty_id ? { warranty_id, warranty_description: '' } : undefined);

/** The fields that only the invoice of an order has. The charges of a split bill are in `CartSplit`. */
export class OrderBill {
  /** Date and time in the garage's time zone. */
  readonly date = signal<string | null | undefined>(undefined);
  readonly warranty = signal<Warranty | undefined>(undefined);
  /** The warranties that the garage offers. Empty until they are loaded. */
  readonly warranties = signal<readonly Warranty[]>([]);
  readonly adjustment = signal<Amount>(0);
  readonly notify = signal<boolean | undefined>(undefined);
  readonly feedback = signal<boolean | undefined>(undefined);

  constructor(private readonly split: CartSplit) {}

  /** Shows the members of an invoice that `bill` contains. */
  show(bill: Partial<Invoice>): void {
    if ('invoice_date' in bill) this.date.set(bill.invoice_date);
    if ('warranty_id' in bill) this.warranty.set(warrantyBy(bill.warranty_id));
    if ('adjustment' in bill) this.adjustment.set(bill.adjustment ?? 0);
    if ('salvage_charge' in bill) this.split.salvage.set(bill.salvage_charge ?? 0);
    if ('claim_charge' in bill) this.split.deductibles.set(bill.claim_charge ?? 0);
  }
  toInvoice(): Partial<Invoice> {
    return {
      invoice_date: this.date() ?? undefined,
      warranty_id: this.warranty()?.warranty_id,
      adjustment: toNumber(this.adjustment()),
      salvage_charge: toNumber(this.split.salvage()),
      claim_charge: toNumber(this.split.deductibles()),
    };
  }
  /** The chosen warranty with its description, if the garage still offers it. */
  namedWarranty(): Warranty | undefined {
    const chosen = this.warranty();
    return this.warranties().find(({ warranty_id }) => warranty_id === chosen?.warranty_id) ?? chosen;
  }

  draft(): BillDraft {
    const { date, warranty, adjustment, notify, feedback } = this;
    return { invoiceDate: date(), warranty: warranty(), adjustment: adjustment(), notify: notify(), feedback: feedback() };
  }
  restore({ invoiceDate, warranty, adjustment, notify, feedback }: BillDraft): void {
    this.date.set(invoiceDate);
    this.warranty.set(warranty);
    this.adjustment.set(adjustment);
    this.notify.set(notify);
    this.feedback.set(feedback);
  }
}
