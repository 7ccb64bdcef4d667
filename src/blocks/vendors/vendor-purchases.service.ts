import { inject, Injectable } from '@angular/core';
import { StorageService } from '#core/session/session';
import { FinanceService, type ExpenseEntry } from '#backend/ledgers';
import { purchaseDue } from '#rules/vendors/due';

@Injectable({ providedIn: 'root' })
export class VendorPurchasesService {
  private readonly finance = inject(FinanceService);
  private readonly storage = inject(StorageService);

  /** All that a vendor is still owed for: with a page missing the sum would be wrong, and the oldest purchase wouldn't be paid first. */
  async unpaid(vendorId: number): Promise<ExpenseEntry[]> {
    const { garage_id } = this.storage.get('GARAGE_INFO')!;
    // a purchase that others pay meanwhile draws those behind it to the page before
    const purchases = new Map<number, ExpenseEntry>();
    let isLast = false;
    for (let page_number = 0; !isLast; page_number++) {
      const filter = { vendor_ids: [vendorId], page_number, expense_status: 'CREDIT' } as const;
      const { expenses, last } = await this.finance.getGarageExpensesV2(garage_id, filter);
      for (const purchase of expenses) purchases.set(purchase.expense_id!, purchase);
      isLast = last || !expenses.length;
    }
    return [...purchases.values()].filter((purchase) => purchaseDue(purchase) !== 0);
  }
}
