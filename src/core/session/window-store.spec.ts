import { expect, it, vi } from 'vitest';
import { windowStore } from './window-store';

it('returns the latest value even if the storage is full, and never an older one after a reload', () => {
  const stored = new Map<string, string>();
  let isFull = false;
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    removeItem: (key: string) => stored.delete(key),
    setItem(key: string, value: string) {
      if (isFull) throw new DOMException('No room', 'QuotaExceededError');
      stored.set(key, value);
    },
  });
  windowStore.setItem('keys', 'first');
  isFull = true;
  windowStore.setItem('keys', 'second');
  expect([windowStore.getItem('keys'), stored.get('keys')]).toEqual(['second', undefined]);
  isFull = false;
  windowStore.setItem('keys', 'third');
  expect([windowStore.getItem('keys'), stored.get('keys')]).toEqual(['third', 'third']);
  windowStore.removeItem('keys');
  expect(windowStore.getItem('keys')).toBeNull();
});
