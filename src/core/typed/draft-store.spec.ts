import { beforeEach, expect, it, vi } from 'vitest';
import type { Stored, StorageService } from '#core/session/session';
import { DraftStore } from './draft-store';

let kept: Record<string, unknown>;
let room: number;
beforeEach(() => {
  kept = {};
  room = Infinity;
});
const storage = {
  get: (key: keyof Stored) => kept[key] ?? null,
  set(key: keyof Stored, value: unknown) {
    if (JSON.stringify(value).length > room) throw new DOMException('No room', 'QuotaExceededError');
    kept[key] = value;
  },
} as unknown as StorageService;

/** The store as the page of this visit creates it, also after a reload. */
function visit(name: string) {
  vi.stubGlobal('location', { pathname: `/create-repair-order/${name}` });
  return new DraftStore<null, object>(storage, 'ORDER_TEMP_DATA');
}
const touched = (open: object) => ({ view: null, open, isTouched: true });

it.each([
  ['a visit', { at: '/create-customer/old', ...touched({ name: 'Asha' }) }, { name: 'Asha' }],
  ['an order', { cart: { rows: 2 }, uuid: 'first' }, { cart: { rows: 2 }, uuid: 'first' }],
])('offers the draft of %s that an earlier version has stored', (_, previous, input) => {
  kept = { ORDER_TEMP_DATA: previous };
  expect(visit('new').offers[0]?.left).toEqual(input);
  visit('new').set(touched({ name: 'Ravi' }));
  expect(visit('next').offers[0]?.left).toEqual({ name: 'Ravi' });
  visit('new').set(null);
  expect(visit('next').offers[0]?.left).toEqual(input);
});

it('keeps the draft of each visit until it is saved, even if another visit declines or continues it', () => {
  visit('one').set(touched({ uuid: 'first' }));
  const two = visit('two');
  two.resume(two.offers[0]!.name);
  two.set(touched({ uuid: 'second' }));
  visit('three').stopOffering(visit('three').offers[0]!.name);
  expect(visit('three').offers).toEqual([]);
  expect([visit('one').previous?.open, visit('two').previous?.open]).toEqual([{ uuid: 'first' }, { uuid: 'second' }]);
  visit('estimate').end((order) => 'uuid' in order && order.uuid === 'first');
  expect([visit('one').previous, visit('two').previous?.open]).toEqual([null, { uuid: 'second' }]);
});

it('keeps a declined draft for its own window, however many visits are finished or stay empty', () => {
  visit('one').set(touched({ uuid: 'first' }));
  visit('two').stopOffering(visit('two').offers[0]!.name);
  for (const name of ['a', 'b', 'c', 'd', 'e', 'f']) {
    visit(name).set({ view: null, isTouched: false });
    visit(`${name}2`).set(null);
  }
  expect(visit('one').previous?.open).toEqual({ uuid: 'first' });
});

it('deletes drafts that are no longer offered if the storage is full', () => {
  visit('one').set(touched({ picture: 'x'.repeat(400) }));
  visit('two').stopOffering(visit('two').offers[0]!.name);
  room = 600;
  visit('three').set(touched({ picture: 'y'.repeat(400) }));
  expect(visit('one').previous).toBeUndefined();
  expect(visit('three').previous).toBeDefined();
});

it('stores no draft after another user has signed in', () => {
  kept = { DRAFT_OWNER: '1/1' };
  const page = visit('one');
  kept = { DRAFT_OWNER: '2/1' };
  page.set(touched({ name: 'Asha' }));
  expect(kept).toEqual({ DRAFT_OWNER: '2/1' });
});
