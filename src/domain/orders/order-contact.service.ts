import { inject, Injectable } from '@angular/core';
import { guard } from '../../app/core/busy';
import { chatLink, openLink } from '../../app/core/device';
import { UtilService } from '../../app/core/util';
import { offers } from '../../backend/backend-service';
import { Engagement, type MessageTemplate } from '../../backend/engagement';
import { OrderLog } from '../../backend/order-log';
import type { Order } from '../../backend/orders';
import type { LoggedAction, OrderStatus } from '../../backend/words';

/** The other statuses have no message of their own. */
const TEMPLATES: Partial<Record<OrderStatus, MessageTemplate>> = {
  CREATED: 'CREATED',
  IN_PROGRESS: 'IN_PROGRESS',
  VEHICLE_READY: 'VEHICLE_READY',
  PAYMENT_DUE: 'PAYMENT_DUE',
  COMPLETED: 'COMPLETED',
};

/** Reaches an order's customer, and writes down that somebody did. */
@Injectable({ providedIn: 'root' })
export class OrderContactService extends offers(OrderLog, Engagement) {
  private readonly util = inject(UtilService);

  /** The message about the order's status opens in the chat, where the user sends it. */
  readonly whatsapp = guard(async (order: Order) => {
    const { order_id, customer_id, order_status } = order;
    const template = TEMPLATES[order_status] ?? 'PAYMENT_DONE';
    const message = await this.getWhatsappMessage(order.garage_id, template, { order_id, customer_id });
    const phone = phoneOf(order);
    if (!message || !phone) return;
    this.log(order, 'WHATSAPP', message);
    openLink(chatLink(phone, message));
  });

  readonly call = guard(async (order: Order) => {
    const phone = phoneOf(order);
    const note = phone && (await this.util.showActionModel('Call'));
    if (note === undefined) return;
    openLink(`tel:+${phone}`);
    this.log(order, 'CALL', note);
  });

  readonly sms = guard(async (order: Order) => {
    const phone = phoneOf(order);
    const note = phone && (await this.util.showActionModel('SMS'));
    if (note === undefined) return;
    this.log(order, 'SMS', note);
    openLink(`sms:+${phone}`);
  });

  readonly addNote = guard(async (order: Order) => {
    const note = await this.util.showActionModel('Custom');
    if (note) this.log(order, 'NOTE ADDED', note);
  });

  private log({ order_id }: Order, action: LoggedAction, note: string): void {
    this.logAction({ type: 'ORDER', type_id: order_id }, action, note).catch(() => undefined);
  }
}

const phoneOf = ({ user_info_response }: Order) => user_info_response?.mobile_number;
