import { list, nothing, page, plainText, type Requests, unavailable } from './engine/answers';
import { add, type Call } from './engine/call';
import { kind, numbers, texts, type RecordOf } from './engine/records';

export const message = kind('message', 'message_id', { ...texts('channel type to data'), ...numbers('customer_id') });

/** Nothing leaves this machine: what would be sent lies here and in the customer's history. */
export const send = (call: Call, values: Partial<RecordOf<typeof message>>) => add(call, message, values);

export const engagement = (): Requests => ({
  'GET coupon/discount_code': page('discount_code_responses'),
  'POST coupon/discount_code': unavailable,
  'PUT coupon/discount_code/:id': unavailable,
  'GET coupon/discount_code/validate': nothing,
  'GET coupon/discount_code/v1': page('discount_code_responses'),
  'POST coupon/discount_code/v1': unavailable,
  'PUT coupon/discount_code/v1/:id': unavailable,
  'POST coupon/discount_code/promotion/apply': unavailable,
  'POST coupon/discount_code/promotion/suggest': list(),
  'GET coupon/discount_code_usage_log': page('content'),
  'GET loyalty/loyalty': () => ({ loyalty_response: [] }),
  'GET loyalty/loyalty_transaction_log': page('loyalty_transaction_logs'),
  'POST customer/reminder': unavailable,
  'PUT customer/reminder/:id': unavailable,
  'POST customer/reminder/setting': unavailable,
  'GET customer/reminder/v3': page('reminder_responses'),
  'GET customer/reminder/count/v2': () => ({ due: 0, overdue: 0, done: 0 }),
  'GET customer/reminder/v2': page('reminder_responses'),
  'GET customer/reminder/count': () => ({ due: 0, overdue: 0, done: 0 }),
  'POST customer/notification': unavailable,
  'GET customer/reviews/internal/v1': page('customer_reviews'),
  'GET customer/garage_rating': () => ({ average_rating: 0, review_count: 0 }),
  'GET oms/order_feedback/v3': page('order_feedback_map_response_list'),
  'POST oms/order_feedback': unavailable,
  'GET oms/template/whatsapp': plainText(() => ''),
});
