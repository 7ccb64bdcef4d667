import { beforeEach, expect, it } from 'vitest';
import { IdempotencyKeys, type OpenCreation } from './idempotency-keys';

let kept: string | null;
const open = () => new IdempotencyKeys({ getItem: () => kept, setItem: (_, value) => (kept = value) });
let idempotencyKeys: IdempotencyKeys;
beforeEach(() => {
  kept = null;
  idempotencyKeys = open();
});
const note = (text: string, visit = '/order/a') => idempotencyKeys.begin({ visit, url: 'notes', body: text, isForm: true });

it('keeps the key of a form until its record is stored, even with other content and after a reload', () => {
  const first = note('Brakes');
  idempotencyKeys.end(first);
  expect(note('Brakes')).toBe(first);
  idempotencyKeys.end(first);
  expect(note('Brakes squeal')).toBe(first);
  idempotencyKeys = open();
  expect(note('Brakes squeal')).toBe(first);
  idempotencyKeys.end(first, 'stored');
  expect(note('Brakes squeal')).not.toBe(first);
});

it('gives records that are created at the same time different keys, and finds each key again', () => {
  const [first, second] = [note('Brakes'), note('Lights')];
  expect(second).not.toBe(first);
  // the second tap on "Save"
  expect(note('Lights')).toBe(second);
  for (const idempotencyKey of [first, second]) idempotencyKeys.end(idempotencyKey);
  expect([note('Lights'), note('Brakes')]).toEqual([second, first]);
});

it("doesn't reuse the key of another visit or URL, or of other content in the background", () => {
  const first = note('Brakes');
  idempotencyKeys.end(first);
  const picture = (body: string) => idempotencyKeys.begin({ visit: '/order/a', url: 'notes', body, isForm: false });
  expect([picture('Lights'), picture('Brakes')]).toEqual([expect.not.stringMatching(first), first]);
  expect(note('Brakes', '/order/b')).not.toBe(first);
  expect(idempotencyKeys.begin({ visit: '/order/a', url: 'tags', body: 'Brakes', isForm: true })).not.toBe(first);
});

it('keeps the keys of a draft that is continued in another visit, even in another window', () => {
  const first = note('Brakes');
  idempotencyKeys.end(first);
  const sent = idempotencyKeys.creationsOf('/order/a');
  kept = null;
  idempotencyKeys = open();
  idempotencyKeys.moveTo('/order/b', sent);
  expect(note('Brakes', '/order/b')).toBe(first);
  expect(idempotencyKeys.creationsOf('/order/a')).toEqual([]);
});

it('keeps the key of a request that was sent before the app was updated, also in a draft', () => {
  // as the browser has stored it
  const sent = '[{"mark":"first","visit":"/order/a","address":"notes","content":1,"isUnanswered":true}]';
  kept = sent;
  expect(note('Brakes')).toBe('first');
  kept = null;
  idempotencyKeys = open();
  idempotencyKeys.moveTo('/order/b', JSON.parse(sent) as OpenCreation[]);
  expect(note('Brakes', '/order/b')).toBe('first');
});

it('gives a refused record a new key only if the user wants another record', () => {
  const first = note('Brakes');
  idempotencyKeys.end(first);
  idempotencyKeys.end(note('Brakes squeal'), 'refused');
  expect(note('Brakes squeal')).toBe(first);
  idempotencyKeys.end(first, 'refused');
  idempotencyKeys.renew(first);
  const other = note('Brakes squeal');
  expect(other).not.toBe(first);
  idempotencyKeys.end(other);
  expect(note('Brakes squeal')).toBe(other);
});

it.each<[string, boolean, (idempotencyKey: string) => void]>([
  ['is pending', false, () => undefined],
  ['got no response', true, (idempotencyKey) => idempotencyKeys.end(idempotencyKey)],
  ['got no response before a reload', true, () => (idempotencyKeys = open())],
  ['is stored', false, (idempotencyKey) => idempotencyKeys.end(idempotencyKey, 'stored')],
  ['is refused', false, (idempotencyKey) => idempotencyKeys.end(idempotencyKey, 'refused')],
  [
    'got no response, as the user knows',
    false,
    (idempotencyKey) => (idempotencyKeys.end(idempotencyKey), idempotencyKeys.settle([idempotencyKey])),
  ],
])('warns before leaving a form whose request %s: %s', (_, isUnanswered, happen) => {
  happen(note('Brakes'));
  expect([idempotencyKeys.unanswered('/order/a').length, idempotencyKeys.unanswered('/order/b').length]).toEqual([Number(isUnanswered), 0]);
});
