import { expect, it } from 'vitest';
import type { ItemType } from '#backend/words';
import { masterChanges, type Snapshot, statesOf } from './master-changes';

const entry = (action: Snapshot, user_name = 'Anita') => ({
  action: JSON.stringify(action),
  user_name,
  screen: 'Parts',
  type: 'PART' as const,
});
const changesOf = (snapshots: Snapshot[], type: ItemType = 'PART') =>
  masterChanges(statesOf(snapshots.map((snapshot) => entry(snapshot))), type, 'Asia/Kolkata').map(({ fields }) =>
    fields.map(({ label, from, to }) => `${label}: ${String(from)} > ${String(to)}`),
  );
const day = (date: string, snapshot: Snapshot = {}) => ({ updated_at: `2025-${date}T10:00:00`, ...snapshot });

it.each<[string, Snapshot, Snapshot, string[]]>([
  ['a price', { mrp: 100 }, { mrp: 120 }, ['Price: 100 > 120']],
  ['a number that came as text', { mrp: 100 }, { mrp: '100' }, []],
  ['a price set to 0', { mrp: 100 }, { mrp: 0 }, ['Price: 100 > 0']],
  ['a first price', { mrp: 0 }, { mrp: 50 }, ['Price: 0 > 50']],
  ['a text that went', { sku: 'A1' }, {}, ['SKU: A1 > undefined']],
  ['nothing for nothing', { sku: null }, {}, []],
  ['an empty text for nothing', { sku: null }, { sku: '' }, []],
  ['another spelling', { part_name: 'oil' }, { part_name: 'Oil' }, ['Part name: oil > Oil']],
  ['a manufacturer', {}, { part_manufacturer: { manufacturer_name: 'Nandi' } }, ['Manufacturer: undefined > Nandi']],
  ['a unit', { unit: 'Piece' }, { unit: 'Litre' }, ['Unit: Piece > Litre']],
  ['what a part has no field for', { hours: 1 }, { hours: 2 }, []],
])('tells %s', (_, before, after, expected) => {
  const changes = changesOf([day('01-01', before), day('01-02', after)]);
  expect(changes.filter((fields) => !fields.some((field) => field.includes(': null >'))).flat()).toEqual(expected);
});

it('begins with the latest change and ends with the first values, in whatever order the entries came', () => {
  const [march, february, january] = [day('03-01', { mrp: 3 }), day('02-28', { mrp: 2 }), day('01-15', { mrp: 1, unit: 'Piece' })];
  const expected = [['Price: 2 > 3'], ['Unit: Piece > undefined', 'Price: 1 > 2'].toSorted(), ['Price: null > 1']];
  for (const order of [
    [march, february, january],
    [february, january, march],
  ])
    expect(changesOf(order).map((fields) => fields.toSorted())).toEqual(expected);
});

it('says when on the clock of the garage', () => {
  const [change] = masterChanges(statesOf([entry(day('03-05', { mrp: 1 }))]), 'PART', 'Asia/Kolkata');
  expect(change).toMatchObject({ user_name: 'Anita', screen: 'Parts', time: '2025-03-05T15:30:00' });
});

it('shows nothing for no entries and for those that cannot be read', () => {
  expect([statesOf(null), statesOf([entry({}), { ...entry({}), action: '{' }])]).toEqual([[], []]);
});
