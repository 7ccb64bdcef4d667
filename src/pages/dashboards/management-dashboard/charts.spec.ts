import { expect, it, test } from 'vitest';
import { convertLongLabelInArray, formatDate, getGarageNames, mapCharts } from './charts';

it.each([
  ['North Street Auto Care Centre', ['North Street', 'Auto Care', 'Centre']],
  ['Centralautoworkshop', ['Centralaut', 'oworkshop']],
  ['Eastside Motorcycleservicing', ['Eastside', 'Motorcycle servicing']],
  ['Autowerkstatt', ['Autowerkstatt']],
])('splits the name "%s" into lines', (name, lines) => expect(convertLongLabelInArray(name, 15)).toEqual(lines));

test('formats the dates below the bars', () => {
  expect(formatDate(['28-01-2024', '05-03-2024'])).toEqual(['2024-01-28', '2024-03-05']);
  expect(formatDate(['2023-09', '2024-03'])).toEqual(['Sep', 'Mar']);
});

test('a phone shortens long names, unless two of all outlets would look the same', () => {
  const clear = ['Thirteen long', 'Fourteen long!'];
  expect(getGarageNames(clear, clear, false)).toEqual(['Thirteen long', 'Fourteen lo...']);
  const branches = ['Shree Ganesh Indiranagar', 'Shree Ganesh Whitefield'];
  expect(getGarageNames(branches.slice(1), branches, false)).toEqual([['Shree Ganesh', 'Whitefield']]);
});

const outlets = { names: { 1: 'Main Garage', 2: 'Riverside Branch' }, selected: ['1', '2'], isDesktop: true };
const income_details = {
  income_per_interval_per_garage: { '2024-03': { 1: 0.1, 2: 0.2 }, '2024-02': { 1: 5 } },
  income_per_garage_per_interval: { 2: { '2024-03': 0.2 }, 1: { '2024-02': 5, '2024-03': 0.1 } },
};

test("each bar has a label and a value; charts that are missing in a response don't change", () => {
  const first = mapCharts({ income_details }, outlets);
  expect(first.byDate.income).toEqual([
    { label: 'Feb', name: 'Feb 2024', value: 5 },
    { label: 'Mar', name: 'Mar 2024', value: 0.3 },
  ]);
  expect(first.byOutlet.income).toEqual([
    { label: ['Main Garage'], name: 'Main Garage', value: 5.1 },
    { label: ['Riverside', 'Branch'], name: 'Riverside Branch', value: 0.2 },
  ]);
  const order_count_details = { order_counts_per_interval_per_garage: {}, order_counts_per_garage_per_interval: {} };
  const next = mapCharts({ order_count_details }, { ...outlets, selected: ['2'] }, first);
  expect(next.byDate).toEqual(first.byDate);
  expect(next.byOutlet.income).toEqual(first.byOutlet.income);
  // there was no order at the only selected outlet
  expect(next.byOutlet.orderCount).toEqual([{ label: 'Riverside Branch', name: 'Riverside Branch', value: 0 }]);
});
