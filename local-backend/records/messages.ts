import { flags, defineRecord, listOf, numbers, text, texts, times, type RecordOf } from '../engine/records';

export const Message = defineRecord(
  'message',
  'message_id',
  { ...texts('channel type to data'), ...numbers('customer_id') },
  {
    /** The subject of a mail. Without it, `type` says what the mail is about. */
    subject: text,
    /** Addresses of the stored files that are attached to a mail. */
    papers: listOf(text),
    // `unsent`: it hasn't left this service. `waits`: it is still to be sent, such as a mail that the mail server hasn't accepted yet
    ...flags('unsent waits'),
    // the service reminder that it belongs to. Reminders send several messages, which differ in their `reminder_date`
    ...numbers('reminder_id'),
    ...times('reminder_date'),
  },
);
export type Message = RecordOf<typeof Message>;

/** A request to a customer to review an order. */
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
