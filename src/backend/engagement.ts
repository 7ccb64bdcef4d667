import { pickWhenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import { wholeDays } from '#core/words/dates';
import { BackendService } from './backend-service';
import type { CustomerData } from './customers';
import type { Order } from './orders';
import type { Page } from './paging';
import type { UserCar } from './vehicles';
import type { FeedbackStatus, ReminderStatus } from './value-types';

const REMINDERS = 'customer/reminder';
const FEEDBACK = 'oms/order_feedback';

export type ReminderChannel = 'EMAIL' | 'SMS';
export interface ReminderRequest extends Versioned {
  garage_id: number;
  customer_id: number;
  vehicle_id?: number;
  /** The order that the reminder follows up. */
  order_id?: number;
  type: 'REMINDER';
  channels: ReminderChannel[];
  /** The day in the garage's time zone, followed by "T11:00:00". It isn't converted to UTC. */
  next_schedule: string;
  /** Null removes the stored reading. */
  odometer_reading?: number | null;
  is_periodic?: boolean;
  message?: string;
  service_availed?: boolean;
}
/** A reminder, or one of the messages that are sent for it. */
export interface ReminderResponse extends ReminderRequest {
  reminder_id: number;
  customer?: CustomerData;
  user_vehicle?: UserCar;
  reminder_date?: string;
  is_sent?: boolean;
}
export interface ReminderFilter {
  customer_id?: number;
  reminder_status?: ReminderStatus;
  from?: string;
  to?: string;
  page?: number;
}
/** How many days before a service the two reminders are sent, as text. Members that are left out keep their stored value. */
export interface ReminderSettingsRequest {
  garage_id: number;
  reminder_schedule_one?: string;
  reminder_schedule_two?: string;
}
export interface NotificationRequest {
  garage_id: number;
  customer_id: number;
  channels: ReminderChannel[];
  type: 'REMINDER';
  message: string;
  email?: string;
  phone_number?: string;
}

type ReviewedOrder = Pick<Order, 'order_id' | 'external_order_id' | 'obfuscated_order_id' | 'total_invoice_amount'>;
export interface CustomerReview {
  order: ReviewedOrder;
  customer: CustomerData;
  created_at: string;
  /** From 1 to 5. */
  rating: number;
  /** The text of the review. It may be followed by "%reason%" and a reason. */
  comments?: string;
}
/** A request for a review that was sent to a customer. */
export interface OrderFeedback {
  order_response: ReviewedOrder;
  customer: CustomerData;
  order_feedback_map: { feedback_status?: FeedbackStatus; created_at: string };
}
export interface GarageRating {
  average_rating?: number;
  review_count?: number;
}
export interface FeedbackLinkRequest {
  garage_id: number;
  customer_id: number;
  obfuscated_order_id?: string;
  /** The status of the request that is sent again. */
  feedback_status?: FeedbackStatus;
}

/** The record that a ready-made message is about. */
export type MessageSubject =
  | { appointment_id: number; customer_id: number }
  | { vehicle_id?: number; customer_id: number }
  | { purchase_id: number }
  | { inspection_id: number; vehicle_id: number; customer_id: number }
  | { order_id: number; customer_id: number };
export type MessageTemplate =
  | 'CREATED'
  | 'IN_PROGRESS'
  | 'VEHICLE_READY'
  | 'PAYMENT_DUE'
  | 'PAYMENT_DONE'
  | 'COMPLETED'
  | 'REQUESTED'
  | 'CONFIRMED'
  | 'CANCELLED'
  | 'PURCHASE_ORDER'
  | 'INSPECTION'
  | 'SERVICE_REMINDER';

/** Reminders, reviews and messages. */
export abstract class Engagement extends BackendService {
  getReminderV2(garage_id: number, filter: ReminderFilter) {
    const [from, to] = this.daysInUtc(filter.from, filter.to);
    const query = { garage_id, ...pickWhenSet(filter, 'customer_id', 'reminder_status'), from, to, ...pickWhenSet(filter, 'page') };
    return this.get<Page<ReminderResponse, 'reminder_responses'>>(`${REMINDERS}/v3`, query);
  }
  /** Returns the services that are due for a vehicle. */
  getReminderByCustomerId(garage_id: number, customer_id: number, vehicle_id: number) {
    const query = { garage_id, customer_id, vehicle_id, reminder_status: 'DUE', is_report: false, active: true };
    return this.get<Page<ReminderResponse, 'reminder_responses'>>(`${REMINDERS}/v3`, query);
  }
  /** Returns the messages that belong to a reminder. */
  getReminderDateV2(garage_id: number, parent_reminder_id: number, reminder_status: ReminderStatus) {
    const query = { garage_id, parent_reminder_id, reminder_status };
    return this.get<Page<ReminderResponse, 'reminder_responses'>>(`${REMINDERS}/v3`, query);
  }
  getReminderCountsV2(garage_id: number, firstDay?: string, lastDay?: string) {
    const [from, to] = this.daysInUtc(firstDay, lastDay);
    return this.get<{ due: number; overdue: number; done: number }>(`${REMINDERS}/count/v2`, { garage_id, from, to });
  }
  createReminder(reminder: ReminderRequest) {
    return this.post<ReminderResponse>(REMINDERS, reminder);
  }
  updateReminder(reminderId: number, reminder: ReminderRequest) {
    return this.put<ReminderResponse>(`${REMINDERS}/${reminderId}`, reminder);
  }
  setReminder(days: ReminderSettingsRequest) {
    return this.post<object>(`${REMINDERS}/setting`, days);
  }
  /** `unsent`: the backend stored the message, but can't send it. */
  sendNotification(notification: NotificationRequest) {
    return this.post<{ unsent?: boolean } | undefined>('customer/notification', notification);
  }

  getAllInternalReviewsV1(
    firstDay: string | undefined,
    lastDay: string | undefined,
    garage_id: number,
    ratings: readonly number[],
    page: number,
  ) {
    const [from, to] = this.daysInUtc(firstDay, lastDay);
    const query = { garage_id, from, to, ...pickWhenSet({ ratings }, 'ratings'), page };
    return this.get<Page<CustomerReview, 'customer_reviews'>>('customer/reviews/internal/v1', query);
  }
  getGarageRating(garage_id: number) {
    return this.get<GarageRating>('customer/garage_rating', { garage_id });
  }
  orderFeedbackV3(garage_id: number, firstDay: string | undefined, lastDay: string | undefined, page: number) {
    const [from, to] = wholeDays(firstDay, lastDay);
    return this.get<Page<OrderFeedback, 'order_feedback_map_response_list'>>(`${FEEDBACK}/v3`, { garage_id, from, to, page });
  }
  resendFeedbackLink(request: FeedbackLinkRequest) {
    return this.post<object>(FEEDBACK, request);
  }

  /** Returns a ready-made message as plain text, filled in with the data of its subject. */
  getWhatsappMessage(garage_id: number, name: MessageTemplate, subject: MessageSubject) {
    return this.get<string>('oms/template/whatsapp', { garage_id, name, ...subject }, { responseType: 'text' });
  }
}
