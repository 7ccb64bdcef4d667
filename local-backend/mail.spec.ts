import { createServer, type Socket } from 'node:net';
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, test, vi } from 'vitest';
import { startForTest } from './engine/testing';
import { addHours, localToUtc, utcNow } from './engine/times';
import { people } from './sample/people';

/** A mail server that refuses unknown recipients, mails about prizes and, if `refuses` is set, all sign-ins. */
const mails: string[] = [];
let refuses = false;
let isBusy = false;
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
      const isUnwanted = mail.includes('prize');
      mail = undefined;
      return void say(isUnwanted ? '554 unwanted' : '250 taken');
    }
    mail = '';
    say('354 go on');
  });
});
const answerTo = (line: string) => {
  if (/^EHLO/i.test(line)) return '250-here\r\n250 AUTH PLAIN';
  if (/^AUTH/i.test(line)) return refuses ? '535 not with s3cret' : '235 welcome';
  if (/^RCPT TO:<unknown@/i.test(line)) return '550 no such user';
  if (isBusy && /^RCPT TO:<busy@/i.test(line)) return '451 later, please';
  return /^QUIT/i.test(line) ? '221 bye' : '250 fine';
};
server.listen(0, '127.0.0.1');
await once(server, 'listening');
afterAll(() => {
  vi.useRealTimers();
  server.close();
});

const printed: string[] = [];
const mailServer = `smtp://desk%40garage.example:s3cret@127.0.0.1:${(server.address() as AddressInfo).port}`;
const start = (settings: object) => startForTest(undefined, undefined, { print: (line) => printed.push(line), ...settings });
const ARCHIVE = 'GET analytics/zip/invoice/sales/1?date_from=2000-01-01T00:00:00&date_to=2100-01-01T23:59:59';

test('a requested archive is attached to a mail, and errors of the mail server are printed without the password', async () => {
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
  await vi.waitFor(() => expect(printed.some((line) => line.includes(people.anita.email))).toBe(true), 10_000);
  expect(printed.join()).toContain('535');
  expect(printed.join()).not.toContain('s3cret');
});

/** Creates a customer with an email address, and a vehicle. */
async function withCustomer(space: string) {
  const { ask, signIn } = start({ mailServer });
  const { headers } = await signIn('anita', space);
  const send = async <T = Record<string, number>>(address: string, body?: object) => (await ask<T>(address, body, headers)).body;
  const person = { display_name: 'Asha', mobile_number: '919000000077', email: `${space}@customer.example`, garage_id: 1 };
  const { user_id: customer_id } = await send('POST customer/customer', person);
  const { user_car_id } = await send(`POST customer/customer/${customer_id}/user_car`, { reg_number: 'KA01ZZ7', display_name: 'Alto' });
  const received = () => mails.filter((mail) => mail.includes(`To: ${person.email}`));
  return { send, customer_id, user_car_id, received };
}

test('a vendor gets the purchase order by mail, and another mail when it is approved or rejected', async () => {
  refuses = false;
  const { ask, signIn } = start({ mailServer });
  const { headers } = await signIn('anita', 'vendor');
  const send = async <T = Record<string, number>>(address: string, body: object) => (await ask<T>(address, body, headers)).body;
  const { garage_vendor_id: vendor_id } = await send('POST oms/garage_vendor', { vendor_name: 'Wheel House', email: 'w@vendor.example' });
  const order = {
    garage_id: 1,
    vendor_id,
    total_amount: 0,
    items: [{ part_id: 1, part_name: 'Tow bar', quantity: 2, purchase_price: 39 }],
  };
  const texts: string[] = [];
  for (const status of ['APPROVED', 'REJECTED']) {
    const { purchase_order_id } = await send('POST oms/purchase_order?is_notification_required=true', order);
    await send(`PUT oms/purchase_order/status/${purchase_order_id}?is_notification_required=true`, { status });
  }
  const received = () => mails.filter((mail) => mail.includes('To: w@vendor.example'));
  await vi.waitFor(() => expect(received()).toHaveLength(4), 10_000);
  for (const mail of received())
    texts.push(`${/(plan|send us|don't need)/.exec(mail)?.[0]} ${mail.includes('filename=purchase-order-PO-')}`);
  expect(texts.sort()).toEqual(["don't need false", 'plan true', 'plan true', 'send us true']);
});

test('a mail about a bill is sent in the name of the garage and has the invoice attached', async () => {
  refuses = false;
  const { send, customer_id, user_car_id, received } = await withCustomer('billed');
  const services_break_up = [{ service_name: 'Polish', quantity: 1, unit_price: 500 }];
  const order = { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, user_car_id, services_break_up };
  const { order_id } = await send('POST oms/order/order', order);
  await send('POST oms/invoice?is_notification_required=true', { order_id });
  await vi.waitFor(() => expect(received()).toHaveLength(1), 10_000);
  expect(received()[0]).toMatch(/^From: Shree Ganesh Motors <desk@garage.example>/m);
  expect(received()[0]).toMatch(/^Reply-To: service@shreeganeshmotors.example/m);
  expect(received()[0]).toContain('The work on your Alto KA01ZZ7 is billed. Amount due: INR 500.00');
  expect(received()[0]).toMatch(/filename=invoice-\d+\.pdf/);
});

test('a customer who is told about a changed order gets its current estimate, whatever its status', async () => {
  const { send, customer_id, user_car_id, received } = await withCustomer('changed');
  const order = { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, user_car_id };
  const polish = { service_name: 'Polish', quantity: 1, unit_price: 500 };
  const { order_id } = await send('POST oms/order/order', { ...order, services_break_up: [polish] });
  const change = (changes: object) => send(`PUT oms/order/${order_id}?is_notification_required=true`, changes);
  await change({ status: 'IN_PROGRESS' });
  await vi.waitFor(() => expect(received()).toHaveLength(1), 10_000);
  await change({ ...order, services_break_up: [{ ...polish, quantity: 4 }] });
  await vi.waitFor(() => expect(received()).toHaveLength(2), 10_000);
  expect(received()[0]).toContain('We are working on your Alto KA01ZZ7');
  expect(received()[1]).toContain('This is the current estimate for your Alto KA01ZZ7');
  expect(received()[1]).toMatch(/filename=estimate-\d+\.pdf/);
});

test('a reminder is sent when it is due and the mail server accepts it, unless the service was done meanwhile', async () => {
  const { send, customer_id, user_car_id: vehicle_id, received } = await withCustomer('reminded');
  const next_schedule = `${addHours(utcNow(), 24 * 5).slice(0, 10)}T11:00:00`;
  const remind = async (message?: string) =>
    (await send('POST customer/reminder', { customer_id, vehicle_id, channels: ['EMAIL'], next_schedule, message }))['reminder_id']!;
  const [done, other] = [await remind('Done'), await remind()];
  const sent = async () =>
    (
      await send<{ reminder_responses: { is_sent: boolean }[] }>(`GET customer/reminder/v3?garage_id=1&parent_reminder_id=${other}`)
    ).reminder_responses.map(({ is_sent }) => is_sent);
  const goTo = (hours: number) =>
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(`${addHours(localToUtc(next_schedule, 'Asia/Kolkata'), hours)}Z`) });

  refuses = true;
  goTo(-47);
  await send('POST _test/remind');
  await vi.waitFor(() => expect(printed.at(-1)).toMatch(/wait for their server: 2\. .*535/), 10_000);
  expect(await sent()).toEqual([false, false]);

  refuses = false;
  await send(`PUT customer/reminder/${done}`, { service_availed: true });
  await send('POST _test/remind');
  await vi.waitFor(async () => expect(await sent()).toEqual([true, false]), 10_000);
  await send('POST _test/remind');
  goTo(-23);
  await send('POST _test/remind');
  await vi.waitFor(async () => expect(await sent()).toEqual([true, true]), 10_000);
  expect(received()).toHaveLength(2);
  expect(received()[0]).toContain('Your Alto KA01ZZ7 is due for a service on');
  vi.useRealTimers();
});

test('waiting mails are sent once and before newer ones, but outdated reminders are not sent', async () => {
  const { send, customer_id, user_car_id: vehicle_id, received } = await withCustomer('queued');
  const appointment = { garage_id: 1, customer_id, vehicle_id, scheduled_date: '2035-03-05T06:00:00' };
  const next_schedule = `${addHours(utcNow(), 48).slice(0, 10)}T23:00:00`;
  const { reminder_id } = await send('POST customer/reminder', { customer_id, vehicle_id, channels: ['EMAIL'], next_schedule });
  refuses = true;
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(`${addHours(localToUtc(next_schedule, 'Asia/Kolkata'), -23)}Z`) });
  await send('POST _test/remind');
  await vi.waitFor(() => expect(printed.at(-1)).toMatch(/wait for their server: 1\. /), 10_000);
  await send(`PUT customer/reminder/${reminder_id}`, { service_availed: true });

  const { appointment_id } = await send('POST oms/appointment?is_notification_required=true', appointment);
  await vi.waitFor(() => expect(printed.at(-1)).toMatch(/^The mail to queued@/), 10_000);
  refuses = false;
  const change = (changes: object) => send(`PUT oms/appointment/${appointment_id}?is_notification_required=true`, changes);
  await change({ appointment_status: 'CONFIRMED' });
  await change({ scheduled_date: '2035-03-06T06:00:00' });
  await send('POST _test/remind');
  await vi.waitFor(() => expect(received()).toHaveLength(3), 10_000);
  const texts = received().map((mail) => /received your request|appointment on 0\d/.exec(mail)?.[0]);
  expect(texts).toEqual(['received your request', 'appointment on 05', 'appointment on 06']);
  vi.useRealTimers();
});

test('a mail that the server refuses for its recipient or its content is not sent again', async () => {
  const { send, customer_id, received } = await withCustomer('refused');
  const notify = (email: string, message: string) =>
    send('POST customer/notification', { channels: ['EMAIL'], type: 'CUSTOMER', customer_id, email, message });
  await notify('unknown@customer.example', 'Hello');
  await vi.waitFor(() => expect(printed.at(-1)).toMatch(/^The mail to unknown@.* 550/), 10_000);
  await notify('refused@customer.example', 'You have won a prize');
  await vi.waitFor(() => expect(printed.at(-1)).toMatch(/^The mail to refused@.* 554/), 10_000);
  await send('POST _test/remind');
  await notify('refused@customer.example', 'Your car is ready');
  await vi.waitFor(() => expect(received().at(-1)).toContain('Your car is ready'), 10_000);
  expect(received()).toHaveLength(2);
});

test('a mail to several addresses is sent again to those that the server accepts only later', async () => {
  const { send, customer_id } = await withCustomer('several');
  const received = () => mails.flatMap((mail) => /^To: (.*busy@.*)$/m.exec(mail)?.[1] ?? []);
  const email = 'office@customer.example, busy@customer.example';
  isBusy = true;
  await send('POST customer/notification', { channels: ['EMAIL'], type: 'CUSTOMER', customer_id, email, message: 'Your car is ready' });
  await vi.waitFor(() => expect(printed.at(-1)).toMatch(/^The mail to busy@.* 451/), 10_000);
  isBusy = false;
  await send('POST _test/remind');
  await vi.waitFor(() => expect(received()).toEqual([email, 'busy@customer.example']), 10_000);
  await send('POST _test/remind');
  expect(received()).toHaveLength(2);
});

test('a reminder that one of two addresses got still counts as sent when the next one is due', async () => {
  const { send, customer_id, user_car_id: vehicle_id } = await withCustomer('partly');
  await send(`PUT customer/customer/${customer_id}`, { primary_email: 'partly@customer.example, busy@customer.example' });
  const next_schedule = `${addHours(utcNow(), 24 * 5).slice(0, 10)}T11:00:00`;
  const { reminder_id } = await send('POST customer/reminder', { customer_id, vehicle_id, channels: ['EMAIL'], next_schedule });
  const sent = () => send<{ reminder_responses: object[] }>(`GET customer/reminder/v3?garage_id=1&parent_reminder_id=${reminder_id}`);
  isBusy = true;
  for (const [hours, is_sent] of [
    [-47, false],
    [-23, true],
  ] as const) {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(`${addHours(localToUtc(next_schedule, 'Asia/Kolkata'), hours)}Z`) });
    await send('POST _test/remind');
    await vi.waitFor(async () => expect((await sent()).reminder_responses).toMatchObject([{ is_sent: true }, { is_sent }]), 10_000);
  }
  isBusy = false;
  vi.useRealTimers();
});

test("mails come from the garage's own address if the name of the mail account isn't one", async () => {
  const { ask, signIn } = start({ mailServer: mailServer.replace('desk%40garage.example', 'desk') });
  const { headers } = await signIn('anita');
  await ask('GET analytics/sample/csv/service?garage_id=1', undefined, headers);
  await vi.waitFor(() => expect(mails.at(-1)).toMatch(/^From: Shree Ganesh Motors <service@shreeganeshmotors.example>/m), 10_000);
});

test('feedback is requested once, two days after the bill, unless the order was cancelled', async () => {
  refuses = false;
  const { send, customer_id, user_car_id, received } = await withCustomer('asked');
  const services_break_up = [{ service_name: 'Polish', quantity: 1, unit_price: 500 }];
  const create = async () => {
    const order = { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, user_car_id, services_break_up };
    const { order_id, external_order_id } = await send('POST oms/order/order', order);
    for (const status of ['IN_PROGRESS', 'VEHICLE_READY']) await send(`PUT oms/order/${order_id}?is_feedback_required=true`, { status });
    return { order_id, external_order_id };
  };
  const [{ external_order_id: number }, { order_id: cancelled }] = [await create(), await create()];
  await send(`PUT oms/order/${cancelled}`, { status: 'CANCELLED', cancel_reason: 'Sold' });

  const history = `GET notification/notification_history/v3?customer_id=${customer_id}`;
  const start = Date.now();
  const counts: number[] = [];
  for (const hours of [47, 49, 51]) {
    vi.useFakeTimers({ toFake: ['Date'], now: start + hours * 3_600_000 });
    await send('POST _test/remind');
    await new Promise(setImmediate);
    const { content } = await send<{ content: { channel: string }[] }>(history);
    counts.push(content.filter(({ channel }) => channel === 'EMAIL').length);
  }
  expect(counts).toEqual([0, 1, 1]);
  await vi.waitFor(() => expect(received()).toHaveLength(1), 10_000);
  expect(received()[0]).toContain(`How satisfied are you with order ${number}?`);
  vi.useRealTimers();
});

test('the service stops after a moment even if the mail server never responds', async () => {
  const silent = createServer().listen(0, '127.0.0.1');
  await once(silent, 'listening');
  const { app, ask } = start({ mailServer: `smtp://127.0.0.1:${(silent.address() as AddressInfo).port}` });
  await ask('GET auth/g/otp/email?mobile_number=9845099999&country_phone_code=91&email=new@garage.example');
  const connection = once(silent, 'connection');
  await app.close();
  expect(printed.at(-1)).toContain('The mail to new@garage.example was not sent');
  const [socket] = (await connection) as [Socket];
  socket.destroy();
  silent.close();
});

test.each(['mail.example', 'localhost:2591', 'smtp://user:50%off@mail.example', 'smtp://user:12/3@mail.example', 'http://mail.example'])(
  "the service doesn't start with %s as its mail server",
  (mailServer) => expect(() => start({ mailServer })).toThrow(/^MAIL_SERVER is not an address/),
);

test('without a mail server, mails are printed with a working link', async () => {
  printed.splice(0);
  const { app, ask, signIn } = start({ address: 'http://localhost:8100' });
  const { headers } = await signIn('anita');
  await ask(ARCHIVE, undefined, headers);
  const link = await vi.waitFor(() => /http\S+invoices\S+/.exec(printed.join())![0], 10_000);
  expect((await app.inject({ url: new URL(link).pathname, headers })).rawPayload.toString('latin1', 0, 2)).toBe('PK');
});
