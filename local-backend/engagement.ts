import { round } from '../src/domain/money/rounding';
import { customer, customerView } from './customers';
import { list, nothing, open, page, plainText, unavailable, type Requests } from './engine/answers';
import type { Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, search, since, until } from './engine/filters';
import { kind, listOf, number, numbers, read, text, texts, type RecordOf } from './engine/records';
import { utcNow } from './engine/times';
import { messageText } from './messages';
import { sum } from './money';
import { order } from './order-record';

export const message = kind('message', 'message_id', { ...texts('channel type to data'), ...numbers('customer_id') });

/** Nothing leaves this machine: what would be sent lies here and in the customer's history. */
export const send = ({ store, garage_ids }: Call, values: Partial<RecordOf<typeof message>>) =>
  store.add(message, { garage_id: garage_ids[0], created_at: utcNow(), ...values });

/** Tells the customer, when the request says so. */
export function notify(call: Call, customer_id: number | undefined, type: string, text: () => string): void {
  const to = customer_id && call.store.get(customer, customer_id)?.mobile_number;
  if (to && call.query['is_notification_required'] === 'true') send(call, { channel: 'SMS', type, to, data: text(), customer_id });
}

function sendAsAsked(call: Call): void {
  const asked = { channels: listOf(text), ...texts('type message phone_number email'), customer_id: number };
  const { channels = [], type, message: data, phone_number, email, customer_id } = read(asked, call.body);
  for (const channel of channels) send(call, { channel, type, data, customer_id, to: channel === 'EMAIL' ? email : phone_number });
}

const review = kind('review', 'id', {}, { ...numbers('rating order_id customer_id'), comments: text });

function reviewView({ order_id, customer_id, rating, comments, created_at }: RecordOf<typeof review>, call: Call) {
  const { external_order_id, obfuscated_order_id } = call.store.get(order, order_id!)!;
  const reviewer = call.store.get(customer, customer_id!);
  const reviewed = { order_id, external_order_id, obfuscated_order_id };
  return { order: reviewed, customer: reviewer && customerView(reviewer, call), rating, comments, created_at };
}

/** What the customer does behind the link that was sent after the work. */
function answerFeedback(call: Call): void {
  const { rating = 5, comments } = read({ rating: number, comments: text }, call.body);
  const [found] = call.store.all(order, { obfuscated_order_id: call.params['id'] });
  if (!found) throw new Refusal('No such order', 404);
  call.store.add(review, {
    garage_id: found.garage_id,
    created_at: utcNow(),
    order_id: found.order_id,
    customer_id: found.customer_id,
    rating,
    comments,
  });
}

function garageRating(call: Call) {
  const ratings = search(review)(call).map(({ rating }) => rating);
  return { average_rating: ratings.length ? round(sum(ratings) / ratings.length) : 0, review_count: ratings.length };
}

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
  'POST customer/notification': sendAsAsked,
  'GET customer/reviews/internal/v1': page(
    'customer_reviews',
    search(review, { ratings: among('rating'), from: since('created_at'), to: until('created_at') }),
    reviewView,
  ),
  'GET customer/garage_rating': garageRating,
  'GET oms/order_feedback/v3': page('order_feedback_map_response_list'),
  'POST oms/order_feedback': unavailable,
  'POST _test/feedback/:id': open(answerFeedback),
  'GET oms/template/whatsapp': plainText((call) =>
    messageText(call, call.query['name'] ?? '', read(numbers('customer_id vehicle_id order_id inspection_id'), call.query)),
  ),
});
