import { inject, Injectable } from '@angular/core';
import { text } from '../../app/core/translation';
import { UtilService } from '../../app/core/util';
import { offers } from '../../backend/backend-service';
import { Orders, type Order } from '../../backend/orders';

/** What anybody's work on an order changes. */
const trace = ({ order_status, invoice_id, total_invoice_amount, discount, services_break_up, parts_break_up }: Order) =>
  JSON.stringify([order_status, invoice_id, total_invoice_amount, discount, services_break_up, parts_break_up]);

/** Two people may work on one order: whoever writes a held one back asks here first. */
@Injectable({ providedIn: 'root' })
export class LatestOrderService extends offers(Orders) {
  private readonly util = inject(UtilService);

  /** With its invoice and payments. Undefined when there is no such order any more. */
  async getLatest({ garage_id, order_id }: Order): Promise<Order | undefined> {
    const query = { order_id, include_invoice: true, include_payment: true };
    const { orders } = await this.getOrdersForGarageV3(garage_id, query);
    return orders[0];
  }

  /** The order as it stands now, if somebody changed it since the held one was loaded. */
  async changedMeanwhile(held: Order): Promise<Order | undefined> {
    const latest = await this.getLatest(held);
    return latest && trace(latest) !== trace(held) ? latest : undefined;
  }

  async mayOverwrite(held: Order): Promise<boolean> {
    return !(await this.changedMeanwhile(held)) || this.askToOverwrite();
  }

  /** Whoever was faster doesn't lose their work without a word. */
  askToOverwrite(): Promise<boolean> {
    const question = text('This order was changed since you opened it. Save yours in its place?');
    return this.util.confirm('Order changed', question, 'Save', 'Cancel', true);
  }
}
