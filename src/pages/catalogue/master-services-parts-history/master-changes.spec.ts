import { expect, it } from 'vitest';
import type { ItemType } from '#backend/value-types';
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
  ['a changed price', { mrp: 100 }, { mrp: 120 }, ['Price: 100 > 120']],
  ['no change if the same number is sent as text', { mrp: 100 }, { mrp: '100' }, []],
  ['a price set to 0', { mrp: 100 }, { mrp: 0 }, ['Price: 100 > 0']],
  ['a price that was 0 before', { mrp: 0 }, { mrp: 50 }, ['Price: 0 > 50']],
  ['a removed text', { sku: 'A1' }, {}, ['SKU: A1 > undefined']],
  ['no change if a value is still missing', { sku: null }, {}, []],
  ['no change if a missing value becomes an empty text', { sku: null }, { sku: '' }, []],
  ['a change of upper and lower case', { part_name: 'oil' }, { part_name: 'Oil' }, ['Part name: oil > Oil']],
  ['a new manufacturer', {}, { part_manufacturer: { manufacturer_name: 'Nandi' } }, ['Manufacturer: undefined > Nandi']],
  ['a changed unit', { unit: 'Piece' }, { unit: 'Litre' }, ['Unit: Piece > Litre']],
  ["no change of a value that parts don't have", { hours: 1 }, { hours: 2 }, []],
])('shows %s', (_, before, after, expected) => {
  const changes = changesOf([day('01-01', before), day('01-02', after)]);
  expect(changes.filter((fields) => !fields.some((field) => field.includes(': null >'))).flat()).toEqual(expected);
});

it('lists the latest change first and the first values last, regardless of the order of the entries', () => {
  const [march, february, january] = [day('03-01', { mrp: 3 }), day('02-28', { mrp: 2 }), day('01-15', { mrp: 1, unit: 'Piece' })];
  const expected = [['Price: 2 > 3'], ['Unit: Piece > undefined', 'Price: 1 > 2'].toSorted(), ['Price: null > 1']];
  for (const order of [
    [march, february, january],
    [february, january, march],
  ])
    expect(changesOf(order).map((fields) => fields.toSorted())).toEqual(expected);
});

it("shows the time of a change in the garage's time zone", () => {
  const [change] = masterChanges(statesOf([entry(day('03-05', { mrp: 1 }))]), 'PART', 'Asia/Kolkata');
  expect(change).toMatchObject({ user_name: 'Anita', screen: 'Parts', time: '2025-03-05T15:30:00' });
});

it('shows nothing if there are no entries or if one of them is invalid', () => {
  expect([statesOf(null), statesOf([entry({}), { ...entry({}), action: '{' }])]).toEqual([[], []]);
});
