import { expect, it } from 'vitest';
import { approved } from './items/items';
import { merged } from './merge';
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
  // here, stored meanwhile, what comes of both
  ['a finding', { note: 'New' }, { value: 'red' }, { note: 'New', value: 'red' }],
  ['decisions', { items: [oil, approved(filter)] }, { items: [approved(oil), filter] }, { items: [approved(oil), approved(filter)] }],
  [
    'a decision on what costs more now',
    { items: [approved(oil)] },
    { items: [item(1, { cost: 120 }), filter] },
    { items: [item(1, { cost: 120 })] },
  ],
  [
    'a new quantity of what was approved',
    { items: [item(1, { quantity: 9 })] },
    { items: [approved(oil)] },
    { items: [item(1, { quantity: 9 })] },
  ],
  ['proposals', { items: [oil, item(3)] }, { items: [oil, filter, oil] }, { items: [oil, oil, item(3)] }],
  ['work where nothing has to be done', { items: [oil, filter, item(3)] }, { value: 'green', items: [] }, { items: [item(3)] }],
  ['photos', { pictures: ['b', 'c'] }, { pictures: ['a', 'b', 'd'] }, { pictures: ['b', 'd', 'c'] }],
  ['notes', { note: 'Worn' }, { note: 'Wet' }, { note: 'Wet\nWorn' }],
  ['a note that got there without an answer', { note: 'Worn' }, { note: 'Worn' }, { note: 'Worn' }],
])('%s: what two people did is kept', (_, here, stored, both) =>
  expect(merged(sheet({ ...before, ...here }), sheet(before), sheet({ ...before, ...stored }))).toEqual(sheet({ ...before, ...both })),
);

it('leaves a checkpoint that nobody else touched the very same', () => {
  const here = { ...before, value: 'red' };
  expect(merged(sheet(here), sheet(before), sheet({ ...before }))[0]!.checkpoints[0]).toBe(here);
});
