import { inject, Injectable } from '@angular/core';
import { StorageService } from '#core/session/session';
import { FinanceService, type ExpenseEntry } from '#backend/ledgers';
import { VendorService } from '#backend/vendors';
import { purchaseDue } from '#rules/vendors/due';

@Injectable({ providedIn: 'root' })
export class VendorPurchasesService {
  private readonly finance = inject(FinanceService);
  private readonly vendors = inject(VendorService);
  private readonly storage = inject(StorageService);

  /** All that a vendor is still owed for: with a page missing the sum would be wrong, and the oldest purchase wouldn't be paid first. */
  async unpaid(vendorId: number): Promise<ExpenseEntry[]> {
    const { garage_id } = this.storage.garage;
    // a purchase that others pay meanwhile draws those behind it to the page before
    const purchases = new Map<number, ExpenseEntry>();
    let isLast = false;
    for (let page_number = 0; !isLast; page_number++) {
      const filter = { vendor_ids: [vendorId], page_number, expense_status: 'CREDIT' } as const;
      const { expenses, last } = await this.finance.getGarageExpensesV2(garage_id, filter);
      for (const purchase of expenses) purchases.set(purchase.expense_id!, purchase);
      isLast = last || !expenses.length;
    }
    return [...purchases.values()].filter((purchase) => purchaseDue(purchase) > 0);
  }

  /** What isn't settled: purchases that were paid too much, and those that the vendor is still owed for. */
  async open(vendorId: number): Promise<ExpenseEntry[]> {
    const { garage_id } = this.storage.garage;
    const [unpaid, { vendor_due_responses }] = await Promise.all([
      this.unpaid(vendorId),
      this.vendors.getVendorTotalDue(garage_id, 0, [vendorId]),
    ]);
    const { overpaid_purchases = [] } = vendor_due_responses.find(({ garage_vendor_id }) => garage_vendor_id === vendorId) ?? {};
    return [...overpaid_purchases, ...unpaid];
  }
}
