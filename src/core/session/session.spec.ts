import { beforeEach, expect, it, vi } from 'vitest';
import { StorageService } from './session';

const storage = new StorageService();
beforeEach(() => {
  const methods = {
    getItem: (key: string) => store[key] ?? null,
    setItem: (key: string, value: string) => (store[key] = value),
    removeItem: (key: string) => delete store[key],
  };
  // its keys are those of the object, as a browser has it
  const store: Record<string, string> = Object.create(methods) as Record<string, string>;
  vi.stubGlobal('localStorage', store);
});

function enter(user_id: number, garage_id: number | undefined): void {
  storage.set('GARAGE_USER_INFO', { user_id });
  storage.set('GARAGE_INFO', { garage_id } as never);
  storage.claimDrafts();
}
const counts = (quantity: number) => ({ 7: { 1: quantity } }) as never;

it("a person's drafts wait for their garage, also while nobody is signed in", () => {
  enter(5, 1);
  storage.set('DRAFT_AUDIT_COUNTS' as never, counts(3));
  enter(5, 2);
  expect(storage.get('DRAFT_AUDIT_COUNTS' as never)).toBeNull();
  storage.set('DRAFT_AUDIT_COUNTS' as never, counts(4));
  storage.clearAll();
  enter(5, 1);
  expect(storage.get('DRAFT_AUDIT_COUNTS' as never)).toEqual(counts(3));
  enter(5, 2);
  expect(storage.get('DRAFT_AUDIT_COUNTS' as never)).toEqual(counts(4));
});

it('somebody else finds no draft, and neither does its writer once they were here', () => {
  enter(5, 1);
  storage.set('DRAFT_AUDIT_COUNTS' as never, counts(3));
  enter(5, 2);
  enter(6, 1);
  expect(storage.get('DRAFT_AUDIT_COUNTS' as never)).toBeNull();
  enter(5, 1);
  expect(storage.get('DRAFT_AUDIT_COUNTS' as never)).toBeNull();
});

it('what somebody wrote before they had a garage went into it', () => {
  enter(5, undefined);
  storage.set('DRAFT_AUDIT_COUNTS' as never, counts(3));
  enter(5, 1);
  enter(5, undefined);
  expect(storage.get('DRAFT_AUDIT_COUNTS' as never)).toBeNull();
});
