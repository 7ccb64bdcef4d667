import { inject, Injectable } from '@angular/core';
import { StorageService } from '#core/session/session';
import type { Days } from '#shared/period/period';
import { type ExpenseFilter, FinanceService } from '#backend/ledgers';
import type { Listed, Shown, Sums } from './accounts';

/** What came in, went out and is still owed in a period. */
@Injectable({ providedIn: 'root' })
export class SumsService {
  private readonly finance = inject(FinanceService);
  private readonly storage = inject(StorageService);

  async of({ days, vendorIds, expenseStatus, type }: Shown): Promise<Sums & { listed: Listed }> {
    const [all, narrowed, { total_income: received = 0 }, billed] = await Promise.all([
      this.spent(days),
      vendorIds.length || expenseStatus ? this.spent(days, { vendor_ids: vendorIds, expense_status: expenseStatus }) : undefined,
      this.finance.getGarageTotalIncomeV2(days.from, days.to),
      type === 'INVOICE' ? this.billed(days) : undefined,
    ]);
    return { ...all, received, billed, listed: narrowed ?? all };
  }

  private async spent({ from, to }: Days, filter?: ExpenseFilter): Promise<Listed> {
    const [expenses, parts] = await Promise.all(
      [false, true].map((isPurchase) => this.finance.getExpenseSummary(isPurchase, from, to, filter)),
    );
    return { expenses: expenses!, parts: parts! };
  }

  /** Of the same orders as the list, which comes page by page. */
  private async billed({ from, to }: Days): Promise<number> {
    const orders = await this.finance.getIncomeV2(from, to, 'INVOICE');
    const ids = orders.map(({ order_id }) => order_id);
    const { garage_id } = this.storage.garage;
    return (await this.finance.getIncomeByOrderIds(garage_id, ids)).total_income ?? 0;
  }
}
