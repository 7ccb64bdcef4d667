import { round } from '#rules/money/rounding';
import { discountCodes } from './discount-codes';
import { open, page, plainText, type Requests } from './engine/answers';
import { add, type Call } from './engine/call';
import { Refusal, UntranslatedRefusal } from './engine/errors';
import { among, inLocalTime, since, until } from './engine/filters';
import { indexEntries, refineRows, search } from './engine/search';
import { ignored, listOf, number, numbers, read, text, texts, type RecordOf } from './engine/records';
import { utcNow } from './engine/times';
import { send } from './mail';
import { composeMessage, type ComposedMessage } from './messages';
import { sum } from './money';
import { Customer, customerView } from './records/customers';
import { FeedbackRequest } from './records/messages';
import { Review } from './records/order-view';
import { Order } from './records/orders';
import { reminders } from './reminders';
import { wallets } from './wallets';

const phoneNumberOf = ({ store }: Call, customer_id = 0) => store.get(Customer, customer_id)?.mobile_number;

/** Sends the customer a message if the request says so with `is_notification_required`. */
export function notify(call: Call, customer_id: number | undefined, type: string, write: () => ComposedMessage): void {
  if (phoneNumberOf(call, customer_id) && call.query['is_notification_required'] === 'true') sendTo(call, customer_id, type, write);
}

/** Sends the customer a message that a user has requested: as a text message and, if the customer has an email address, also by email. */
export function sendTo(call: Call, customer_id: number | undefined, type: string, write: () => ComposedMessage): void {
  const { mobile_number, email } = call.store.get(Customer, customer_id ?? 0) ?? {};
  if (!mobile_number) throw new Refusal('This customer has no phone number');
  const { text: data, textWithLinks, papers } = write();
  send(call, { channel: 'SMS', type, to: mobile_number, data: textWithLinks, customer_id });
  if (email) send(call, { channel: 'EMAIL', type, to: email, data, papers, customer_id });
}

/**
 * Like `sendTo`, for requests that do nothing else. Refuses customers without an email address, because text messages are only stored and the
 * page would say that the message was sent.
 */
export function sendNow(call: Call, customer_id: number | undefined, type: string, write: () => ComposedMessage): void {
  if (!call.store.get(Customer, customer_id ?? 0)?.email) throw new Refusal('This customer has no email address');
  sendTo(call, customer_id, type, write);
}

/** Responds with `unsent` if there is no email to send, because text messages are only stored. */
function sendMessage(call: Call): { unsent?: boolean } {
  const members = { channels: listOf(text), ...texts('type message phone_number email'), customer_id: number };
  const { channels = [], type, message: data, phone_number, email, customer_id } = read(members, call.body);
  for (const channel of channels) send(call, { channel, type, data, customer_id, to: channel === 'EMAIL' ? email : phone_number });
  return email && channels.includes('EMAIL') ? {} : { unsent: true };
}

const reviewedOrder = ({ order_id, external_order_id, obfuscated_order_id, total_invoice_amount }: Order) => ({
  order_id,
  external_order_id,
  obfuscated_order_id,
  total_invoice_amount,
});

function reviewView({ order_id, customer_id, rating, comments, created_at }: RecordOf<typeof Review>, call: Call) {
  const reviewer = call.store.get(Customer, customer_id!);
  return {
    order: reviewedOrder(call.store.get(Order, order_id!)!),
    customer: reviewer && customerView(reviewer, call),
    rating,
    comments,
    created_at,
  };
}

function feedbackView({ order_id, customer_id, feedback_status, created_at }: RecordOf<typeof FeedbackRequest>, call: Call) {
  const recipient = call.store.get(Customer, customer_id!);
  return {
    order_response: reviewedOrder(call.store.get(Order, order_id!)!),
    customer: recipient && customerView(recipient, call),
    order_feedback_map: { feedback_status, created_at },
  };
}

/** Asks the customer for a review, only once for each order. The message is sent two days later. */
export function askForFeedback(call: Call, { order_id, customer_id }: Order): void {
  if (!call.store.all(FeedbackRequest, { order_id }).length)
    add(call, FeedbackRequest, { order_id, customer_id, feedback_status: 'PENDING', waits: true });
}

const findOrderByLink = ({ store }: Call, obfuscated_order_id = '') => {
  const [order] = store.all(Order, { obfuscated_order_id });
  if (!order) throw new UntranslatedRefusal('No such order', 404);
  return order;
};

/** Asks the customer for a review immediately. */
function resendFeedback(call: Call): void {
  const order = findOrderByLink(
    call,
    read({ ...texts('obfuscated_order_id'), ...ignored('customer_id feedback_status') }, call.body).obfuscated_order_id,
  );
  askForFeedback(call, order);
  sendNow(call, order.customer_id, 'FEEDBACK', () => composeMessage(call, 'FEEDBACK', order));
  for (const request of call.store.all(FeedbackRequest, { order_id: order.order_id }))
    call.store.save(FeedbackRequest, { ...request, waits: undefined });
}

/** For tests: stores a review as if the customer had written it on the page that the message links to. */
function answerFeedback(call: Call): void {
  const { rating = 5, comments } = read({ rating: number, comments: text }, call.body);
  const { garage_id, order_id, customer_id } = findOrderByLink(call, call.params['id']);
  call.store.add(Review, { garage_id, created_at: utcNow(), order_id, customer_id, rating, comments });
  for (const request of call.store.all(FeedbackRequest, { order_id }))
    call.store.save(FeedbackRequest, { ...request, feedback_status: 'DONE' });
}

const reviews = search(Review, { ratings: among('rating'), from: since('created_at'), to: until('created_at') });
const newestReviews = refineRows(reviews, (all) => all.sort((item, other) => other.created_at!.localeCompare(item.created_at!)));

function garageRating(call: Call) {
  const ratings = Array.from(indexEntries(call, Review), ({ rating }) => rating);
  return { average_rating: ratings.length ? round(sum(ratings) / ratings.length) : 0, review_count: ratings.length };
}

export const engagement: Requests = {
  ...discountCodes,
  ...wallets,
  ...reminders,
  'POST customer/notification': sendMessage,
  'GET customer/reviews/internal/v1': page('customer_reviews', newestReviews, reviewView),
  'GET customer/garage_rating': garageRating,
  'GET oms/order_feedback/v3': page(
    'order_feedback_map_response_list',
    search(FeedbackRequest, { from: since('created_at', inLocalTime), to: until('created_at', inLocalTime) }),
    feedbackView,
  ),
  'POST oms/order_feedback': resendFeedback,
  'POST _test/feedback/:id': open(answerFeedback),
  'GET oms/template/whatsapp': plainText((call) => {
    const subject = read(numbers('customer_id vehicle_id order_id inspection_id appointment_id purchase_id'), call.query);
    return composeMessage(call, call.query['name'] ?? '', subject).textWithLinks;
  }),
};
