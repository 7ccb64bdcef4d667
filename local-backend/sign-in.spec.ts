import { afterEach, expect, test, vi } from 'vitest';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const phone = { mobile_number: '9845011223', country_phone_code: '91' };
const headers = { cookie: 'test-space=guesses' };
const WAITS = { status: 400, body: { message: 'Too many wrong codes. Please try again in 10 minutes.' } };

const request = () => ask('POST auth/g/otp', phone, headers);
const latest = async () => (await ask<{ data: string }[]>('GET _test/outbox', undefined, headers)).body[0]!.data;
const enter = (otp: string) => ask('POST auth/g/otp/9845011223', { ...phone, otp }, headers);
const pass = (minutes: number) => vi.setSystemTime(Date.now() + minutes * 60_000);

const startClock = () => vi.useFakeTimers({ toFake: ['Date'] });
afterEach(() => vi.useRealTimers());

test('after five wrong codes a number waits, whatever is asked for meanwhile', async () => {
  startClock();
  await request();
  for (let time = 0; time < 3; time++) expect((await enter('000000')).status).toBe(401);
  // with a new code, the wrong ones before it still count
  await request();
  for (let time = 0; time < 2; time++) expect((await enter('000000')).status).toBe(401);
  expect(await enter(await latest())).toMatchObject(WAITS);
  expect(await request()).toMatchObject(WAITS);
  pass(11);
  await request();
  expect((await enter(await latest())).status).toBe(200);
});

test('a code holds for ten minutes, or until the next one', async () => {
  startClock();
  await request();
  const first = await latest();
  await request();
  expect((await enter(first)).status).toBe(401);
  pass(11);
  expect((await enter(await latest())).status).toBe(401);
});

test('a code by mail goes to one plain address, once a minute, whoever asks', async () => {
  startClock();
  const byMail = async (email: string, mobile_number = '9000000041') => {
    const query = new URLSearchParams({ mobile_number, country_phone_code: '91', email });
    return (await ask(`GET auth/g/otp/email?${query}`, undefined, headers)).status;
  };
  for (const email of ['', 'a@b.example,c@d.example', 'Win a prize <a@b.example>', '"<a@b.example>, c"@d.example'])
    expect(await byMail(email), email).toBe(400);
  expect(await byMail('a@b.example')).toBe(200);
  const code = await latest();
  pass(0.5);
  expect([await byMail('A@b.example ', '9000000042'), await byMail('c@d.example', '9000000042')]).toEqual([400, 200]);
  // whoever asked too early waits no longer for that, and the code that was sent still holds
  expect(await byMail('a@b.example')).toBe(400);
  expect((await ask('POST auth/g/otp/9000000041', { country_phone_code: '91', otp: code }, headers)).status).toBe(200);
  pass(0.6);
  expect(await byMail('a@b.example', '9000000042')).toBe(200);
});

test('a code is made for a phone number only', async () => {
  for (const changes of [{ mobile_number: '' }, { mobile_number: '9'.repeat(30) }, { country_phone_code: '9'.repeat(30) }])
    expect((await ask('POST auth/g/otp', { ...phone, ...changes }, headers)).status, JSON.stringify(changes)).toBe(400);
});

test('codes never reach the lists of a garage', async () => {
  const suresh = await signIn('suresh', 'guesses');
  await ask('POST auth/g/otp', { ...phone, garage_id: 1 }, { ...headers, 'x-garage-id': '1' });
  const { body } = await ask('GET notification/notification_history/v3?garage_id=1&page_size=999', undefined, suresh.headers);
  expect(JSON.stringify(body)).not.toContain(await latest());
});

test('a device that lies unused for a month has to sign in again', async () => {
  startClock();
  const anita = await signIn('anita', 'guesses');
  const work = async () => (await ask('GET oms/tags/all?garage_id=1', undefined, anita.headers)).status;
  const DAY = 24 * 60;
  for (let time = 0; time < 3; time++) {
    pass(20 * DAY);
    expect(await work()).toBe(200);
  }
  pass(31 * DAY);
  expect(await work()).toBe(401);
});
