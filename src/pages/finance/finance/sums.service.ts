import { Injectable } from '@angular/core';
import type { Days } from '#shared/period/period';
import { offers } from '#backend/backend-service';
import { type ExpenseFilter, Ledgers } from '#backend/ledgers';
import { Orders } from '#backend/orders';
import { Payments } from '#backend/payments';
import type { Listed, Shown, Sums } from './accounts';

/** What came in, went out and is still owed in a period. */
@Injectable({ providedIn: 'root' })
export class SumsService extends offers(Ledgers, Orders, Payments) {
  async of({ days, vendorIds, expenseStatus, type }: Shown): Promise<Sums & { listed: Listed }> {
    const [all, narrowed, { total_income: received = 0 }, billed] = await Promise.all([
      this.spent(days),
      vendorIds.length || expenseStatus ? this.spent(days, { vendor_ids: vendorIds, expense_status: expenseStatus }) : undefined,
      this.getGarageTotalIncomeV2(days.from, days.to),
      type === 'INVOICE' ? this.billed(days.from, days.to) : undefined,
    ]);
    return { ...all, received, billed, listed: narrowed ?? all };
  }

  private async spent({ from, to }: Days, filter?: ExpenseFilter): Promise<Listed> {
    const [expenses, parts] = await Promise.all([false, true].map((isPurchase) => this.getExpenseSummary(isPurchase, from, to, filter)));
    return { expenses: expenses!, parts: parts! };
  }

  private async billed(date_from: string, date_to: string): Promise<number> {
    const garageId = this.garageId!;
    const orders = await this.getOrdersForGarage(garageId, { statuses: ['COMPLETED', 'PAYMENT_DONE'], date_from, date_to });
    const ids = orders.map(({ order_id }) => order_id);
    return (await this.getIncomeByOrderIds(garageId, ids)).total_income ?? 0;
  }
}
