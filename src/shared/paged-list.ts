import { bare } from '#core/words/text';
import { computed, effect, type Signal, signal, untracked } from '@angular/core';
import { ReportedError } from '#core/backend/busy';

export interface ListPage<T> {
  rows: T[];
  last: boolean;
  total?: number;
  /** The page where the list goes on, if these rows took more than one of the backend's pages. */
  next?: number;
}

interface ReportQuery<T, Q> {
  /** What the list is asked for: taken when it is asked, and kept for all its pages. */
  question?: () => Q;
  /** The member by which rows are known, for lists that others add to and take from meanwhile: then none is shown twice or left out. */
  id?: keyof T & string;
}

/**
 * The rows of a list that grows page by page. The page index moves when the answer is there, an answer to a former question is
 * dropped, and a page that failed can be asked for again. `load` reads what it searches for from its second argument, never from
 * the screen: that may hold another question by the time of the next page.
 */
export class PagedList<T, Q = void> {
  private readonly loaded = signal<T[]>([]);
  private readonly state = signal<'idle' | 'loading' | 'failed'>('idle');
  private readonly ended = signal(true);
  private readonly count = signal<number | undefined>(undefined);
  private readonly wasRefused = signal(false);
  private next = 0;
  /** Loads pages that answer the present question. Another function stands here once the list is asked anew: a late answer is known by that. */
  private load = (page: number) => this.take()(page);
  private readonly take: () => (page: number) => Promise<ListPage<T>>;
  private readonly id?: string;

  readonly rows = this.loaded.asReadonly();
  /** How many there are in all, when the backend says so. */
  readonly total = this.count.asReadonly();
  readonly loading = computed(() => this.state() === 'loading');
  readonly failed = computed(() => this.state() === 'failed');
  /** The failure was the backend's, not the connection's. */
  readonly refused = this.wasRefused.asReadonly();
  readonly empty = computed(() => this.state() === 'idle' && !this.loaded().length);
  readonly hasMore = computed(() => !this.ended());

  constructor(load: (page: number, question: Q) => Promise<ListPage<T>>, { question, id }: ReportQuery<T, Q> = {}) {
    this.id = id;
    this.take = () => {
      const requested = question?.() as Q;
      return (page) => load(page, requested);
    };
  }

  /** Asks anew from the first page. The rows stay until the answer is there, unless the question is another one. */
  reload({ keepRows = false } = {}): Promise<void> {
    this.next = 0;
    this.load = this.take();
    if (!keepRows) {
      this.loaded.set([]);
      this.count.set(undefined);
    }
    return this.ask();
  }

  /** Drops the rows and whatever answer is still on its way. */
  clear(): void {
    this.load = this.take();
    this.loaded.set([]);
    this.ended.set(true);
    this.state.set('idle');
  }

  /** The next page, or the failed one once more. */
  async more(): Promise<void> {
    if (!this.loading() && (this.hasMore() || this.failed())) await this.ask();
  }

  /**
   * Asks anew for all that was read so far, once other pages may have changed it. The rows stand until all answers are there, so that
   * nobody loses their place. False when they couldn't be had.
   */
  async refresh(): Promise<boolean> {
    if (!this.next) return false;
    const load = (this.load = this.take());
    const rows: T[] = [];
    let page = 0;
    let answer: ListPage<T>;
    this.state.set('loading');
    try {
      do {
        answer = await load(page);
        rows.push(...answer.rows);
        page = answer.next ?? page + 1;
      } while (page < this.next && !answer.last);
      if (load !== this.load) return false;
      this.loaded.set(this.id ? [...new Map(rows.map((row) => [row[this.id as keyof T], row])).values()] : rows);
      this.count.set(answer.total);
      this.ended.set(answer.last);
      this.next = page;
      return true;
    } catch (error) {
      if (!(error instanceof ReportedError)) throw error;
      return false;
    } finally {
      if (load === this.load) this.state.set('idle');
    }
  }

  /** Changes a row in place, so that a list needn't load again for it. */
  replace(is: (row: T) => boolean, change: (row: T) => T | undefined): void {
    this.loaded.update((rows) => rows.flatMap((row) => (is(row) ? (change(row) ?? []) : row)));
  }

  /** A row that was made here, whatever the list is asked for. An answer that is still on its way may lack it. */
  addFirst(row: T): void {
    this.loaded.update((rows) => [row, ...rows]);
    if (this.loading()) void this.reload({ keepRows: true });
  }

  private async ask(): Promise<void> {
    const { load, next } = this;
    this.state.set('loading');
    try {
      const { rows, last, total, next: following = next + 1 } = await load(next);
      const drawnBack = this.id && total !== undefined && total < (this.count() ?? 0) ? await this.unreadUpTo(next - 1, load) : [];
      if (load !== this.load) return;
      this.loaded.update((before) => (next ? [...this.renewed(before, rows), ...drawnBack, ...this.unread(rows)] : rows));
      this.count.set(total);
      this.ended.set(last);
      this.next = following;
      this.state.set('idle');
    } catch (error) {
      if (load === this.load) {
        this.state.set('failed');
        this.wasRefused.set(error instanceof ReportedError && error.status > 0);
      }
      if (!(error instanceof ReportedError)) throw error;
    }
  }

  /** Rows that come again are shown as they are now. */
  private renewed(before: T[], rows: T[]): T[] {
    const id = this.id as keyof T | undefined;
    if (!id) return before;
    const latest = new Map(rows.map((row) => [row[id], row]));
    return before.map((row) => latest.get(row[id]) ?? row);
  }

  private unread(rows: T[]): T[] {
    const id = this.id as keyof T | undefined;
    if (!id) return rows;
    const existing = new Set(this.loaded().map((row) => row[id]));
    return rows.filter((row) => !existing.has(row[id]));
  }

  /**
   * What others took out draws the rows behind it forward, the first of them to a page that was read before: these are read again. With 20 rows
   * on a page, somebody deletes the 5th after the first page was read: the 21st stands there by now, and the second page begins with the 22nd.
   */
  private async unreadUpTo(page: number, load: typeof this.load): Promise<T[]> {
    const rows = page < 0 ? [] : this.unread((await load(page)).rows);
    return rows.length ? [...(await this.unreadUpTo(page - 1, load)), ...rows] : [];
  }
}

/** A list that is loaded at once, and anew whenever its question changes. Must be called where a page is built. */
export function askedList<T, Q>(
  question: () => Q,
  load: (page: number, question: Q) => Promise<ListPage<T>>,
  id?: keyof T & string,
): PagedList<T, Q> {
  const list = new PagedList(load, { question, id });
  effect(() => {
    question();
    untracked(() => void list.reload());
  });
  return list;
}

/** A list that comes in one answer. */
export const wholeList = <T>(load: () => Promise<T[]>) => new PagedList(async () => ({ rows: await load(), last: true }));

/** How texts are compared with what is searched for. Numbers, plates and "F-150" are written with blanks, dashes and "#", and without. */
const comparable = (query: string) =>
  /\d/.test(bare(query)) ? (text: string) => bare(text).replace(/[^\S\n]|#|\p{Pd}/gu, '') : (text: string) => bare(text.trim());

/** The rows whose text holds what is searched for, for lists that are searched on the screen. */
export function matching<T>(rows: T[], query: string, textOf: (row: T) => string): T[] {
  const compared = comparable(query);
  const part = compared(query);
  return part ? rows.filter((row) => compared(String(textOf(row) ?? '')).includes(part)) : rows;
}

const isWhole = (text: string, part: string) =>
  text.split(part).some((before, at, pieces) => at + 1 < pieces.length && !/\d$/.test(before) && !/^\d/.test(pieces[at + 1]!));

/**
 * A list that is searched on the screen while more of it is to come. `goesOn`: nothing that was read is what is searched for, only like
 * it, as 570 is like 57. Then the list grows by itself, without its button.
 */
export function searchedList<T>(list: PagedList<T, unknown>, query: Signal<string>, textOf: (row: T) => string) {
  const shown = computed(() => matching(list.rows(), query(), textOf));
  const goesOn = computed(() => {
    const compared = comparable(query());
    const part = compared(query());
    return !!part && !shown().some((row) => isWhole(compared(textOf(row)), part));
  });
  return { shown, goesOn };
}
