import type { Versioned } from '#core/backend/changed-meanwhile';
import { whenSet } from '#core/backend/address';
import { BackendService } from './backend-service';
import type { LoggedAction, OrderStatus } from './value-types';

const NOTES = 'oms/order_internal_notes';
const ACTIVITY = 'activity/user_activity';
const DOMAIN = 'GLOBAL';

/** A note of the staff about one service of an order. */
export interface OrderNote extends Versioned {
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
/** An earlier version of a document. */
export interface StoredDocument {
  link: string;
  date: string;
}
/** The record that an entry of the activity log belongs to. */
export interface LogSubject {
  type: 'ORDER' | 'APPOINTMENT' | 'INSPECTION' | 'CUSTOMER' | 'REMINDER';
  type_id: number;
}
export interface LoggedActivity {
  action: string;
  type: LogSubject['type'];
  user_name?: string;
  date: string;
  note?: string;
}

/** The history of orders, customers and appointments, and notes about them. */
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
  /** Returns every status that the order has had. */
  getTimeStamp(orderId: number) {
    return this.get<OrderStep[]>(`oms/order_history/${orderId}`);
  }
  /** Returns earlier versions of estimates and invoices. */
  getObjectOrderHistory(garageId: number, orderId: number) {
    return this.get<StoredDocument[]>('oms/object/order/history', { garageId, orderId });
  }

  /** Logs an action of the signed-in user, in the background. */
  logAction({ type, type_id }: LogSubject, action: LoggedAction, note = '') {
    const { user_id, display_name: user_name } = this.storage.get('GARAGE_USER_INFO') ?? {};
    const entry = { garage_id: this.garageId, note, type, type_id, domain: DOMAIN, action, user_id, user_name };
    return this.post<LoggedActivity>(`${ACTIVITY}/${DOMAIN}`, entry, undefined, { background: true });
  }
  getActionHistory({ type, type_id }: LogSubject, garage_id = this.garageId) {
    return this.get<LoggedActivity[]>(`${ACTIVITY}/${DOMAIN}`, { type, type_id, garage_id });
  }
  /** Returns the log entries of several related records. */
  userActivityList(type_dto: readonly LogSubject[]) {
    return this.postRepeatable<LoggedActivity[]>(`${ACTIVITY}/list`, { type_dto }, { domain: DOMAIN });
  }
}
