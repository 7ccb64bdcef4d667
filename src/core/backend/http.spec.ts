import '@angular/compiler';
import { ErrorHandler, Injector } from '@angular/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';
import { continueIfStored } from './changed-meanwhile';
import { IDEMPOTENCY_KEYS, IdempotencyKeys } from './idempotency-keys';
import { ErrorHandlerService } from './errors';
import { HttpService, type RequestOptions } from './http';
import { LoaderService } from './loader';
import { settings } from './settings';

settings.BASE_URL = 'https://garage.test/api/';
vi.stubGlobal('location', new URL('https://garage.test/orders'));
vi.stubGlobal('document', { querySelectorAll: () => [] });
const fetch = vi.fn<(address: string, request: RequestInit) => Promise<Response>>();
vi.stubGlobal('fetch', fetch);

const OFFLINE = 'Check your internet connection or please contact administrator.';
const FAILED = 'Something went wrong. Please contact administrator.';
const PAGE = '<!DOCTYPE html><title>Welcome</title>';

let http: HttpService;
let session: { AUTH_INFO?: { access_token: string } };
/** The messages shown to the user, the logged errors, and the pages that were opened. */
let messages: string[], loggedErrors: unknown[], openedPages: string[];
/** The user's answer if the first attempt turns out to be stored. */
let isConfirmed: boolean;

const ask = () => Promise.resolve(isConfirmed);

beforeEach(() => {
  session = { AUTH_INFO: { access_token: 'mine' } };
  [messages, loggedErrors, openedPages] = [[], [], []];
  const storedKeys = new Map<string, string>();
  const idempotencyKeys = new IdempotencyKeys({
    getItem: (key) => storedKeys.get(key) ?? null,
    setItem: (key, value) => storedKeys.set(key, value),
  });
  const storage = { get: (key: keyof typeof session) => session[key], clearAll: () => (session = {}) };
  http = Injector.create({
    providers: [
      { provide: HttpService, useFactory: () => new HttpService() },
      { provide: ErrorHandlerService, useFactory: () => new ErrorHandlerService() },
      { provide: LoaderService, useFactory: () => new LoaderService() },
      { provide: IDEMPOTENCY_KEYS, useValue: idempotencyKeys },
      { provide: StorageService, useValue: storage },
      { provide: ErrorHandler, useValue: { handleError: (error: unknown) => loggedErrors.push(error) } },
      {
        provide: UtilService,
        useValue: { presentToast: (text: string) => messages.push(text), askIfAnotherRecord: ask, askToShowStored: ask },
      },
      { provide: NavigationService, useValue: { isAt: () => false, setRoot: (key: string) => openedPages.push(key) } },
    ],
  }).get(HttpService);
});

type Outcome = () => Response | Promise<Response>;
const says =
  (status: number, body: unknown = ''): Outcome =>
  () =>
    new Response(typeof body === 'string' ? body : JSON.stringify(body), { status });
const lost: Outcome = () => Promise.reject(new TypeError('Failed to fetch'));
const breaksOff =
  (status: number): Outcome =>
  () =>
    new Response(new ReadableStream({ start: (stream) => stream.error(new TypeError('network error')) }), { status });

/** Sets the outcome of the next request. The one after it succeeds. */
const answerNext = (outcome: Outcome) => {
  fetch.mockReset().mockImplementation(() => Promise.resolve(new Response('{}')));
  fetch.mockImplementationOnce(async () => outcome());
};

it.each<[string, Outcome, string, number]>([
  ['the message of the backend', says(400, { status: 400, message: 'Number is taken' }), 'Number is taken', 400],
  [
    'a status in the body that differs from the HTTP status',
    says(404, { status: 400, message: 'Number is taken' }),
    'Number is taken',
    404,
  ],
  ['a message without a status', says(422, { message: 'The date is missing' }), 'The date is missing', 422],
  ['an error without a body', says(403), 'You have no access. Please ask your garage owner.', 403],
  ['an error with an HTML page', says(413, PAGE), 'This is too large to be stored. Please choose a smaller file.', 413],
  ['a server error', says(500, { status: 500, message: 'NullPointerException' }), FAILED, 500],
  ["a proxy that can't reach the backend", says(502, PAGE), FAILED, 502],
  ['a network that requires a sign-in', says(200, PAGE), OFFLINE, 0],
  ['such a network, with its own status', says(511, PAGE), OFFLINE, 0],
  ['such a network, with the status of an expired session', says(401, PAGE), OFFLINE, 0],
  ['a lost connection', lost, OFFLINE, 0],
  ['a response that breaks off', breaksOff(200), OFFLINE, 0],
  ['an error response that breaks off', breaksOff(400), OFFLINE, 0],
])('tells the user about %s', async (_, outcome, text, status) => {
  answerNext(outcome);
  await expect(http.request('GET', 'oms/order')).rejects.toMatchObject({ status });
  expect([messages, loggedErrors]).toEqual([[text], []]);
  expect(session).toHaveProperty('AUTH_INFO');
});

it("logs a response that it can't read, with its request", async () => {
  answerNext(says(200, 'Fatal error'));
  await expect(http.request('GET', 'oms/order')).rejects.toMatchObject({ status: 500 });
  expect([messages, loggedErrors]).toEqual([[FAILED], [expect.objectContaining({ message: 'GET oms/order' })]]);
});

it('shows no message for silent requests, or for errors that the page explains itself', async () => {
  answerNext(says(500));
  expect(await http.silent('GET', 'oms/order')).toBeUndefined();
  answerNext(says(404));
  await expect(http.request('GET', 'oms/order', undefined, { handledStatus: 404 })).rejects.toMatchObject({ status: 404 });
  expect(messages).toEqual([]);
});

it('ends an expired session, but not one that was started in the meantime', async () => {
  const refused = says(401, { status: 401, message: 'Unauthorized' });
  answerNext(() => {
    session.AUTH_INFO = { access_token: 'next' };
    return refused();
  });
  await expect(http.request('GET', 'oms/order')).rejects.toThrow();
  expect([messages, openedPages, session.AUTH_INFO?.access_token]).toEqual([[], [], 'next']);
  answerNext(refused);
  await expect(http.request('GET', 'oms/order')).rejects.toThrow();
  expect([messages, openedPages, session.AUTH_INFO]).toEqual([['Please log in'], ['GlobalSigninPage'], undefined]);
});

const keyOf = (call: number) => (fetch.mock.calls[call]![1].headers as Record<string, string>)['Idempotency-Key'];

it.each<['POST' | 'PUT', object, RequestOptions, boolean]>([
  ['POST', { text: 'Brakes' }, {}, true],
  ['POST', { uuid: 'first' }, {}, false],
  ['PUT', { text: 'Brakes' }, {}, false],
  ['PUT', [{ text: 'Brakes' }], { hasIdempotencyKey: true }, true],
])('%s of %j with %j has an idempotency key: %s', async (method, body, options, hasKey) => {
  answerNext(says(200));
  await http.request(method, 'notes', body, options);
  expect(!!keyOf(0)).toBe(hasKey);
});

it.each<[string, boolean, Outcome]>([
  ['the connection is lost', true, lost],
  ['the response breaks off', true, breaksOff(200)],
  ["the response can't be read", true, says(200, 'Fatal error')],
  ['it is refused', true, says(400)],
  ['it is stored', false, says(200)],
])('the next attempt to create a record has the same idempotency key if %s: %s', async (_, isKept, outcome) => {
  answerNext(outcome);
  const create = () => http.request('POST', 'notes', { text: 'Brakes' }).catch(() => undefined);
  await create();
  await create();
  expect(keyOf(0) === keyOf(1)).toBe(isKept);
});

it.each([true, false])(
  'if an earlier attempt was stored with other content, a second record is created only if the user wants one: %s',
  async (wantsAnother) => {
    isConfirmed = wantsAnother;
    answerNext(says(409));
    const another = () => Promise.resolve({ text: 'Brakes again' });
    const stored = await http.request('POST', 'notes', { text: 'Brakes' }, { bodyForAnother: another }).catch(() => undefined);
    expect([!!stored, fetch.mock.calls.length, messages]).toEqual([wantsAnother, wantsAnother ? 2 : 1, []]);
    if (wantsAnother) expect(fetch.mock.calls[1]![1].body).toBe(JSON.stringify(await another()));
    await http.request('POST', 'notes', { text: 'Brakes' });
    expect(keyOf(0) === keyOf(1)).toBe(!wantsAnother);
  },
);

it.each([
  ['the same number', '98', true, 1],
  ['the same number, cancelled', '98', false, 1],
  ['another number', '99', true, 2],
])(
  'if an earlier attempt was stored and its value must be unique, the user can continue with that record: %s',
  async (_, phone, answer, count) => {
    isConfirmed = answer;
    const stored = { id: 7, phone: '98' };
    answerNext(says(409, { stored }));
    const continueWith = vi.fn();
    const creation = http.request('POST', 'users', { phone, name: 'Asha' }, { unique: 'phone' });
    await continueIfStored(creation, continueWith).catch(() => undefined);
    expect(fetch).toHaveBeenCalledTimes(count);
    expect(continueWith.mock.calls).toEqual(answer && count === 1 ? [[stored]] : []);
  },
);

it.each<[string, boolean, () => Promise<unknown>]>([
  ['a change', true, () => http.request('PUT', 'oms/order/7?is_notification_required=false', {})],
  ['a change without a response', true, () => (answerNext(lost), http.silent('DELETE', 'oms/order/7'))],
  ['a GET request', false, () => http.request('GET', 'oms/order/7')],
  ['a GET request that changes data', true, () => http.request('GET', 'oms/order/void', undefined, { changes: true })],
  ['a change under another path', false, () => http.request('POST', 'oms/orders', {})],
])('the revision of orders changes after %s: %s', async (_, isChanged, work) => {
  answerNext(says(200));
  const previous = http.revisionOf('oms/part', 'oms/order');
  await work();
  expect(http.revisionOf('oms/part', 'oms/order') !== previous).toBe(isChanged);
});
