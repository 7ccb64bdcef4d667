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

  /**
   * Returns all purchases of a vendor that aren't fully paid. All pages are read, because otherwise the total would be wrong and the oldest
   * purchase wouldn't be paid first.
   */
  async unpaid(vendorId: number): Promise<ExpenseEntry[]> {
    const { garage_id } = this.storage.garage;
    // by id, because purchases move to another page if a colleague pays one meanwhile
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

  /** Returns the purchases that were overpaid or aren't fully paid. */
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
