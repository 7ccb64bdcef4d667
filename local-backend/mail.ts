import { setTimeout as wait } from 'node:timers/promises';
import { createTransport } from 'nodemailer';
import { text } from '#core/words/text';
import { garage } from './engine/accounts';
import type { Call } from './engine/call';
import { DataFault } from './engine/data-file';
import type { Store } from './engine/store';
import { keptFile, toClient } from './files';
import { languageOf } from './language';

/** How the mails of a service leave it. */
export interface PostOffice {
  /** Address of a mail server, with its user and password: "smtp://user:password@mail.example:587". Without one they are printed. */
  server?: string;
  /** Of this service, for the links that are printed. */
  address: string;
  print: (line: string) => void;
  /** Who gets the mails on their way. */
  underway: Map<Promise<void>, string>;
}
const offices = new WeakMap<Store, PostOffice>();
export const openPostOffice = (store: Store, office: PostOffice) => offices.set(store, office);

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
  throw new DataFault(
    'MAIL_SERVER is no address like smtp://user:password@mail.example:587. Other signs in it are written as %40 for "@".',
  );
}

interface Mail {
  type?: string;
  to?: string;
  /** A text, or the address of a kept file. */
  data?: string;
}

/** All others bear the garage's name. */
const SUBJECTS: Record<string, string | undefined> = {
  REMINDER: text('Service reminder'),
  INVOICES: text('Invoice archive'),
  CSV: text('Table as CSV'),
  CODE: text('Verification code'),
};

/** Of a file, in bytes. On its way it grows by a third, and mail servers refuse what is larger than 20 to 25 MB. */
const MOST_ATTACHED = 15_000_000;
const TOO_LARGE = text('This file is too large for a mail. Please choose fewer days.');

/** A file goes along as a whole: its address opens on no other machine. */
async function deliver(call: Call, { type = '', to, data = '' }: Mail, server: string): Promise<void> {
  const home = call.store.get(garage, call.garage_ids[0] ?? 0);
  const english = SUBJECTS[type] ?? home?.garage_name ?? 'Velmora';
  const t = (english: string) => (home ? languageOf(call).t(english) : english);
  const subject = t(english);
  const file = keptFile(call, data);
  const goesAlong = !!file && file.bytes.length <= MOST_ATTACHED;
  const { username, hostname } = new URL(server);
  const account = decodeURIComponent(username);
  await createTransport(server).sendMail({
    from: { name: home?.garage_name ?? 'Velmora', address: account.includes('@') ? account : `velmora@${hostname}` },
    replyTo: home?.email,
    to,
    subject,
    text: !file ? data : goesAlong ? subject : t(TOO_LARGE),
    // the random part of the name keeps others from guessing the address
    attachments: goesAlong
      ? [{ filename: file.name.replace(/-[\da-f]{8}-[\da-f-]{27}/, ''), content: file.bytes, contentType: file.type }]
      : undefined,
  });
}

/** Waits a moment for the mails on their way: a server may leave one open for ten minutes. Those that are given up are told. */
export async function closePostOffice({ underway, print }: PostOffice, patience = 3000): Promise<void> {
  await Promise.race([Promise.all(underway.keys()), wait(patience, undefined, { ref: false })]);
  for (const to of underway.values()) print(`The mail to ${to} was not sent: the service has ended before its server took it.`);
}

/** A mail that a server refuses is told in the terminal, without the password. */
export function post(call: Call, mail: Mail): void {
  const office = offices.get(call.store);
  if (!office || !mail.to) return;
  const { server, address, print, underway } = office;
  if (!server) return print(`Mail to ${mail.to}: ${toClient(mail.data ?? '', address)}`);
  const { password } = new URL(server);
  const sent = deliver(call, mail, server).catch((error: unknown) => {
    const reason = [password, decodeURIComponent(password)].reduce(
      (told, word) => (word ? told.replaceAll(word, '…') : told),
      String(error),
    );
    print(`The mail to ${mail.to} was not sent: ${reason}`);
  });
  underway.set(sent, mail.to);
  void sent.then(() => underway.delete(sent));
}
