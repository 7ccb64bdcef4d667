import { Injectable } from '@angular/core';
import { SmallDatabase } from './database';
import { atMost3s } from './timeout';
import type { AuthInfo, Country, Currency, Garage, GarageUser, Language } from './records';

/** What the store holds, by key. Areas add the drafts that they keep. */
export interface Stored {
  AUTH_INFO: AuthInfo;
  GARAGE_INFO: Garage;
  GARAGE_USER_INFO: GarageUser;
  SYSTEM_COUNTRY: Country;
  SYSTEM_CURRENCY: Currency;
  SYSTEM_LANGUAGE: Language;
  VIEW_TYPE: 'WEB' | 'MOBILE';
  NEW_GARAGE: boolean;
  /** Left by the install-attribution kit of a phone, as JSON text. */
  ATTRIBUTION: string;
  /** User and garage that the drafts belong to. */
  DRAFT_OWNER: string;
  /** What the same user was writing in other garages, by owner. */
  DRAFT_ELSEWHERE: Record<string, Partial<Stored>>;
}
export type StoredKey = keyof Stored;

const PREFIX = 'vm.';
const DRAFT = /^(ORDER_TEMP_DATA|DRAFT_.+)$/;
/** Stands from the end of a session to the next: the copy goes a moment later, and whoever leaves the page at once would be signed in again. */
const ENDED = 'vm-ended';

/**
 * The session in two layers: the browser's local storage, read at once, and a copy in a small database, which survives when a
 * phone clears the former.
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

  /** The garage that the user works in. Only pages that open without one have to use `get('GARAGE_INFO')`, which may be null. */
  get garage(): Garage {
    return this.get('GARAGE_INFO')!;
  }

  /** The copy is written in the background; `stored` tells when it is there. Throws when the browser's storage is full. */
  set<K extends StoredKey>(key: K, value: Stored[K]): { stored: Promise<unknown> } {
    localStorage.setItem(PREFIX + key, JSON.stringify(value));
    if (key === 'AUTH_INFO') localStorage.removeItem(ENDED);
    return { stored: this.copy((database) => database.set(key, value)) };
  }

  remove(key: StoredKey): void {
    localStorage.removeItem(PREFIX + key);
    void this.copy((database) => database.remove(key));
  }

  /** Ends the session. What the user was writing stays until somebody else signs in, and the language that the app goes on speaking. */
  clearAll(): void {
    for (const key of this.keys()) if (!DRAFT.test(key) && key !== 'SYSTEM_LANGUAGE') this.remove(key);
    localStorage.setItem(ENDED, '');
  }

  /** Who works where: drafts and the entries of the browser's history belong to them. */
  get owner(): string {
    return `${this.get('GARAGE_USER_INFO')?.user_id ?? ''}/${this.get('GARAGE_INFO')?.garage_id ?? ''}`;
  }

  /** A person's drafts wait for their garage. They go when somebody else comes. */
  claimDrafts(): void {
    const { owner } = this;
    const previous = this.get('DRAFT_OWNER');
    if (previous === owner) return;
    const [person, garage] = (previous ?? '').split('/');
    const isSamePerson = !!previous && owner.startsWith(`${person}/`);
    const elsewhere = (isSamePerson && this.get('DRAFT_ELSEWHERE')) || {};
    if (previous) {
      const drafts = this.keys().filter((key) => DRAFT.test(key));
      const kept = drafts.filter((key) => !['DRAFT_OWNER', 'DRAFT_ELSEWHERE'].includes(key)).map((key) => [key, this.get(key)]);
      for (const key of drafts) this.remove(key);
      // before there was a garage, it was the garage that somebody wrote about
      if (isSamePerson && kept.length && garage) elsewhere[previous] = Object.fromEntries(kept) as Partial<Stored>;
    }
    const { [owner]: own = {}, ...others } = elsewhere;
    for (const [key, draft] of Object.entries(own)) this.set(key as StoredKey, draft as never);
    if (Object.keys(others).length) this.set('DRAFT_ELSEWHERE', others);
    this.set('DRAFT_OWNER', owner);
  }

  /** Takes over from the database what the local storage has lost. Nothing is waited for while a session is at hand. */
  async restore(): Promise<void> {
    if (this.get('AUTH_INFO')) return;
    await this.copy(async (database) => {
      const hasEnded = localStorage.getItem(ENDED) !== null;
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

  /** A database that fails or doesn't answer costs the copy, never the action. */
  private copy(work: (database: SmallDatabase) => Promise<unknown>): Promise<unknown> {
    return atMost3s(work(this.database).catch(() => undefined));
  }
}
