import type * as app from '#backend/engagement';
import { randomUUID } from 'node:crypto';
import { addressLines, garageAddress } from '#rules/addresses/address';
import { Garage } from './engine/accounts';
import { page, type Requests } from './engine/answers';
import { add, callIn, change, find, garageOf, once, zoneOf, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, lookingAt, type Filters } from './engine/filters';
import { findBy, refineRows, search } from './engine/search';
import { flags, defineRecord, listOf, numbers, read, text, texts, times, type RecordOf, type StoresAll } from './engine/records';
import type { Store } from './engine/store';
import { addHours, localToUtc, toUtc, utcNow, utcToLocal } from './engine/times';
import { keepFile } from './files';
import { languageOf } from './language';
import { setProperty, storedProperty } from './garage-properties';
import { stickerPdf } from './pdf/sticker';
import { hasMailServer, storeMessage, sendWaiting } from './mail';
import { composeMessage } from './messages';
import { Customer, customerView } from './records/customers';
import { FeedbackRequest, Message } from './records/messages';
import { Order } from './records/orders';
import { UserCar } from './records/vehicles';

/** `next_schedule` is in the garage's time zone. */
export const Reminder = defineRecord(
  'reminder',
  'reminder_id',
  {
    ...texts('type message'),
    ...times('next_schedule'),
    ...numbers('customer_id vehicle_id order_id odometer_reading'),
    ...flags('is_periodic service_availed'),
    channels: listOf(text),
  },
  /** When `next_schedule` was last changed. Missing if it is still the original date. */
  times('dated_at'),
  ['customer_id', 'next_schedule'],
) satisfies StoresAll<app.ReminderRequest>;
type Reminder = RecordOf<typeof Reminder>;

/** Clients always send 11:00 as the time of `next_schedule`, so only its day counts. */
const isPast = ({ next_schedule = '' }: Pick<Reminder, 'next_schedule'>, now: string) => next_schedule.slice(0, 10) < now.slice(0, 10);
const statusOf = (reminder: Pick<Reminder, 'service_availed' | 'next_schedule'>, now: string) =>
  reminder.service_availed ? 'DONE' : isPast(reminder, now) ? 'OVER_DUE' : 'DUE';
const localNow = (call: Call) => utcToLocal(utcNow(), zoneOf(call));

const inUtc = (call: Call, { next_schedule }: Pick<Reminder, 'next_schedule'>) => localToUtc(next_schedule!, zoneOf(call));
const filters: Filters<Reminder> = {
  customer_id: among('customer_id'),
  vehicle_id: among('vehicle_id'),
  from: lookingAt(['next_schedule'], (input, call) => (reminder) => inUtc(call, reminder) >= toUtc(input)),
  to: lookingAt(['next_schedule'], (input, call) => (reminder) => inUtc(call, reminder) <= toUtc(input)),
};
const findReminders = search(Reminder, {
  ...filters,
  reminder_status: lookingAt(['service_availed', 'next_schedule'], (input, call) => {
    const now = localNow(call);
    return (reminder) => statusOf(reminder, now) === input;
  }),
});

/** Sorts due reminders by date, all others by date in reverse. */
const sortedReminders = refineRows(findReminders, (all, { query }) => {
  const direction = query['reminder_status'] === 'DUE' ? 1 : -1;
  return all.sort((item, other) => direction * (item.next_schedule ?? '').localeCompare(other.next_schedule ?? ''));
});

function reminderView(reminder: Reminder, call: Call) {
  const owner = call.store.get(Customer, reminder.customer_id ?? 0);
  return {
    ...reminder,
    reminder_date: reminder.next_schedule,
    customer: owner && customerView(owner, call),
    user_vehicle: call.store.get(UserCar, reminder.vehicle_id ?? 0),
  };
}

const DAYS = { firstReminderDay: 2, secondReminderDay: 1 };
/** The largest number of days that the settings offer. */
const MAX_DAYS = 9;

/** The dates on which messages are sent: some days before the service is due, but not before the reminder was set. */
function messageDates(call: Call, { next_schedule, dated_at, created_at }: Reminder): string[] {
  const scheduledAt = utcToLocal(dated_at ?? created_at!, zoneOf(call));
  const days = once(call, 'reminder days', () =>
    Object.entries(DAYS).map(([name, usual]) => Number(storedProperty(call, name)?.property_value) || usual),
  );
  return days.map((count) => addHours(next_schedule!, -24 * count)).filter((date) => date >= scheduledAt);
}

const messagesFor = ({ store }: Call, { reminder_id }: Reminder) => store.all(Message, { reminder_id });

function messagesOf(call: Call, reminder: Reminder) {
  const sentMessages = messagesFor(call, reminder).filter(({ unsent }) => !unsent);
  return messageDates(call, reminder).map((reminder_date) => ({
    ...reminder,
    reminder_date,
    is_sent: sentMessages.some((message) => message.reminder_date === reminder_date),
  }));
}

/** The latest message date that has passed, while the service is still due. A customer who missed two messages gets only one. */
function dueDate(call: Call, reminder: Reminder): string | undefined {
  const now = localNow(call);
  const isOver = reminder.service_availed || isPast(reminder, now);
  const dates = isOver ? [] : messageDates(call, reminder).filter((date) => date <= now);
  return dates.sort().at(-1);
}

/** Stores a message for each channel on which the customer can be reached. `sendWaiting` sends the mails. */
function storeMessages(call: Call, channels: readonly string[], values: Partial<Message>): void {
  const { mobile_number, email } = call.store.get(Customer, values.customer_id!) ?? {};
  for (const channel of channels) {
    const to = channel === 'EMAIL' ? email : mobile_number;
    if (to) storeMessage(call, { ...values, channel, to });
  }
}

/** Stores the message that is due now, if there is one, for each channel of the reminder. */
function remindCustomer(call: Call, reminder: Reminder): void {
  const reminder_date = dueDate(call, reminder);
  if (!reminder_date || messagesFor(call, reminder).some((message) => message.reminder_date! >= reminder_date)) return;
  const { customer_id, vehicle_id, reminder_id, next_schedule: day, channels = [] } = reminder;
  const data = reminder.message || composeMessage(call, 'SERVICE_DUE', { customer_id, vehicle_id, day }).text;
  storeMessages(call, channels, { type: 'REMINDER', data, customer_id, reminder_id, reminder_date });
}

/**
 * In hours after `askForFeedback`. The message is sent after the first of them, as the order editor announces. After the second it is too
 * late, for example because the service was switched off.
 */
const FEEDBACK_HOURS = [48, 7 * 24] as const;

/** Sends the feedback requests that are due, unless the order was cancelled or reviewed meanwhile. */
function requestFeedback(call: Call): void {
  const { store, garage_ids } = call;
  const [latest, earliest] = FEEDBACK_HOURS.map((hours) => addHours(utcNow(), -hours));
  for (const request of store.all(FeedbackRequest, { garage_id: garage_ids[0], waits: true })) {
    const { order_id, customer_id, created_at, feedback_status } = request;
    if (created_at! > latest!) continue;
    store.save(FeedbackRequest, { ...request, waits: undefined });
    const status = store.get(Order, order_id!)?.order_status ?? 'CANCELLED';
    if (created_at! < earliest! || status === 'CANCELLED' || feedback_status !== 'PENDING') continue;
    const { text: data } = composeMessage(call, 'FEEDBACK', { order_id, customer_id });
    storeMessages(call, ['SMS', 'EMAIL'], { type: 'FEEDBACK', data, customer_id });
  }
}

const findUpcoming = findBy(Reminder, 'service_availed', 'next_schedule');

function remindCustomers(call: Call): void {
  const { store, garage_ids } = call;
  for (const message of store.all(Message, { garage_id: garage_ids[0], waits: true })) {
    const { reminder_id, message_id, reminder_date, unsent } = message;
    const reminder = reminder_id && store.get(Reminder, reminder_id);
    // the reminder was completed or moved before all recipients got its mail
    const isOutdated = reminder_id && !(reminder && dueDate(call, reminder) === reminder_date);
    if (isOutdated && unsent) store.remove(message_id);
    // some recipients have got it, so it stays in the history
    else if (isOutdated) store.save(Message, { ...message, waits: undefined });
  }
  const now = localNow(call);
  const [today, last] = [now.slice(0, 10), addHours(now, 24 * MAX_DAYS)];
  const isSoon = ({ service_availed, next_schedule = '' }: Partial<Reminder>) =>
    !service_availed && next_schedule >= today && next_schedule <= last;
  for (const item of findUpcoming(call, isSoon)) remindCustomer(call, item);
  requestFeedback(call);
}

/** Sends what is due in all garages, and waiting mails again. */
export async function sendReminders(store: Store): Promise<void> {
  if (!hasMailServer(store)) return;
  for (const { garage_id } of store.all(Garage))
    try {
      store.inTransaction(() => remindCustomers(callIn(store, garage_id)));
    } catch (error) {
      // continues with the other garages
      console.error(error);
    }
  await sendWaiting(store);
}

function setDays(call: Call): void {
  const { reminder_schedule_one, reminder_schedule_two } = read(texts('reminder_schedule_one reminder_schedule_two'), call.body);
  if (reminder_schedule_one) setProperty(call, { property_name: 'firstReminderDay', property_value: reminder_schedule_one });
  if (reminder_schedule_two) setProperty(call, { property_name: 'secondReminderDay', property_value: reminder_schedule_two });
}

function countByStatus(call: Call) {
  const now = localNow(call);
  const all = search(Reminder, filters)
    .find(call)
    .map((item) => statusOf(item, now));
  const count = (status: string) => all.filter((item) => item === status).length;
  return { due: count('DUE'), overdue: count('OVER_DUE'), done: count('DONE') };
}

/** Completes the reminders of a vehicle that are older than its finished order. */
export function endReminders(call: Call, { user_car_id: vehicle_id, order_id }: Order): void {
  for (const item of vehicle_id ? call.store.all(Reminder, { vehicle_id }) : [])
    if (!item.service_availed && item.reminder_id < order_id) change(call, Reminder, item, { service_availed: true });
}

/** Creates a sticker for the windscreen with the date of the next service. */
export function createSticker(call: Call): { link: string } {
  const { user_car_id, reg_number = '' } = find(call, UserCar, call.query['vehicle_id']);
  const now = localNow(call);
  const due = call.store.all(Reminder, { vehicle_id: user_car_id }).find((reminder) => statusOf(reminder, now) === 'DUE');
  if (!due) throw new Refusal('Sticker Not Found');
  const { reminder_id, next_schedule = '', odometer_reading } = due;
  const garage = garageOf(call);
  const { garage_name = '', mobile_number = '', country_code } = garage;
  const { t, localDay } = languageOf(call);
  const bytes = stickerPdf({
    plate: reg_number,
    due: [`${t('Date')}: ${localDay(next_schedule)}`, ...(odometer_reading ? [`${t('or km/miles')}: ${odometer_reading}`] : [])],
    garage: [garage_name, mobile_number, ...addressLines(garageAddress.of(garage), country_code)].filter(Boolean),
    strip: t('Your next service is due'),
  });
  return { link: keepFile(call, `sticker-${reminder_id}-${randomUUID()}.pdf`, 'application/pdf', bytes) };
}

/** Stores a reminder. An order has only one, so a client that got no response and sends it again changes the existing one. */
function createReminder(call: Call) {
  const input = Reminder.read(call.body);
  const { order_id } = input;
  const existing = order_id && call.store.all(Reminder, { order_id }).find(({ service_availed }) => !service_availed);
  return reminderView(existing ? change(call, Reminder, existing, input) : add(call, Reminder, input), call);
}

function changeReminder(call: Call) {
  const stored = find(call, Reminder, call.params['id']);
  const input = Reminder.read(call.body);
  const isMoved = input.next_schedule && input.next_schedule !== stored.next_schedule;
  return reminderView(change(call, Reminder, stored, { ...input, ...(isMoved && { dated_at: utcNow() }) }), call);
}

export const reminders: Requests = {
  'POST customer/reminder': createReminder,
  'PUT customer/reminder/:id': changeReminder,
  'POST customer/reminder/setting': setDays,
  'GET customer/reminder/v3': (call) => {
    const { parent_reminder_id } = call.query;
    if (!parent_reminder_id) return page('reminder_responses', sortedReminders, reminderView)(call);
    const parent = reminderView(find(call, Reminder, parent_reminder_id), call);
    return page('reminder_responses', () => messagesOf(call, parent))(call);
  },
  'GET customer/reminder/count/v2': countByStatus,
  'GET customer/reminder/v2': page('reminder_responses', findReminders, reminderView),
  'GET customer/reminder/count': countByStatus,
};
