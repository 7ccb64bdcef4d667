import { signal } from '@angular/core';
import type { StorageService } from '#core/session/session';
import type { Counts } from './counts';

declare module '#core/session/session' {
  interface Stored {
    /** Counts that aren't saved yet, by audit id. */
    DRAFT_AUDIT_COUNTS: Record<number, Counts>;
  }
}

/**
 * Counts that aren't saved yet. They are stored on the device with every key press, because users between the shelves may lose the
 * connection, and browsers on phones may unload the page.
 */
export class AuditCounts {
  private readonly current = signal<Counts>({});
  readonly unsaved = this.current.asReadonly();

  constructor(
    private readonly storage: StorageService,
    private readonly auditId: number,
  ) {
    this.current.set(this.kept[auditId] ?? {});
  }

  /**
   * Applies the change to the copy on the device, too. The copy isn't replaced by the counts of this page, because another window may be
   * open for the same audit.
   */
  change(next: (counts: Counts) => Counts): void {
    this.current.update(next);
    const { [this.auditId]: counts = {}, ...others } = this.kept;
    const changed = next(counts);
    try {
      this.storage.set('DRAFT_AUDIT_COUNTS', Object.keys(changed).length ? { ...others, [this.auditId]: changed } : others);
    } catch {
      // if the browser's storage is full, only the copy is missing
    }
  }

  private get kept(): Record<number, Counts> {
    return this.storage.get('DRAFT_AUDIT_COUNTS') ?? {};
  }
}
