import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { defineRecord, text } from './records';
import { Store } from './store';

const Note = defineRecord('note', 'note_id', { words: text });

test('a transaction that fails because the disk is full stores nothing, and the next one works', () => {
  const store = new Store(':memory:');
  store['db'].exec('pragma max_page_count = 50');
  const write = (notes: number) =>
    store.inTransaction(() => Array.from({ length: notes }, () => store.add(Note, { words: 'x'.repeat(9000) })));
  expect(() => write(30)).toThrow('full');
  expect([...store.indexEntries(Note)]).toEqual([]);
  write(1);
  expect(store.all(Note)).toHaveLength(1);
});

test('the terminal shows a message only when data of an earlier version is being prepared', () => {
  const file = join(mkdtempSync(join(tmpdir(), 'velmora-')), 'test.db');
  const lines: string[] = [];
  const open = (work: (store: Store) => unknown) => {
    const store = new Store(file, { print: (line) => lines.push(line) });
    work(store);
    store.close();
    return lines.length;
  };
  expect(open((store) => store.add(Note, { words: 'Old' }))).toBe(0);
  expect(open((store) => store['db'].exec('drop index record_user_id'))).toBe(0);
  expect(open(() => undefined)).toBe(1);
  expect(open(() => undefined)).toBe(1);
});
