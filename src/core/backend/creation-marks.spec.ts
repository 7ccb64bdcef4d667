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
  marks.end(first, false);
  expect(note('Brakes')).toBe(first);
  marks.end(first, false);
  expect(note('Brakes squeal')).toBe(first);
  marks = open();
  expect(note('Brakes squeal')).toBe(first);
  marks.end(first, true);
  expect(note('Brakes squeal')).not.toBe(first);
});

it('tells records apart that are created at once, and finds each again', () => {
  const [one, other] = [note('Brakes'), note('Lights')];
  expect(other).not.toBe(one);
  // a second tap
  expect(note('Lights')).toBe(other);
  for (const mark of [one, other]) marks.end(mark, false);
  expect([note('Lights'), note('Brakes')]).toEqual([other, one]);
});

it('takes no mark of another visit or address, nor in the background one of other content', () => {
  const first = note('Brakes');
  marks.end(first, false);
  const picture = (body: string) => marks.begin({ visit: '/order/a', url: 'notes', body, isForm: false });
  expect([picture('Lights'), picture('Brakes')]).toEqual([expect.not.stringMatching(first), first]);
  expect(note('Brakes', '/order/b')).not.toBe(first);
  expect(marks.begin({ visit: '/order/a', url: 'tags', body: 'Brakes', isForm: true })).not.toBe(first);
});

it('knows what was sent of a draft when it is taken up at another visit, in another session too', () => {
  const first = note('Brakes');
  marks.end(first, false);
  const sent = marks.openIn('/order/a');
  kept = null;
  marks = open();
  marks.moveTo('/order/b', sent);
  expect(note('Brakes', '/order/b')).toBe(first);
  expect(marks.openIn('/order/a')).toEqual([]);
});
