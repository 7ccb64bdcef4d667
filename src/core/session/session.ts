import { Injectable } from '@angular/core';
import { SmallDatabase } from './database';
import { limitTo3Seconds } from './timeout';
import type { AuthInfo, Country, Currency, Garage, GarageUser, Language } from './records';

/** The stored values by key. Other files add the drafts that they store. */
export interface Stored {
  AUTH_INFO: AuthInfo;
  GARAGE_INFO: Garage;
  GARAGE_USER_INFO: GarageUser;
  SYSTEM_COUNTRY: Country;
  SYSTEM_CURRENCY: Currency;
  SYSTEM_LANGUAGE: Language;
  VIEW_TYPE: 'WEB' | 'MOBILE';
  NEW_GARAGE: boolean;
  /** Stored as JSON by the SDK of a phone's app shell that tells which advertisement led to the installation. */
  ATTRIBUTION: string;
  /** The user and garage that the drafts belong to. */
  DRAFT_OWNER: string;
  /** The same user's drafts in other garages, by owner. */
  DRAFT_ELSEWHERE: Record<string, Partial<Stored>>;
}
export type StoredKey = keyof Stored;

const PREFIX = 'vm.';
const DRAFT_KEY = /^(ORDER_TEMP_DATA|DRAFT_.+)$/;
/**
 * Set between two sessions. The database is cleared a moment later than the local storage. If the page is closed in between, the user would
 * otherwise be signed in again.
 */
const SESSION_ENDED_KEY = 'vm-ended';

/**
 * Stores the session in the browser's local storage, which is read synchronously, and a copy in a small database. The copy remains if a
 * phone clears the local storage.
 */
@Injectable({ providedIn: 'root' })
export class StorageService {
  private readonly database = new SmallDatabase('__vmdb');

  get<K extends StoredKey>(key: K): Stored[K] | null {
    try {
      return JSON.parse(localStorage.getItem(PREFIX + key) ?? 'null') as Stored[K] | null;
    } catch {
      return null;
    }
  }

  /** The current garage. Pages that can be opened without a garage must use `get('GARAGE_INFO')`, which may be null. */
  get garage(): Garage {
    return this.get('GARAGE_INFO')!;
  }

  /** `stored` resolves when the copy in the database is written. Throws if the browser's storage is full. */
  set<K extends StoredKey>(key: K, value: Stored[K]): { stored: Promise<unknown> } {
    localStorage.setItem(PREFIX + key, JSON.stringify(value));
    if (key === 'AUTH_INFO') localStorage.removeItem(SESSION_ENDED_KEY);
    return { stored: this.copy((database) => database.set(key, value)) };
  }

  remove(key: StoredKey): void {
    localStorage.removeItem(PREFIX + key);
    void this.copy((database) => database.remove(key));
  }

  /** Ends the session. Drafts are kept until another user signs in, and so is the app's language. */
  clearAll(): void {
    for (const key of this.keys()) if (!DRAFT_KEY.test(key) && key !== 'SYSTEM_LANGUAGE') this.remove(key);
    localStorage.setItem(SESSION_ENDED_KEY, '');
  }

  /** The user and garage, as "7/3". Drafts and entries of the browser's history belong to them. */
  get owner(): string {
    return `${this.get('GARAGE_USER_INFO')?.user_id ?? ''}/${this.get('GARAGE_INFO')?.garage_id ?? ''}`;
  }

  /**
   * Called after signing in or changing the garage. Stores the user's drafts of the previous garage, restores those of the current one, and
   * deletes those of other users.
   */
  claimDrafts(): void {
    const { owner } = this;
    const previous = this.get('DRAFT_OWNER');
    if (previous === owner) return;
    const [person, garage] = (previous ?? '').split('/');
    const isSamePerson = !!previous && owner.startsWith(`${person}/`);
    const elsewhere = (isSamePerson && this.get('DRAFT_ELSEWHERE')) || {};
    if (previous) {
      const drafts = this.keys().filter((key) => DRAFT_KEY.test(key));
      const kept = drafts.filter((key) => !['DRAFT_OWNER', 'DRAFT_ELSEWHERE'].includes(key)).map((key) => [key, this.get(key)]);
      for (const key of drafts) this.remove(key);
      // without a garage, the drafts were about the garage that the user was registering
      if (isSamePerson && kept.length && garage) elsewhere[previous] = Object.fromEntries(kept) as Partial<Stored>;
    }
    const { [owner]: drafts = {}, ...others } = elsewhere;
    for (const [key, draft] of Object.entries(drafts)) this.set(key as StoredKey, draft as never);
    if (Object.keys(others).length) this.set('DRAFT_ELSEWHERE', others);
    this.set('DRAFT_OWNER', owner);
  }

  /** Restores what the local storage has lost from the database. Returns immediately if there is a session. */
  async restore(): Promise<void> {
    if (this.get('AUTH_INFO')) return;
    await this.copy(async (database) => {
      const hasEnded = localStorage.getItem(SESSION_ENDED_KEY) !== null;
      for (const [key, value] of await database.entries()) {
        if (localStorage.getItem(PREFIX + key) !== null) continue;
        if (hasEnded) await database.remove(key);
        else localStorage.setItem(PREFIX + key, JSON.stringify(value));
      }
    });
  }

  private keys(): StoredKey[] {
    return Object.keys(localStorage)
      .filter((key) => key.startsWith(PREFIX))
      .map((key) => key.slice(PREFIX.length) as StoredKey);
  }

  /** If the database fails or doesn't respond, only the copy is lost. */
  private copy(work: (database: SmallDatabase) => Promise<unknown>): Promise<unknown> {
    return limitTo3Seconds(work(this.database).catch(() => undefined));
  }
}
