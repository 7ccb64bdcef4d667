import type { Dated } from '#core/backend/changed-meanwhile';
import { whenSet } from '#core/backend/address';
import { BackendService } from './backend-service';
import type { LoggedAction, OrderStatus } from './words';

const NOTES = 'oms/order_internal_notes';
const ACTIVITY = 'activity/user_activity';
const DOMAIN = 'GLOBAL';

/** A note of the staff about one service of an order. */
export interface OrderNote extends Dated {
  order_note: string;
  order_id: number;
  user_id: number;
  service_id: number;
}
export interface StoredOrderNote extends OrderNote {
  order_note_id: number;
  created_at: string;
  created_by_name?: string;
}
export interface OrderStep {
  order_status: OrderStatus;
  created_at: string;
  created_by_name?: string;
}
/** A document as it once was. */
export interface StoredDocument {
  link: string;
  date: string;
}
/** What an entry of the activity log belongs to. */
export interface LoggedThing {
  type: 'ORDER' | 'APPOINTMENT' | 'INSPECTION' | 'CUSTOMER' | 'REMINDER';
  type_id: number;
}
export interface LoggedActivity {
  action: string;
  type: LoggedThing['type'];
  user_name?: string;
  date: string;
  note?: string;
}

/** What was done and said about orders, customers and appointments. */
export abstract class OrderLog extends BackendService {
  getInternalNote(order_id: number, service_id?: number) {
    return this.get<StoredOrderNote[]>(NOTES, { order_id, service_id: whenSet(service_id) });
  }
  addInternalNote(note: OrderNote) {
    return this.post<StoredOrderNote>(NOTES, note);
  }
  updateOrderNote(noteId: number, note: OrderNote) {
    return this.putRow<StoredOrderNote>(`${NOTES}/${noteId}`, note);
  }
  /** Every status that the order had. */
  getTimeStamp(orderId: number) {
    return this.get<OrderStep[]>(`oms/order_history/${orderId}`);
  }
  /** Earlier estimates and invoices. */
  getObjectOrderHistory(garageId: number, orderId: number) {
    return this.get<StoredDocument[]>('oms/object/order/history', { garageId, orderId });
  }

  /** In the name of the signed-in user, who doesn't wait for it. */
  logAction({ type, type_id }: LoggedThing, action: LoggedAction, note = '') {
    const { user_id, display_name: user_name } = this.storage.get('GARAGE_USER_INFO') ?? {};
    const entry = { garage_id: this.garageId, note, type, type_id, domain: DOMAIN, action, user_id, user_name };
    return this.post<LoggedActivity>(`${ACTIVITY}/${DOMAIN}`, entry, undefined, { background: true });
  }
  getActionHistory({ type, type_id }: LoggedThing, garage_id = this.garageId) {
    return this.get<LoggedActivity[]>(`${ACTIVITY}/${DOMAIN}`, { type, type_id, garage_id });
  }
  /** One log of several things that belong together. */
  userActivityList(type_dto: readonly LoggedThing[]) {
    return this.ask<LoggedActivity[]>(`${ACTIVITY}/list`, { type_dto }, { domain: DOMAIN });
  }
}
