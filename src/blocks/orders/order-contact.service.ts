import { inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { CustomerService } from '#backend/customer.service';
import type { MessageTemplate } from '#backend/engagement';
import type { LogSubject } from '#backend/order-log';
import type { Order } from '#backend/orders';
import type { OrderStatus } from '#backend/value-types';
import { ContactService } from '#blocks/customers/contact.service';

/** All other statuses use the message `PAYMENT_DONE`. */
const TEMPLATES: Partial<Record<OrderStatus, MessageTemplate>> = {
  CREATED: 'CREATED',
  IN_PROGRESS: 'IN_PROGRESS',
  VEHICLE_READY: 'VEHICLE_READY',
  PAYMENT_DUE: 'PAYMENT_DUE',
  COMPLETED: 'COMPLETED',
};

const phoneOf = ({ user_info_response }: Order) => user_info_response?.mobile_number;
const subjectOf = ({ order_id }: Order): LogSubject => ({ type: 'ORDER', type_id: order_id });

/** Contacts the customer of an order. */
@Injectable({ providedIn: 'root' })
export class OrderContactService {
  private readonly backend = inject(CustomerService);
  private readonly contact = inject(ContactService);

  /** Opens the chat with a message about the order's status, which the user sends. */
  readonly whatsapp = userAction((order: Order) => {
    const { order_id, customer_id, garage_id, order_status } = order;
    const template = TEMPLATES[order_status] ?? 'PAYMENT_DONE';
    const ask = () => this.backend.getWhatsappMessage(garage_id, template, { order_id, customer_id });
    return this.contact.whatsappWhenLoaded(phoneOf(order), subjectOf(order), ask);
  });

  readonly call = (order: Order) => this.contact.call(phoneOf(order), subjectOf(order));
  readonly sms = (order: Order) => this.contact.sms(phoneOf(order), subjectOf(order));
  readonly addNote = (order: Order) => this.contact.addNote(subjectOf(order));
}
