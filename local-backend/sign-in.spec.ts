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

test('after five wrong codes a phone number is blocked for ten minutes, even if new codes are requested', async () => {
  startClock();
  await request();
  for (let time = 0; time < 3; time++) expect((await enter('000000')).status).toBe(401);
  // previous wrong attempts still count for a new code
  await request();
  for (let time = 0; time < 2; time++) expect((await enter('000000')).status).toBe(401);
  expect(await enter(await latest())).toMatchObject(WAITS);
  expect(await request()).toMatchObject(WAITS);
  pass(11);
  await request();
  expect((await enter(await latest())).status).toBe(200);
});

test('a code is valid for ten minutes, or until the next one is requested', async () => {
  startClock();
  await request();
  const first = await latest();
  await request();
  expect((await enter(first)).status).toBe(401);
  pass(11);
  expect((await enter(await latest())).status).toBe(401);
});

test('a code is only mailed to a single address, and at most once a minute', async () => {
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
  // a refused request doesn't extend the wait, and the code that was sent remains valid
  expect(await byMail('a@b.example')).toBe(400);
  expect((await ask('POST auth/g/otp/9000000041', { country_phone_code: '91', otp: code }, headers)).status).toBe(200);
  pass(0.6);
  expect(await byMail('a@b.example', '9000000042')).toBe(200);
});

test('a code is only created for a valid phone number', async () => {
  for (const changes of [{ mobile_number: '' }, { mobile_number: '9'.repeat(30) }, { country_phone_code: '9'.repeat(30) }])
    expect((await ask('POST auth/g/otp', { ...phone, ...changes }, headers)).status, JSON.stringify(changes)).toBe(400);
});

test("codes never appear in a garage's message history", async () => {
  const suresh = await signIn('suresh', 'guesses');
  await ask('POST auth/g/otp', { ...phone, garage_id: 1 }, { ...headers, 'x-garage-id': '1' });
  const { body } = await ask('GET notification/notification_history/v3?garage_id=1&page_size=999', undefined, suresh.headers);
  expect(JSON.stringify(body)).not.toContain(await latest());
});

test('after a month without requests, the user has to sign in again', async () => {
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
