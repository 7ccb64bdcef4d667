import { beforeEach, expect, it } from 'vitest';
import { CreationMarks } from './creation-marks';

let kept: string | null;
const open = () => new CreationMarks({ getItem: () => kept, setItem: (_, value) => (kept = value) });
let marks: CreationMarks;
beforeEach(() => {
  kept = null;
  marks = open();
});
const note = (text: string, visit = '/order/a') => marks.begin({ visit, url: 'notes', body: text, isForm: true });

it('keeps its mark until it is known to be stored, also with other content and after a reload', () => {
  const first = note('Brakes');
  marks.end(first);
  expect(note('Brakes')).toBe(first);
  marks.end(first);
  expect(note('Brakes squeal')).toBe(first);
  marks = open();
  expect(note('Brakes squeal')).toBe(first);
  marks.end(first, 'stored');
  expect(note('Brakes squeal')).not.toBe(first);
});

it('tells records apart that are created at once, and finds each again', () => {
  const [one, other] = [note('Brakes'), note('Lights')];
  expect(other).not.toBe(one);
  // a second tap
  expect(note('Lights')).toBe(other);
  for (const mark of [one, other]) marks.end(mark);
  expect([note('Lights'), note('Brakes')]).toEqual([other, one]);
});

it('takes no mark of another visit or address, nor in the background one of other content', () => {
  const first = note('Brakes');
  marks.end(first);
  const picture = (body: string) => marks.begin({ visit: '/order/a', url: 'notes', body, isForm: false });
  expect([picture('Lights'), picture('Brakes')]).toEqual([expect.not.stringMatching(first), first]);
  expect(note('Brakes', '/order/b')).not.toBe(first);
  expect(marks.begin({ visit: '/order/a', url: 'tags', body: 'Brakes', isForm: true })).not.toBe(first);
});

it('knows what was sent of a draft when it is taken up at another visit, in another session too', () => {
  const first = note('Brakes');
  marks.end(first);
  const sent = marks.openIn('/order/a');
  kept = null;
  marks = open();
  marks.moveTo('/order/b', sent);
  expect(note('Brakes', '/order/b')).toBe(first);
  expect(marks.openIn('/order/a')).toEqual([]);
});

it('is another record once its user says so, and only then', () => {
  const first = note('Brakes');
  marks.end(first);
  marks.end(note('Brakes squeal'), 'refused');
  expect(note('Brakes squeal')).toBe(first);
  marks.end(first, 'refused');
  marks.renew(first);
  const other = note('Brakes squeal');
  expect(other).not.toBe(first);
  marks.end(other);
  expect(note('Brakes squeal')).toBe(other);
});

it.each<[string, boolean, (mark: string) => void]>([
  ['is on its way', false, () => undefined],
  ['got no answer', true, (mark) => marks.end(mark)],
  ['got none before a reload', true, () => (marks = open())],
  ['is stored', false, (mark) => marks.end(mark, 'stored')],
  ['is refused', false, (mark) => marks.end(mark, 'refused')],
  ['got no answer, which its user knows', false, (mark) => (marks.end(mark), marks.settle([mark]))],
])('a form whose creation %s may be stored unseen: %s', (_, isUnanswered, happen) => {
  happen(note('Brakes'));
  expect([marks.unanswered('/order/a').length, marks.unanswered('/order/b').length]).toEqual([Number(isUnanswered), 0]);
});
