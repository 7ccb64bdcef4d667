import { beforeEach, expect, it, vi } from 'vitest';
import { StorageService } from './session';

/** The copy in the browser's database. Nothing can be removed from it once the page is closed. */
const { copy, page } = vi.hoisted(() => ({ copy: new Map<string, unknown>(), page: { isLeft: false } }));
vi.mock('./database', () => ({
  SmallDatabase: class {
    set = (key: string, value: unknown) => Promise.resolve(copy.set(key, value));
    remove = (key: string) => Promise.resolve(page.isLeft || copy.delete(key));
    entries = () => Promise.resolve([...copy]);
  },
}));

const storage = new StorageService();
beforeEach(() => {
  const methods = {
    getItem: (key: string) => store[key] ?? null,
    setItem: (key: string, value: string) => (store[key] = value),
    removeItem: (key: string) => delete store[key],
  };
  // in browsers, the stored keys are the object's own keys, and the methods are inherited
  const store: Record<string, string> = Object.create(methods) as Record<string, string>;
  vi.stubGlobal('localStorage', store);
});

function enter(user_id: number, garage_id: number | undefined): void {
  storage.set('GARAGE_USER_INFO', { user_id });
  storage.set('GARAGE_INFO', { garage_id } as never);
  storage.claimDrafts();
}
const counts = (quantity: number) => ({ 7: { 1: quantity } }) as never;

it("a user's drafts are kept for each garage, even after signing out", () => {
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

it('drafts are deleted when another user signs in', () => {
  enter(5, 1);
  storage.set('DRAFT_AUDIT_COUNTS' as never, counts(3));
  enter(5, 2);
  enter(6, 1);
  expect(storage.get('DRAFT_AUDIT_COUNTS' as never)).toBeNull();
  enter(5, 1);
  expect(storage.get('DRAFT_AUDIT_COUNTS' as never)).toBeNull();
});

it('drafts from before the registration of a garage are deleted afterwards', () => {
  enter(5, undefined);
  storage.set('DRAFT_AUDIT_COUNTS' as never, counts(3));
  enter(5, 1);
  enter(5, undefined);
  expect(storage.get('DRAFT_AUDIT_COUNTS' as never)).toBeNull();
});

it('restores the session after a phone has cleared the storage, but not after signing out and closing the page at once', async () => {
  const signIn = () => storage.set('AUTH_INFO', { access_token: 'mine' } as never);
  signIn();
  page.isLeft = true;
  storage.clearAll();
  page.isLeft = false;
  await storage.restore();
  expect([storage.get('AUTH_INFO'), copy.has('AUTH_INFO')]).toEqual([null, false]);

  signIn();
  for (const key of Object.keys(localStorage)) localStorage.removeItem(key);
  await storage.restore();
  expect(storage.get('AUTH_INFO')).toEqual({ access_token: 'mine' });
});
