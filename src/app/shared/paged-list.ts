import { computed, signal } from '@angular/core';
import { ReportedError } from '../core/busy';

export interface ListPage<T> {
  rows: T[];
  last: boolean;
  total?: number;
}

/**
 * The rows of a list that grows page by page. The page index moves when the answer is there, an answer to a former question is
 * dropped, and a page that failed can be asked for again. Where others add and take out rows meanwhile, it is told by which
 * member they are known: then none is shown twice, and none is left out.
 */
export class PagedList<T> {
  private readonly loaded = signal<T[]>([]);
  private readonly state = signal<'idle' | 'loading' | 'failed'>('idle');
  private readonly ended = signal(true);
  private readonly count = signal<number | undefined>(undefined);
  private next = 0;
  private question = 0;

  readonly rows = this.loaded.asReadonly();
  /** How many there are in all, when the backend says so. */
  readonly total = this.count.asReadonly();
  readonly loading = computed(() => this.state() === 'loading');
  readonly failed = computed(() => this.state() === 'failed');
  readonly empty = computed(() => this.state() === 'idle' && !this.loaded().length);
  readonly hasMore = computed(() => !this.ended());

  private readonly id?: string;

  constructor(
    private readonly load: (page: number) => Promise<ListPage<T>>,
    id?: keyof T & string,
  ) {
    this.id = id;
  }

  /** Asks anew from the first page. The rows stay until the answer is there, unless the question is another one. */
  reload({ keepRows = false } = {}): Promise<void> {
    this.next = 0;
    this.question++;
    if (!keepRows) {
      this.loaded.set([]);
      this.count.set(undefined);
    }
    return this.ask();
  }

  /** Drops the rows and whatever answer is still on its way. */
  clear(): void {
    this.question++;
    this.loaded.set([]);
    this.ended.set(true);
    this.state.set('idle');
  }

  /** The next page, or the failed one once more. */
  async more(): Promise<void> {
    if (!this.loading() && (this.hasMore() || this.failed())) await this.ask();
  }

  /** Changes a row in place, so that a list needn't load again for it. */
  replace(is: (row: T) => boolean, change: (row: T) => T | undefined): void {
    this.loaded.update((rows) => rows.flatMap((row) => (is(row) ? (change(row) ?? []) : row)));
  }

  private async ask(): Promise<void> {
    const { question, next } = this;
    this.state.set('loading');
    try {
      const { rows, last, total } = await this.load(next);
      const drawnBack = this.id && total !== undefined && total < (this.count() ?? 0) ? await this.unreadUpTo(next - 1) : [];
      if (question !== this.question) return;
      this.loaded.update((before) => (next ? [...before, ...drawnBack, ...this.unread(rows)] : rows));
      this.count.set(total);
      this.ended.set(last);
      this.next = next + 1;
      this.state.set('idle');
    } catch (error) {
      if (question === this.question) this.state.set('failed');
      if (!(error instanceof ReportedError)) throw error;
    }
  }

  private unread(rows: T[]): T[] {
    const id = this.id as keyof T | undefined;
    if (!id) return rows;
    const known = new Set(this.loaded().map((row) => row[id]));
    return rows.filter((row) => !known.has(row[id]));
  }

  /** Each row that others took out drew those behind it back, the first of them to a page that was read before. */
  private async unreadUpTo(page: number): Promise<T[]> {
    const rows = page < 0 ? [] : this.unread((await this.load(page)).rows);
    return rows.length ? [...(await this.unreadUpTo(page - 1)), ...rows] : [];
  }
}
