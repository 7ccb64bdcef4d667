import { expect, it } from 'vitest';
import { toConflicts, describeConflicts } from './describe-conflicts';

const names = {
  withValue: { amount: 'Amount', comment: 'Comment', time: 'Day' },
  withoutValue: { tax_id: 'Tax', isTaxed: 'Tax', pictures: 'Image' },
};

it.each([
  [{ amount: 111 }, 'Saved now: 111 (Amount)'],
  [{ amount: 0, comment: 'Paid' }, 'Saved now: 0 (Amount), Paid (Comment)'],
  [{ time: '2026-01-02T10:00:00' }, 'Saved now: 02 Jan 2026 (Day)'],
  [{ comment: ' ' }, 'You have both changed: Comment'],
  [{ tax_id: 7, isTaxed: true, pictures: ['a.png'] }, 'You have both changed: Tax, Image'],
  [{ tax_id: 7, amount: 111, page: 'unseen' }, 'Saved now: 111 (Amount). You have both changed: Tax'],
])('describes conflicts in %j: %s', (changed, text) => expect(describeConflicts(toConflicts<object>(names, changed))).toBe(text));
