/*
 * Checks that rows are sorted by text or number in both directions, with empty values last.
 */
import { expect, it } from 'vitest';
import { type Columns, sortRows } from './columns';

interface Part {
  name: string;
  stock?: number | null;
}
const columns: Columns<Part> = {
  name: { label: 'Name', value: ({ name }) => name },
  stock: { label: 'Stock', value: ({ stock }) => stock },
};
/**
 * Names differ in case and contain numbers: 9 must come before 10. Without a stock, "bolt 9" and
 * "Clip" keep their order in both directions.
 */
const parts: Part[] = [{ name: 'Bolt 10', stock: 9 }, { name: 'bolt 9' }, { name: 'Axle', stock: 10 }, { name: 'Clip', stock: null }];

it.each([
  ['name', false, 'Axle, bolt 9, Bolt 10, Clip'],
  ['name', true, 'Clip, Bolt 10, bolt 9, Axle'],
  ['stock', false, 'Bolt 10, Axle, bolt 9, Clip'],
  ['stock', true, 'Axle, Bolt 10, bolt 9, Clip'],
])('sorts by %s, descending: %s', (by, descending, expected) => {
  const sorted = sortRows(parts, columns, { by, descending });
  expect(sorted.map(({ name }) => name).join(', ')).toBe(expected);
});
