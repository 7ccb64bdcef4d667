import { inject, Injectable } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { UtilService } from '#core/messages/util';
import type { CustomerData } from '#backend/customers';
import { InspectionService, type RejectionMapRequest } from '#backend/inspections';
import { OrderService } from '#backend/order.service';
import type { Order, OrderRequest } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import { isOwnBill, LatestOrderService, type Sent } from '#blocks/orders/latest-order.service';
import { noteSent } from '#blocks/orders/sent-bills';
import { serviceReminder } from '#pages/engagement/dialogs';

interface Bill {
  /** The mark of the invoice. */
  uuid: string;
  create_order_data: OrderRequest;
  /** As it was when its editor opened it. */
  order?: Order;
  /** What the editor has handed on before. */
  sent?: readonly Sent[];
  rejections?: readonly RejectionMapRequest[];
  user_data: CustomerData;
  vehicle_data?: UserCar;
  is_feedback_required?: boolean;
}

/** A sale has no vehicle to come back, and an order that had an invoice has had its question, unless no answer came to that one. */
const asksForReminder = (order: Order, sent: readonly Sent[] = []) =>
  order.order_type !== 'COUNTER_SALE' && (!order.invoice_id || isOwnBill(order, sent));

/** Turns a stored order into a billed one, in two requests. A page that does it provides it, for one bill. */
@Injectable()
export class Billing {
  private readonly orders = inject(OrderService);
  private readonly inspections = inject(InspectionService);
  private readonly latest = inject(LatestOrderService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);

  /** The order as the backend has it, as far as this page knows. */
  private known?: Order;
  /** As it is to be stored, with what others have noted meanwhile. */
  private order?: OrderRequest;

  /** Stores the order and then its invoice, and goes on where an earlier attempt stopped. Undefined when a colleague's change shall stay. */
  async store(bill: Bill, postInvoice: (stored: Order) => Promise<unknown>): Promise<Order | undefined> {
    this.known ??= bill.order!;
    this.order ??= bill.create_order_data;
    // a former attempt may have stored the order, or the invoice too, though its answer got lost
    const sent = [...(bill.sent ?? []), { order: this.order }];
    const { latest = this.known, isChanged } = await this.latest.compare(this.known);
    if (isChanged && latest.invoice?.uuid === bill.uuid) return latest;
    if (isChanged && (await this.latest.tellIfClosed(this.known, latest, sent))) return undefined;
    if (await this.latest.tellIfHandedOver(this.order.customer_id, latest.customer_id)) return undefined;
    const order = isChanged ? await this.latest.beside(this.order, this.known, latest, sent) : this.order;
    if (!order) return undefined;
    this.order = order;
    this.known = latest;
    const request = { ...order, updated_at: latest.updated_at };
    const takeBack = noteSent(bill.uuid);
    const stored = await this.orders.updateOrder(latest.order_id, request, false, bill.is_feedback_required).catch((error) => {
      // refused: nothing of it is stored
      if (error instanceof ReportedError && error.isRefusal) takeBack();
      throw error;
    });
    // that answer names no invoice
    this.known = { ...stored, invoice: latest.invoice };
    await this.inspections.mapRejectionsOnServicePartRemoval(bill.rejections ?? []);
    await postInvoice(this.known);
    return this.known;
  }

  /** Asks when the vehicle shall come again, unless that was asked before. Tells whether it did. */
  async lookAhead({ order, sent, user_data: customer_data, vehicle_data }: Bill, { order_id, odometer_reading }: Order): Promise<boolean> {
    const asks = !!vehicle_data && asksForReminder(order!, sent);
    // the reminder's dialog begins with the same words, and a toast would cover its buttons
    if (asks)
      await this.dialogs.open(serviceReminder, { customer_data, vehicle_data: { ...vehicle_data, odometer: odometer_reading }, order_id });
    else void this.util.presentToast('Invoice created successfully', 'done');
    return asks;
  }
}
