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
import { rememberSent } from '#blocks/orders/sent-bills';
import { serviceReminder } from '#pages/engagement/dialogs';

interface Bill {
  /** The invoice's idempotency key. */
  uuid: string;
  create_order_data: OrderRequest;
  /** The order as it was when the editor opened it. */
  order?: Order;
  /** What the editor has passed on before. It may be stored, too. */
  sent?: readonly Sent[];
  rejections?: readonly RejectionMapRequest[];
  user_data: CustomerData;
  vehicle_data?: UserCar;
  is_feedback_required?: boolean;
}

/**
 * Whether to ask for a service reminder. Not for a counter sale, which has no vehicle, nor for an order that already had an invoice,
 * because the user was asked then. If the response to that invoice was lost, the user wasn't asked yet.
 */
const needsReminder = (order: Order, sent: readonly Sent[] = []) =>
  order.order_type !== 'COUNTER_SALE' && (!order.invoice_id || isOwnBill(order, sent));

/** Stores an order and then its invoice, in two requests. A page must provide its own instance, which is for one invoice only. */
@Injectable()
export class Billing {
  private readonly orders = inject(OrderService);
  private readonly inspections = inject(InspectionService);
  private readonly latest = inject(LatestOrderService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);

  /** The stored order, as far as this page knows. */
  private storedOrder?: Order;
  /** The order to store, including what colleagues have changed in the meantime. */
  private order?: OrderRequest;

  /**
   * Stores the order and then its invoice, and continues where an earlier attempt stopped. Returns undefined if the order can't be stored
   * now, for example because the user keeps a colleague's change.
   */
  async store(bill: Bill, postInvoice: (stored: Order) => Promise<unknown>): Promise<Order | undefined> {
    this.storedOrder ??= bill.order!;
    this.order ??= bill.create_order_data;
    // an earlier attempt may have stored the order, or even the invoice, although its response was lost
    const sent = [...(bill.sent ?? []), { order: this.order }];
    const { latest = this.storedOrder, isChanged } = await this.latest.compare(this.storedOrder);
    if (isChanged && latest.invoice?.uuid === bill.uuid) return latest;
    if (isChanged && (await this.latest.warnIfClosed(this.storedOrder, latest, sent))) return undefined;
    if (await this.latest.warnIfSold(this.order.customer_id, latest.customer_id)) return undefined;
    const order = isChanged ? await this.latest.mergeChanges(this.order, this.storedOrder, latest, sent) : this.order;
    if (!order) return undefined;
    this.order = order;
    this.storedOrder = latest;
    const request = { ...order, updated_at: latest.updated_at };
    const forgetSent = rememberSent(bill.uuid);
    const stored = await this.orders.updateOrder(latest.order_id, request, false, bill.is_feedback_required).catch((error) => {
      // the backend has refused the order, so nothing of it is stored
      if (error instanceof ReportedError && error.isRefusal) forgetSent();
      throw error;
    });
    // the response doesn't include the invoice
    this.storedOrder = { ...stored, invoice: latest.invoice };
    await this.inspections.mapRejectionsOnServicePartRemoval(bill.rejections ?? []);
    await postInvoice(this.storedOrder);
    return this.storedOrder;
  }

  /** Asks the user when the vehicle should come again, unless they were asked before. Returns whether the question was shown. */
  async askForReminder(
    { order, sent, user_data: customer_data, vehicle_data }: Bill,
    { order_id, odometer_reading }: Order,
  ): Promise<boolean> {
    const isShown = !!vehicle_data && needsReminder(order!, sent);
    // the reminder's dialog starts with the same message, and a toast would cover its buttons
    if (isShown)
      await this.dialogs.open(serviceReminder, { customer_data, vehicle_data: { ...vehicle_data, odometer: odometer_reading }, order_id });
    else void this.util.presentToast('Invoice created successfully', 'done');
    return isShown;
  }
}
