import type { CustomerData } from '#backend/customers';
import type { CustomerReview, OrderFeedback } from '#backend/engagement';
import type { FeedbackStatus } from '#backend/value-types';
import { readReview } from '#rules/orders/review';

/** A customer's review of an order, or the request for one. */
export interface Feedback {
  key: string;
  order: CustomerReview['order'];
  customer: CustomerData;
  created_at: string;
  /** From 1 to 5. Undefined until the customer has answered. */
  rating?: number;
  review?: string;
  reason?: string;
  /** The status of the request. */
  status?: FeedbackStatus;
}

const keyOf = ({ order_id }: CustomerReview['order'], created_at: string) => `${order_id} ${created_at}`;

export function fromReview({ order, customer, created_at, rating, comments }: CustomerReview): Feedback {
  return { key: keyOf(order, created_at), order, customer, created_at, rating, ...readReview(comments) };
}

export function fromRequest({ order_response: order, customer, order_feedback_map }: OrderFeedback): Feedback {
  const { created_at, feedback_status: status } = order_feedback_map;
  return { key: keyOf(order, created_at), order, customer, created_at, status };
}
