import { beforeEach, expect, it } from 'vitest';
import { IdempotencyKeys } from './idempotency-keys';

let kept: string | null;
const open = () => new IdempotencyKeys({ getItem: () => kept, setItem: (_, value) => (kept = value) });
let idempotencyKeys: IdempotencyKeys;
beforeEach(() => {
  kept = null;
  idempotencyKeys = open();
});
const note = (text: string, visit = '/order/a') => idempotencyKeys.begin({ visit, url: 'notes', body: text, isForm: true });

it('keeps its mark until it is known to be stored, also with other content and after a reload', () => {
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

it('tells records apart that are created at once, and finds each again', () => {
  const [value, other] = [note('Brakes'), note('Lights')];
  expect(other).not.toBe(value);
  // a second tap
  expect(note('Lights')).toBe(other);
  for (const idempotencyKey of [value, other]) idempotencyKeys.end(idempotencyKey);
  expect([note('Lights'), note('Brakes')]).toEqual([other, value]);
});

it('takes no mark of another visit or address, nor in the background one of other content', () => {
  const first = note('Brakes');
  idempotencyKeys.end(first);
  const picture = (body: string) => idempotencyKeys.begin({ visit: '/order/a', url: 'notes', body, isForm: false });
  expect([picture('Lights'), picture('Brakes')]).toEqual([expect.not.stringMatching(first), first]);
  expect(note('Brakes', '/order/b')).not.toBe(first);
  expect(idempotencyKeys.begin({ visit: '/order/a', url: 'tags', body: 'Brakes', isForm: true })).not.toBe(first);
});

it('knows what was sent of a draft when it is taken up at another visit, in another session too', () => {
  const first = note('Brakes');
  idempotencyKeys.end(first);
  const sent = idempotencyKeys.openIn('/order/a');
  kept = null;
  idempotencyKeys = open();
  idempotencyKeys.moveTo('/order/b', sent);
  expect(note('Brakes', '/order/b')).toBe(first);
  expect(idempotencyKeys.openIn('/order/a')).toEqual([]);
});

it('is another record once its user says so, and only then', () => {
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
  ['is on its way', false, () => undefined],
  ['got no answer', true, (idempotencyKey) => idempotencyKeys.end(idempotencyKey)],
  ['got none before a reload', true, () => (idempotencyKeys = open())],
  ['is stored', false, (idempotencyKey) => idempotencyKeys.end(idempotencyKey, 'stored')],
  ['is refused', false, (idempotencyKey) => idempotencyKeys.end(idempotencyKey, 'refused')],
  [
    'got no answer, which its user knows',
    false,
    (idempotencyKey) => (idempotencyKeys.end(idempotencyKey), idempotencyKeys.settle([idempotencyKey])),
  ],
])('a form whose creation %s may be stored unseen: %s', (_, isUnanswered, happen) => {
  happen(note('Brakes'));
  expect([idempotencyKeys.unanswered('/order/a').length, idempotencyKeys.unanswered('/order/b').length]).toEqual([Number(isUnanswered), 0]);
});
