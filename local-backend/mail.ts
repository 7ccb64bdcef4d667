import { setTimeout as wait } from 'node:timers/promises';
import { createTransport } from 'nodemailer';
import { text } from '#core/words/text';
import { opensOutside } from '#rules/files/outside';
import { Garage } from './engine/accounts';
import { callIn, garageOf, type Call } from './engine/call';
import { DataError } from './engine/data-file';
import { Refusal } from './engine/errors';
import { checkLinks } from './engine/links';
import type { Store } from './engine/store';
import { addHours, utcNow } from './engine/times';
import { fileToSend, toClient } from './files';
import { languageOf } from './language';
import { Message } from './records/messages';

/** How a service sends its mails. */
export interface MailService {
  /** Address of a mail server, with its user and password: "smtp://user:password@mail.example:587". Without it, mails are printed. */
  server?: string;
  /** The address of this service, for links to it. */
  address: string;
  print: (line: string) => void;
  /** The mails that are being sent. */
  underway: Map<Promise<void>, Message>;
  /** The last attempt to send waiting mails. The next attempt starts after it, so that mails keep their order. */
  attempt?: Promise<void>;
  isClosed?: boolean;
}
const mailServices = new WeakMap<Store, MailService>();
export const startMail = (store: Store, mailService: MailService) => mailServices.set(store, mailService);

export const hasMailServer = (store: Store) => !!mailServices.get(store)?.server;
/** Whether messages may link to this service: customers can open its address, and the connection is encrypted. */
export const hasPublicLinks = (store: Store) => {
  const { address = '' } = mailServices.get(store) ?? {};
  return address.startsWith('https:') && opensOutside(address);
};

/**
 * Refuses an invalid address when the service starts, not when the first mail fails. The message doesn't repeat the address, because it may
 * contain a password.
 */
export function checkMailServer(address: string | undefined): void {
  if (!address) return;
  try {
    const { protocol, hostname, username, password, pathname, search, hash } = new URL(address);
    // an unescaped "/", "?" or "#" in the password ends the host, so the rest of the password is parsed as a path, query or hash
    const rest = pathname + search + hash;
    // throws at a "%" that doesn't begin an escaped character
    decodeURIComponent(username + password);
    if (/^smtps?:$/.test(protocol) && hostname && /^\/?(\?[^@]*)?$/.test(rest)) return;
  } catch {
    // the error below explains it
  }
  throw new DataError(
    'MAIL_SERVER is not an address like smtp://user:password@mail.example:587. Write special characters in it as codes, such as %40 for "@".',
  );
}

/** The subjects of mails, by message type. The subject of all others is only the garage's name. */
const SUBJECTS: Record<string, string | undefined> = {
  CREATED: text('Service estimate'),
  IN_PROGRESS: 'IN_PROGRESS',
  ON_HOLD: 'ON_HOLD',
  VEHICLE_READY: text('Vehicle ready'),
  PAYMENT_DUE: text('Service invoice'),
  PAYMENT_DONE: text('Receipt'),
  PAID_BACK: text('Receipt'),
  CANCELLED: 'CANCELLED',
  REQUESTED: text('Your appointment'),
  CONFIRMED: text('Your appointment'),
  INSPECTION: text('Inspection'),
  PURCHASE_PLANNED: text('Purchase order'),
  PURCHASE_ORDER: text('Purchase order'),
  PURCHASE_REJECTED: text('Purchase order'),
  REMINDER: text('Service reminder'),
  FEEDBACK: text('Your opinion'),
  INVOICES: text('Invoice archive'),
  STOCK_IN: text('Delivery'),
  CSV: text('Table as CSV'),
  CODE: text('Verification code'),
};

/** For all files of a mail together, in bytes. Encoding adds a third, and mail servers refuse mails above 20 to 25 MB. */
const MAX_ATTACHED_BYTES = 15_000_000;
const TOO_LARGE = text('This file is too large for a mail. Please choose fewer days.');
const TOO_LARGE_FOR_CUSTOMERS = text('The document is too large for a mail. Please ask us for it.');

/**
 * Attaches documents as files, because links to them may not open on the recipient's device. Returns the errors of those recipients that the
 * server refused while it accepted others.
 */
async function deliver(store: Store, mail: Message, { server = '', address }: MailService): Promise<MailError[]> {
  const { message_id, type = '', to, data = '', papers = [], customer_id, created_at = '' } = mail;
  const garage = store.get(Garage, mail.garage_id ?? 0);
  const t = garage ? languageOf(callIn(store, garage.garage_id)).t : (english: string) => english;
  const title = mail.subject ?? t(SUBJECTS[type] ?? '');
  // some mails consist only of a file
  const [dataFile, ...others] = await Promise.all([data, ...papers].map((value) => fileToSend(store, value, address)));
  const files = [dataFile, ...others].filter((file) => file !== undefined);
  const fitsInMail = files.reduce((sum, { bytes }) => sum + bytes.length, 0) <= MAX_ATTACHED_BYTES;
  const notice = fitsInMail ? '' : t(customer_id ? TOO_LARGE_FOR_CUSTOMERS : TOO_LARGE);
  const { username, hostname } = new URL(server);
  const account = decodeURIComponent(username);
  const { rejectedErrors = [] } = await createTransport(server).sendMail({
    // some accounts have a name that isn't an address, and servers refuse senders that don't exist
    from: { name: garage?.garage_name ?? 'Velmora', address: account.includes('@') ? account : garage?.email || `velmora@${hostname}` },
    replyTo: garage?.email,
    to,
    subject: [title, garage?.garage_name ?? 'Velmora'].filter(Boolean).join(' · '),
    // mail programs recognise a duplicate by this id, for example if the service stopped before it learned that the mail was accepted
    messageId: `<${message_id}.${created_at.replace(/\D/g, '')}@${hostname}>`,
    text: [dataFile ? title : toClient(data, address), notice].filter(Boolean).join('\n\n'),
    attachments: fitsInMail ? files.map(({ name, type: contentType, bytes: content }) => ({ filename: name, content, contentType })) : [],
  });
  return rejectedErrors;
}

/**
 * Waits a moment for the mails that are being sent, since a server may keep a connection open for ten minutes. Prints those that it gives
 * up.
 */
export async function stopMail(mailService: MailService, patience = 3000): Promise<void> {
  const { underway, print } = mailService;
  mailService.isClosed = true;
  await Promise.race([Promise.all(underway.keys()), wait(patience, undefined, { ref: false })]);
  for (const { to } of underway.values()) print(`The mail to ${to} was not sent: the service has ended before its server took it.`);
}

interface MailError extends Error {
  code?: string;
  command?: string;
  responseCode?: number;
  recipient?: string;
}
/** Whether the server refused the recipient's address or the mail itself. Such a mail is never sent again. */
const isRefused = ({ code, command, responseCode = 500 }: MailError) =>
  responseCode >= 500 && (code === 'EMESSAGE' || (code === 'EENVELOPE' && command !== 'MAIL FROM'));

/** The reason why a server doesn't accept a mail, without the password. */
function reasonOf(error: unknown, server: string): string {
  const { password } = new URL(server);
  return [password, decodeURIComponent(password)].reduce((reason, word) => (word ? reason.replaceAll(word, '…') : reason), String(error));
}

/** Sends a mail. Prints the error if that fails. */
async function post(store: Store, mail: Message): Promise<void> {
  const mailService = mailServices.get(store);
  const { message_id, to, data = '', papers = [] } = mail;
  if (!mailService || !to) return;
  const { server, address, print, underway } = mailService;
  if ([...underway.values()].some((item) => item.message_id === message_id)) return;
  if (!server) return print(`Mail to ${to}: ${toClient([data, ...papers].join('\n'), address)}`);
  const settle = (changes: Partial<Message>) => {
    const stored = store.isOpen && store.get(Message, message_id);
    if (stored) store.save(Message, { ...stored, waits: undefined, ...changes });
  };
  const sent = deliver(store, mail, mailService)
    .then(
      (refusals) => {
        for (const error of refusals) print(`The mail to ${error.recipient} was not sent: ${reasonOf(error, server)}`);
        // some servers accept a mail from an unknown sender only at a later attempt
        const remaining = mail.waits ? refusals.filter((error) => !isRefused(error)).map(({ recipient }) => recipient) : [];
        settle({ unsent: undefined, ...(remaining.length && { to: remaining.join(), waits: true }) });
      },
      (error: MailError) => {
        print(`The mail to ${to} was not sent: ${reasonOf(error, server)}`);
        if (isRefused(error)) settle({});
      },
    )
    .catch(console.error);
  underway.set(sent, mail);
  await sent;
  underway.delete(sent);
}

/** Stores a message. A mail waits until the server accepts it. */
export function storeMessage(call: Call, values: Partial<Message>): Message {
  checkLinks(call, values);
  const { store } = call;
  const [garage_id] = call.garage_ids;
  // a user who is signing in has no garage yet, and can request another code
  const waits = (values.channel === 'EMAIL' && !!values.to && !!garage_id && hasMailServer(store)) || undefined;
  return store.add(Message, { garage_id, created_at: utcNow(), unsent: true, waits, ...values });
}

/** Stores a message, which also appears in the customer's history. Only mails are really sent, and only if a mail server is set. */
export function send(call: Call, values: Partial<Message>): void {
  const { message_id } = storeMessage(call, values);
  if (values.channel !== 'EMAIL') return;
  // if the request fails after this, its message isn't stored and nothing is sent
  setImmediate(() => {
    const { store } = call;
    const stored = store.isOpen && store.get(Message, message_id);
    if (!stored) return;
    if (hasToQueue(store, stored)) sendWaiting(store, isAlwaysValid).catch(console.error);
    else void post(store, stored);
  });
}

/** Whether a message can be sent without another check. Reminders can't, because the service may be done by now. */
const isAlwaysValid = ({ reminder_id }: Message) => !reminder_id;

/** Whether older mails have to be sent before this one. Mails that are being sent already don't count. */
function hasToQueue(store: Store, { message_id, waits }: Message): boolean {
  if (!waits) return false;
  const underway = new Set(Array.from(mailServices.get(store)?.underway.values() ?? [], (mail) => mail.message_id));
  const older = store.all(Message, { waits: true }).filter((mail) => mail.message_id < message_id && isAlwaysValid(mail));
  return older.some((mail) => !underway.has(mail.message_id));
}

/** The address to which the signed-in user gets files: the user's own, or else the garage's. */
export function ownAddress(call: Call): string {
  const to = call.user.email || garageOf(call).email;
  if (!to) throw new Refusal('Please add an email address to your profile first');
  return to;
}

/** In hours. Older mails are not sent, since most of them would be outdated. */
const LONGEST_WAIT = 72;

/** Sends the waiting mails that `isValid` accepts one after another, the oldest first. */
export function sendWaiting(store: Store, isValid: (mail: Message) => boolean = () => true): Promise<void> {
  const mailService = mailServices.get(store);
  if (!mailService) return Promise.resolve();
  const attempt = (mailService.attempt ?? Promise.resolve()).then(() => tryWaiting(store, mailService, isValid));
  mailService.attempt = attempt.catch(() => undefined);
  return attempt;
}

async function tryWaiting(store: Store, mailService: MailService, isValid: (mail: Message) => boolean): Promise<void> {
  const { server, print } = mailService;
  if (!server || !store.isOpen || mailService.isClosed) return;
  const oldest = addHours(utcNow(), -LONGEST_WAIT);
  for (const message of store.all(Message, { waits: true }))
    if (message.created_at! < oldest) store.save(Message, { ...message, waits: undefined });
  const waiting = store.all(Message, { waits: true }).filter(isValid).reverse();
  if (!waiting.length) return;
  try {
    await createTransport(server).verify();
  } catch (error) {
    return print(`Mails that wait for their server: ${waiting.length}. ${reasonOf(error, server)}`);
  }
  for (const { message_id } of waiting) {
    // the mail may have changed while the previous ones were sent
    const stored = store.isOpen && !mailService.isClosed && store.get(Message, message_id);
    if (!stored || !stored.waits) continue;
    // fails on a full disk, before the mail is sent: otherwise it couldn't be marked as sent and would be sent again and again
    store.save(Message, stored);
    await post(store, stored);
  }
}
