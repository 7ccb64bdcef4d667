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

/** An invoice names its warranty by the id alone. */
const warrantyBy = (warranty_id?: number): Warranty | undefined => (warranty_id ? { warranty_id, warranty_description: '' } : undefined);

/** What only the invoice of an order says, beside the charges of a shared bill. */
export class OrderBill {
  /** Day and time by the garage's clock. */
  readonly date = signal<string | null | undefined>(undefined);
  readonly warranty = signal<Warranty | undefined>(undefined);
  /** The garage's own, once they are known. */
  readonly warranties = signal<readonly Warranty[]>([]);
  readonly adjustment = signal<Amount>(0);
  readonly notify = signal<boolean | undefined>(undefined);
  readonly feedback = signal<boolean | undefined>(undefined);

  constructor(private readonly split: CartSplit) {}

  /** Shows what an invoice says, as far as it is given. */
  show(bill: Partial<Invoice>): void {
    if ('invoice_date' in bill) this.date.set(bill.invoice_date);
    if ('warranty_id' in bill) this.warranty.set(warrantyBy(bill.warranty_id));
    if ('adjustment' in bill) this.adjustment.set(bill.adjustment ?? 0);
    if ('salvage_charge' in bill) this.split.salvage.set(bill.salvage_charge ?? 0);
    if ('claim_charge' in bill) this.split.deductibles.set(bill.claim_charge ?? 0);
  }
  written(): Partial<Invoice> {
    return {
      invoice_date: this.date() ?? undefined,
      warranty_id: this.warranty()?.warranty_id,
      adjustment: toNumber(this.adjustment()),
      salvage_charge: toNumber(this.split.salvage()),
      claim_charge: toNumber(this.split.deductibles()),
    };
  }
  /** With its description, where the garage still has it. */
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
