import { signal } from '@angular/core';
import type { StorageService } from '#core/session/session';
import type { Counts } from './counts';

declare module '#core/session/session' {
  interface Stored {
    /** By audit: what was counted and isn't stored yet. */
    DRAFT_AUDIT_COUNTS: Record<number, Counts>;
  }
}

/**
 * Counts that wait to be stored. They are on the device from the first key press: whoever stands between the shelves loses the
 * connection, and the phone's browser drops the page.
 */
export class AuditCounts {
  private readonly held = signal<Counts>({});
  readonly waiting = this.held.asReadonly();

  constructor(
    private readonly storage: StorageService,
    private readonly auditId: number,
  ) {
    this.held.set(this.kept[auditId] ?? {});
  }

  /** Changes the copy on the device in the same way. It isn't replaced by what this page holds: another window may count the same audit. */
  change(next: (counts: Counts) => Counts): void {
    this.held.update(next);
    const { [this.auditId]: counts = {}, ...others } = this.kept;
    const changed = next(counts);
    try {
      this.storage.set('DRAFT_AUDIT_COUNTS', Object.keys(changed).length ? { ...others, [this.auditId]: changed } : others);
    } catch {
      // a full store costs the copy, not the count
    }
  }

  private get kept(): Record<number, Counts> {
    return this.storage.get('DRAFT_AUDIT_COUNTS') ?? {};
  }
}
