import { flags, defineRecord, listOf, numbers, text, texts, times, type RecordOf } from '../engine/records';

/** What was sent to somebody. */
export const Message = defineRecord(
  'message',
  'message_id',
  { ...texts('channel type to data'), ...numbers('customer_id') },
  {
    /** Of a mail; without it the type says what it is about. */
    subject: text,
    /** Addresses of the kept files that go along with a mail. */
    papers: listOf(text),
    // it hasn't left this machine; whether it still may, as a mail that its server hasn't taken yet
    ...flags('unsent waits'),
    // of a service reminder, which sends several: which of them it is
    ...numbers('reminder_id'),
    ...times('reminder_date'),
  },
);
export type Message = RecordOf<typeof Message>;

/** A question for a review of an order. */
export const FeedbackRequest = defineRecord(
  'feedback request',
  'id',
  {},
  {
    ...numbers('order_id customer_id'),
    feedback_status: text,
    // its message is still to be sent
    ...flags('waits'),
  },
);
