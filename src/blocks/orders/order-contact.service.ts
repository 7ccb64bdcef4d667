import { inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { CustomerService } from '#backend/customer.service';
import type { MessageTemplate } from '#backend/engagement';
import type { LoggedThing } from '#backend/order-log';
import type { Order } from '#backend/orders';
import type { OrderStatus } from '#backend/words';
import { ContactService } from '#blocks/customers/contact.service';

/** The other statuses have no message of their own. */
const TEMPLATES: Partial<Record<OrderStatus, MessageTemplate>> = {
  CREATED: 'CREATED',
  IN_PROGRESS: 'IN_PROGRESS',
  VEHICLE_READY: 'VEHICLE_READY',
  PAYMENT_DUE: 'PAYMENT_DUE',
  COMPLETED: 'COMPLETED',
};

const phoneOf = ({ user_info_response }: Order) => user_info_response?.mobile_number;
const subjectOf = ({ order_id }: Order): LoggedThing => ({ type: 'ORDER', type_id: order_id });

/** Reaches an order's customer. */
@Injectable({ providedIn: 'root' })
export class OrderContactService {
  private readonly backend = inject(CustomerService);
  private readonly contact = inject(ContactService);

  /** The message about the order's status opens in the chat, where the user sends it. */
  readonly whatsapp = userAction((order: Order) => {
    const { order_id, customer_id, garage_id, order_status } = order;
    const template = TEMPLATES[order_status] ?? 'PAYMENT_DONE';
    const ask = () => this.backend.getWhatsappMessage(garage_id, template, { order_id, customer_id });
    return this.contact.whatsappAnswer(phoneOf(order), subjectOf(order), ask);
  });

  readonly call = (order: Order) => this.contact.call(phoneOf(order), subjectOf(order));
  readonly sms = (order: Order) => this.contact.sms(phoneOf(order), subjectOf(order));
  readonly addNote = (order: Order) => this.contact.addNote(subjectOf(order));
}
