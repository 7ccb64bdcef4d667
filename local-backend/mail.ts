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
import { later, utcNow } from './engine/times';
import { fileToSend, toClient } from './files';
import { languageOf } from './language';
import { Message } from './records/messages';

/** How the mails of a service leave it. */
export interface PostOffice {
  /** Address of a mail server, with its user and password: "smtp://user:password@mail.example:587". Without one they are printed. */
  server?: string;
  /** Of this service, for the links to it. */
  address: string;
  print: (line: string) => void;
  /** The mails on their way. */
  underway: Map<Promise<void>, Message>;
  /** The last attempt to send waiting mails. The next attempt starts after it, so that mails keep their order. */
  attempt?: Promise<void>;
  isClosed?: boolean;
}
const offices = new WeakMap<Store, PostOffice>();
export const openPostOffice = (store: Store, office: PostOffice) => offices.set(store, office);

export const hasMailServer = (store: Store) => !!offices.get(store)?.server;
/** Whether messages may link to this service: customers can open its address, and the connection is encrypted. */
export const hasPublicLinks = (store: Store) => {
  const { address = '' } = offices.get(store) ?? {};
  return address.startsWith('https:') && opensOutside(address);
};

/** Refuses an address at the start that would only fail with the first mail. It isn't repeated: it may hold a password. */
export function checkMailServer(address: string | undefined): void {
  if (!address) return;
  try {
    const { protocol, hostname, username, password, pathname, search, hash } = new URL(address);
    // a password with an unwritten "/", "?" or "#" ends there, and its rest looks like a path
    const rest = pathname + search + hash;
    // fails where a "%" stands for nothing
    decodeURIComponent(username + password);
    if (/^smtps?:$/.test(protocol) && hostname && /^\/?(\?[^@]*)?$/.test(rest)) return;
  } catch {
    // said below
  }
  throw new DataError(
    'MAIL_SERVER is no address like smtp://user:password@mail.example:587. Other signs in it are written as %40 for "@".',
  );
}

/** What the mails are about, by their type. All others bear the garage's name alone. */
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

/** Of all files of a mail, in bytes. On its way it grows by a third, and mail servers refuse what is larger than 20 to 25 MB. */
const MAX_ATTACHED_BYTES = 15_000_000;
const TOO_LARGE = text('This file is too large for a mail. Please choose fewer days.');
const TOO_LARGE_FOR_CUSTOMERS = text('The document is too large for a mail. Please ask us for it.');

/** Papers go along as a whole: their addresses open on no other machine. */
async function deliver(store: Store, mail: Message, { server = '', address }: PostOffice): Promise<void> {
  const { message_id, type = '', to, data = '', papers = [], customer_id, created_at = '' } = mail;
  const home = store.get(Garage, mail.garage_id ?? 0);
  const t = home ? languageOf(callIn(store, home.garage_id)).t : (english: string) => english;
  const details = mail.subject ?? t(SUBJECTS[type] ?? '');
  // some mails are a file and nothing else
  const [own, ...others] = await Promise.all([data, ...papers].map((value) => fileToSend(store, value, address)));
  const files = [own, ...others].filter((file) => file !== undefined);
  const goesAlong = files.reduce((sum, { bytes }) => sum + bytes.length, 0) <= MAX_ATTACHED_BYTES;
  const excuse = goesAlong ? '' : t(customer_id ? TOO_LARGE_FOR_CUSTOMERS : TOO_LARGE);
  const { username, hostname } = new URL(server);
  const account = decodeURIComponent(username);
  await createTransport(server).sendMail({
    from: { name: home?.garage_name ?? 'Velmora', address: account.includes('@') ? account : `velmora@${hostname}` },
    replyTo: home?.email,
    to,
    subject: [details, home?.garage_name ?? 'Velmora'].filter(Boolean).join(' · '),
    // a mail that is sent again, since the service ended before it heard that it had arrived, is known by it
    messageId: `<${message_id}.${created_at.replace(/\D/g, '')}@${hostname}>`,
    text: [own ? details : toClient(data, address), excuse].filter(Boolean).join('\n\n'),
    attachments: goesAlong ? files.map(({ name, type: contentType, bytes: content }) => ({ filename: name, content, contentType })) : [],
  });
}

/** Waits a moment for the mails on their way: a server may leave one open for ten minutes. Those that are given up are told. */
export async function closePostOffice(office: PostOffice, patience = 3000): Promise<void> {
  const { underway, print } = office;
  office.isClosed = true;
  await Promise.race([Promise.all(underway.keys()), wait(patience, undefined, { ref: false })]);
  for (const { to } of underway.values()) print(`The mail to ${to} was not sent: the service has ended before its server took it.`);
}

interface MailError extends Error {
  code?: string;
  command?: string;
  responseCode?: number;
}
/** Whether the fault is the address: such a mail will never arrive. */
const isRefused = ({ code, command, responseCode = 500 }: MailError) =>
  code === 'EENVELOPE' && command !== 'MAIL FROM' && responseCode >= 500;

/** Why a server takes no mail, without the password. */
function reasonOf(error: unknown, server: string): string {
  const { password } = new URL(server);
  return [password, decodeURIComponent(password)].reduce((told, word) => (word ? told.replaceAll(word, '…') : told), String(error));
}

/** A mail that a server refuses is told in the terminal. */
async function post(store: Store, mail: Message): Promise<void> {
  const office = offices.get(store);
  const { message_id, to, data = '', papers = [] } = mail;
  if (!office || !to) return;
  const { server, address, print, underway } = office;
  if ([...underway.values()].some((item) => item.message_id === message_id)) return;
  if (!server) return print(`Mail to ${to}: ${toClient([data, ...papers].join('\n'), address)}`);
  const settle = (changes: Partial<Message>) => {
    const stored = store.isOpen && store.get(Message, message_id);
    if (stored) store.save(Message, { ...stored, waits: undefined, ...changes });
  };
  const sent = deliver(store, mail, office)
    .then(
      () => settle({ unsent: undefined }),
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

/** Keeps a message. A mail among them waits until the server takes it. */
export function keepMessage(call: Call, values: Partial<Message>): Message {
  checkLinks(call, values);
  const { store } = call;
  const [garage_id] = call.garage_ids;
  // who signs in belongs to no garage yet, and asks for another code
  const waits = (values.channel === 'EMAIL' && !!values.to && !!garage_id && hasMailServer(store)) || undefined;
  return store.add(Message, { garage_id, created_at: utcNow(), unsent: true, waits, ...values });
}

/** What is sent lies here and in the customer's history. Mails leave this machine where a server for them is set, all others never do. */
export function send(call: Call, values: Partial<Message>): void {
  const { message_id } = keepMessage(call, values);
  if (values.channel !== 'EMAIL') return;
  // a request that fails after this has sent nothing
  setImmediate(() => {
    const { store } = call;
    const stored = store.isOpen && store.get(Message, message_id);
    if (!stored) return;
    if (hasToQueue(store, stored)) sendWaiting(store, isAlwaysValid).catch(console.error);
    else void post(store, stored);
  });
}

/** Reminders aren't: their service may be done by now. They wait until they are checked. */
const isAlwaysValid = ({ reminder_id }: Message) => !reminder_id;

/** Whether older mails have to leave before this one. Those that are being sent already don't hold it up. */
function hasToQueue(store: Store, { message_id, waits }: Message): boolean {
  if (!waits) return false;
  const underway = new Set(Array.from(offices.get(store)?.underway.values() ?? [], (mail) => mail.message_id));
  const older = store.all(Message, { waits: true }).filter((mail) => mail.message_id < message_id && isAlwaysValid(mail));
  return older.some((mail) => !underway.has(mail.message_id));
}

/** Where the signed-in user gets files by mail: at the garage's address if the user has none. */
export function ownAddress(call: Call): string {
  const to = call.user.email || garageOf(call).email;
  if (!to) throw new Refusal('Please add an email address to your profile first');
  return to;
}

/** In hours. Later than that, most of what was to be said no longer holds. */
const LONGEST_WAIT = 72;

/** Sends the waiting mails that `isValid` accepts one after another, the oldest first. */
export function sendWaiting(store: Store, isValid: (mail: Message) => boolean = () => true): Promise<void> {
  const office = offices.get(store);
  if (!office) return Promise.resolve();
  const attempt = (office.attempt ?? Promise.resolve()).then(() => tryWaiting(store, office, isValid));
  office.attempt = attempt.catch(() => undefined);
  return attempt;
}

async function tryWaiting(store: Store, office: PostOffice, isValid: (mail: Message) => boolean): Promise<void> {
  const { server, print } = office;
  if (!server || !store.isOpen || office.isClosed) return;
  const oldest = later(utcNow(), -LONGEST_WAIT);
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
    // much may have happened while the others left
    const stored = store.isOpen && !office.isClosed && store.get(Message, message_id);
    if (!stored || !stored.waits) continue;
    // on a full disk nobody could note that it has left, and it would leave again and again
    store.save(Message, stored);
    await post(store, stored);
  }
}
