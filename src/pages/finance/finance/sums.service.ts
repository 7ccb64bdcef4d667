import { inject, Injectable } from '@angular/core';
import { StorageService } from '#core/session/session';
import type { Days } from '#shared/period/period';
import { type ExpenseFilter, FinanceService } from '#backend/ledgers';
import type { ExpenseTotals, FinanceFilter, Sums } from './accounts';

/** Loads the totals of income, expenses and what is still due in a period. */
@Injectable({ providedIn: 'root' })
export class SumsService {
  private readonly finance = inject(FinanceService);
  private readonly storage = inject(StorageService);

  async load({ days, vendorIds, expenseStatus, type }: FinanceFilter): Promise<Sums & { listed: ExpenseTotals }> {
    const [all, filtered, { total_income: received = 0 }, billed] = await Promise.all([
      this.loadExpenses(days),
      vendorIds.length || expenseStatus ? this.loadExpenses(days, { vendor_ids: vendorIds, expense_status: expenseStatus }) : undefined,
      this.finance.getGarageTotalIncomeV2(days.from, days.to),
      type === 'INVOICE' ? this.billedIncome(days) : undefined,
    ]);
    return { ...all, received, billed, listed: filtered ?? all };
  }

  private async loadExpenses({ from, to }: Days, filter?: ExpenseFilter): Promise<ExpenseTotals> {
    const [expenses, parts] = await Promise.all(
      [false, true].map((isPurchase) => this.finance.getExpenseSummary(isPurchase, from, to, filter)),
    );
    return { expenses: expenses!, parts: parts! };
  }

  /** The income from the same orders as in the list, which loads them page by page. */
  private async billedIncome({ from, to }: Days): Promise<number> {
    const orders = await this.finance.getIncomeV2(from, to, 'INVOICE');
    const ids = orders.map(({ order_id }) => order_id);
    const { garage_id } = this.storage.garage;
    return (await this.finance.getIncomeByOrderIds(garage_id, ids)).total_income ?? 0;
  }
}
