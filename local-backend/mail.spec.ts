import { createServer, type Socket } from 'node:net';
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, test, vi } from 'vitest';
import { startForTest } from './engine/testing';
import { people } from './sample/people';

/** A mail server that takes each mail, or refuses each user. */
const mails: string[] = [];
let refuses = false;
const server = createServer((socket: Socket) => {
  const say = (line: string) => socket.write(`${line}\r\n`);
  let mail: string | undefined;
  say('220 here');
  socket.on('data', (bytes) => {
    if (mail !== undefined || !/^DATA/i.test(String(bytes))) {
      if (mail === undefined) return void say(answerTo(String(bytes)));
      mail += String(bytes);
      if (!mail.endsWith('\r\n.\r\n')) return;
      mails.push(mail);
      mail = undefined;
      return void say('250 taken');
    }
    mail = '';
    say('354 go on');
  });
});
const answerTo = (line: string) => {
  if (/^EHLO/i.test(line)) return '250-here\r\n250 AUTH PLAIN';
  if (/^AUTH/i.test(line)) return refuses ? '535 not with s3cret' : '235 welcome';
  return /^QUIT/i.test(line) ? '221 bye' : '250 fine';
};
server.listen(0, '127.0.0.1');
await once(server, 'listening');
afterAll(() => server.close());

const told: string[] = [];
const mailServer = `smtp://desk%40garage.example:s3cret@127.0.0.1:${(server.address() as AddressInfo).port}`;
const start = (settings: object) => startForTest(undefined, undefined, { print: (line) => told.push(line), ...settings });
const ARCHIVE = 'GET analytics/zip/invoice/sales/1?date_from=2000-01-01T00:00:00&date_to=2100-01-01T23:59:59';

test('an archive goes out with its mail, and a refusal is told without the password', async () => {
  const { ask, signIn } = start({ mailServer });
  const { headers } = await signIn('anita');
  await ask(ARCHIVE, undefined, headers);
  await vi.waitFor(() => expect(mails).toHaveLength(1), 10_000);
  expect(mails[0]).toContain(`To: ${people.anita.email}`);
  expect(mails[0]).toContain('filename=invoices.zip');
  const [, content = ''] = /filename=invoices\.zip[^]*?\r\n\r\n([^]*?)\r\n--/.exec(mails[0]!) ?? [];
  expect(Buffer.from(content, 'base64').toString('latin1')).toMatch(/^PK[^]*invoice-\d+/);

  refuses = true;
  await ask(ARCHIVE, undefined, headers);
  await vi.waitFor(() => expect(told.some((line) => line.includes(people.anita.email))).toBe(true), 10_000);
  expect(told.join()).toContain('535');
  expect(told.join()).not.toContain('s3cret');
});

test('a mail server that never answers holds up the end of the service for a moment only', async () => {
  const silent = createServer().listen(0, '127.0.0.1');
  await once(silent, 'listening');
  const { app, ask } = start({ mailServer: `smtp://127.0.0.1:${(silent.address() as AddressInfo).port}` });
  await ask('GET auth/g/otp/email?mobile_number=9845099999&country_phone_code=91&email=new@garage.example');
  const connection = once(silent, 'connection');
  await app.close();
  expect(told.at(-1)).toContain('The mail to new@garage.example was not sent');
  const [socket] = (await connection) as [Socket];
  socket.destroy();
  silent.close();
});

test.each(['mail.example', 'localhost:2591', 'smtp://user:50%off@mail.example', 'smtp://user:12/3@mail.example', 'http://mail.example'])(
  'the service tells at its start that %s takes no mails',
  (mailServer) => expect(() => start({ mailServer })).toThrow(/^MAIL_SERVER is no address/),
);

test('without a server the mail is printed, with a link that opens', async () => {
  told.splice(0);
  const { app, ask, signIn } = start({ address: 'http://localhost:8100' });
  const { headers } = await signIn('anita');
  await ask(ARCHIVE, undefined, headers);
  const link = await vi.waitFor(() => /http\S+invoices\S+/.exec(told.join())![0], 10_000);
  expect((await app.inject({ url: new URL(link).pathname, headers })).rawPayload.toString('latin1', 0, 2)).toBe('PK');
});
