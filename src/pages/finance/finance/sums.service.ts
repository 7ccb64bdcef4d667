import { Injectable } from '@angular/core';
import { offers } from '../../../backend/backend-service';
import { Ledgers } from '../../../backend/ledgers';
import { Orders } from '../../../backend/orders';
import { Payments } from '../../../backend/payments';
import type { Shown, Sums } from './accounts';

/** What came in, went out and is still owed in a period. */
@Injectable({ providedIn: 'root' })
export class SumsService extends offers(Ledgers, Orders, Payments) {
  async of({ days: { from, to }, type }: Shown): Promise<Sums> {
    const [expenses, parts, { total_income: received = 0 }, billed] = await Promise.all([
      this.getExpenseSummary(false, from, to),
      this.getExpenseSummary(true, from, to),
      this.getGarageTotalIncomeV2(from, to),
      type === 'INVOICE' ? this.billed(from, to) : undefined,
    ]);
    return { expenses, parts, received, billed };
  }

  private async billed(date_from: string, date_to: string): Promise<number> {
    const garageId = this.garageId!;
    const orders = await this.getOrdersForGarage(garageId, { statuses: ['COMPLETED', 'PAYMENT_DONE'], date_from, date_to });
    const ids = orders.map(({ order_id }) => order_id);
    return (await this.getIncomeByOrderIds(garageId, ids)).total_income ?? 0;
  }
}
