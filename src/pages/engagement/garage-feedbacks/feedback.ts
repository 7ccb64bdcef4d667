import type { CustomerData } from '#backend/customers';
import type { CustomerReview, OrderFeedback } from '#backend/engagement';
import type { FeedbackStatus } from '#backend/words';
import { readReview } from '#rules/orders/review';

/** What a customer said about an order, or was asked to say. */
export interface Feedback {
  key: string;
  order: CustomerReview['order'];
  customer: CustomerData;
  created_at: string;
  /** 1 to 5; undefined while there is no answer. */
  rating?: number;
  review?: string;
  reason?: string;
  /** How far a request for a review is. */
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
