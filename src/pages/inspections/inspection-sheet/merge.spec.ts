import { expect, it } from 'vitest';
import { asApproved } from './items/items';
import { mergeSections } from './merge';
import type { Checkpoint, ProposedItem, Section } from './sheet';

const item = (id: number, changes: Partial<ProposedItem> = {}): ProposedItem => ({
  id,
  type: 'SERVICE',
  name: `S${id}`,
  quantity: 1,
  cost: 100,
  isApproved: false,
  ...changes,
});
const [oil, filter] = [item(1), item(2)];
const before: Checkpoint = {
  id: 7,
  task_desc: 'Leaks',
  data_type: 'color',
  value: 'yellow',
  note: 'Old',
  pictures: ['a', 'b'],
  items: [oil, filter],
};
const sheet = (...checkpoints: Checkpoint[]): Section[] => [{ id: 1, name: 'Engine', checkpoints }];

it.each<[string, Partial<Checkpoint>, Partial<Checkpoint>, Partial<Checkpoint>]>([
  // changes of this user, changes of a colleague, result
  ['a note and a finding', { note: 'New' }, { value: 'red' }, { note: 'New', value: 'red' }],
  [
    'decisions on different items',
    { items: [oil, asApproved(filter)] },
    { items: [asApproved(oil), filter] },
    { items: [asApproved(oil), asApproved(filter)] },
  ],
  [
    'a decision with a new price, which makes the item undecided',
    { items: [asApproved(oil)] },
    { items: [item(1, { cost: 120 }), filter] },
    { items: [item(1, { cost: 120 })] },
  ],
  [
    'a new quantity with an approval, which makes the item undecided',
    { items: [item(1, { quantity: 9 })] },
    { items: [asApproved(oil)] },
    { items: [item(1, { quantity: 9 })] },
  ],
  ['added and removed items', { items: [oil, item(3)] }, { items: [oil, filter, oil] }, { items: [oil, oil, item(3)] }],
  [
    'a new item with a green light, which doesn’t hide the item',
    { items: [oil, filter, item(3)] },
    { value: 'green', items: [] },
    { items: [item(3)] },
  ],
  ['added and removed photos', { pictures: ['b', 'c'] }, { pictures: ['a', 'b', 'd'] }, { pictures: ['b', 'd', 'c'] }],
  ['different notes', { note: 'Worn' }, { note: 'Wet' }, { note: 'Wet\nWorn' }],
  ['a note that was stored although the response was lost', { note: 'Worn' }, { note: 'Worn' }, { note: 'Worn' }],
])('merges the changes of two users: %s', (_, mine, stored, result) =>
  expect(mergeSections(sheet({ ...before, ...mine }), sheet(before), sheet({ ...before, ...stored }))).toEqual(
    sheet({ ...before, ...result }),
  ),
);

it('returns the same object for a checkpoint that no colleague has changed', () => {
  const mine = { ...before, value: 'red' };
  expect(mergeSections(sheet(mine), sheet(before), sheet({ ...before }))[0]!.checkpoints[0]).toBe(mine);
});
