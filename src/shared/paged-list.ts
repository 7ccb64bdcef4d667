import { toSearchable } from '#core/words/text';
import { computed, effect, type Signal, signal, untracked } from '@angular/core';
import { ReportedError } from '#core/backend/busy';

export interface ListPage<T> {
  rows: T[];
  last: boolean;
  total?: number;
  /** The next page to load, if these rows are from more than one of the backend's pages. */
  next?: number;
}

interface ListOptions<T, Q> {
  /** Returns the query for the list. It is called once per `reload`, and all pages are loaded with the same query. */
  query?: () => Q;
  /**
   * The member that identifies a row. Needed if others may add or delete rows in the meantime, so that no row is shown twice or left out.
   */
  id?: keyof T & string;
}

/**
 * A list that is loaded page by page. Responses to a previous query are ignored, and a page that couldn't be loaded can be requested again.
 * `load` must use the query from its second argument, not from the search field, which may have changed before the next page is loaded.
 */
export class PagedList<T, Q = void> {
  private readonly loaded = signal<T[]>([]);
  private readonly state = signal<'idle' | 'loading' | 'failed'>('idle');
  private readonly ended = signal(true);
  private readonly count = signal<number | undefined>(undefined);
  private readonly wasRefused = signal(false);
  private next = 0;
  /** Loads a page for the current query. Replaced whenever the list is loaded again, so that late responses can be recognized. */
  private load = (page: number) => this.bindQuery()(page);
  private readonly bindQuery: () => (page: number) => Promise<ListPage<T>>;
  private readonly id?: string;

  readonly rows = this.loaded.asReadonly();
  /** The total number of rows, if the backend sends it. */
  readonly total = this.count.asReadonly();
  readonly loading = computed(() => this.state() === 'loading');
  readonly failed = computed(() => this.state() === 'failed');
  /** Whether the backend has refused the request. Otherwise there was no connection. */
  readonly refused = this.wasRefused.asReadonly();
  readonly empty = computed(() => this.state() === 'idle' && !this.loaded().length);
  readonly hasMore = computed(() => !this.ended());

  constructor(load: (page: number, query: Q) => Promise<ListPage<T>>, { query: getQuery, id }: ListOptions<T, Q> = {}) {
    this.id = id;
    this.bindQuery = () => {
      const currentQuery = getQuery?.() as Q;
      return (page) => load(page, currentQuery);
    };
  }

  /** Loads the list again from the first page. With `keepRows`, the previous rows are shown until then. */
  reload({ keepRows = false } = {}): Promise<void> {
    this.next = 0;
    this.load = this.bindQuery();
    if (!keepRows) {
      this.loaded.set([]);
      this.count.set(undefined);
    }
    return this.loadNext();
  }

  /** Removes the rows and ignores pending responses. */
  clear(): void {
    this.load = this.bindQuery();
    this.loaded.set([]);
    this.ended.set(true);
    this.state.set('idle');
  }

  /** Loads the next page, or the one that failed. */
  async more(): Promise<void> {
    if (!this.loading() && (this.hasMore() || this.failed())) await this.loadNext();
  }

  /**
   * Reloads all pages that were loaded so far, because other pages of the app may have changed the data. The previous rows are shown until
   * then, so that the user's scroll position is kept. Returns whether it succeeded.
   */
  async refresh(): Promise<boolean> {
    if (!this.next) return false;
    const load = (this.load = this.bindQuery());
    const rows: T[] = [];
    let page = 0;
    let listPage: ListPage<T>;
    this.state.set('loading');
    try {
      do {
        listPage = await load(page);
        rows.push(...listPage.rows);
        page = listPage.next ?? page + 1;
      } while (page < this.next && !listPage.last);
      if (load !== this.load) return false;
      this.loaded.set(this.id ? [...new Map(rows.map((row) => [row[this.id as keyof T], row])).values()] : rows);
      this.count.set(listPage.total);
      this.ended.set(listPage.last);
      this.next = page;
      return true;
    } catch (error) {
      if (!(error instanceof ReportedError)) throw error;
      return false;
    } finally {
      if (load === this.load) this.state.set('idle');
    }
  }

  /** Changes or removes rows without loading the list again. */
  replace(matches: (row: T) => boolean, change: (row: T) => T | undefined): void {
    this.loaded.update((rows) => rows.flatMap((row) => (matches(row) ? (change(row) ?? []) : row)));
  }

  /**
   * Adds a row that the user has just created, even if it doesn't match the query. Reloads the list if it is loading, because that response
   * may not include the row.
   */
  addFirst(row: T): void {
    this.loaded.update((rows) => [row, ...rows]);
    if (this.loading()) void this.reload({ keepRows: true });
  }

  private async loadNext(): Promise<void> {
    const { load, next } = this;
    this.state.set('loading');
    try {
      const { rows, last, total, next: following = next + 1 } = await load(next);
      const shiftedRows = this.id && total !== undefined && total < (this.count() ?? 0) ? await this.readShiftedRows(next - 1, load) : [];
      if (load !== this.load) return;
      this.loaded.update((before) => (next ? [...this.updated(before, rows), ...shiftedRows, ...this.newRows(rows)] : rows));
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

  /** Replaces rows that were loaded again. */
  private updated(before: T[], rows: T[]): T[] {
    const id = this.id as keyof T | undefined;
    if (!id) return before;
    const latest = new Map(rows.map((row) => [row[id], row]));
    return before.map((row) => latest.get(row[id]) ?? row);
  }

  private newRows(rows: T[]): T[] {
    const id = this.id as keyof T | undefined;
    if (!id) return rows;
    const existing = new Set(this.loaded().map((row) => row[id]));
    return rows.filter((row) => !existing.has(row[id]));
  }

  /**
   * If others delete rows, later rows move to pages that were already loaded. These pages are loaded again. Example: after the first 20
   * rows were loaded, a colleague deletes the 5th. The 21st row is now on the first page, and the second page starts with the 22nd.
   */
  private async readShiftedRows(page: number, load: typeof this.load): Promise<T[]> {
    const rows = page < 0 ? [] : this.newRows((await load(page)).rows);
    return rows.length ? [...(await this.readShiftedRows(page - 1, load)), ...rows] : [];
  }
}

/** Creates a list that is loaded immediately, and again whenever its query changes. Must be called in an injection context. */
export function reloadingList<T, Q>(
  query: () => Q,
  load: (page: number, query: Q) => Promise<ListPage<T>>,
  id?: keyof T & string,
): PagedList<T, Q> {
  const list = new PagedList(load, { query, id });
  effect(() => {
    query();
    untracked(() => void list.reload());
  });
  return list;
}

/** Creates a list that is loaded with a single request. */
export const singlePageList = <T>(load: () => Promise<T[]>) => new PagedList(async () => ({ rows: await load(), last: true }));

/**
 * Returns the function that prepares texts for comparison. If the query contains a digit, spaces, dashes and "#" are ignored, because
 * numbers, plates and names such as "F-150" are written in different ways.
 */
const comparable = (query: string) =>
  /\d/.test(toSearchable(query))
    ? (text: string) => toSearchable(text).replace(/[^\S\n]|#|\p{Pd}/gu, '')
    : (text: string) => toSearchable(text.trim());

/** Searches a list in the browser. */
export function searchRows<T>(rows: T[], query: string, textOf: (row: T) => string): T[] {
  const compared = comparable(query);
  const part = compared(query);
  return part ? rows.filter((row) => compared(String(textOf(row) ?? '')).includes(part)) : rows;
}

const containsWhole = (text: string, part: string) =>
  text.split(part).some((before, at, pieces) => at + 1 < pieces.length && !/\d$/.test(before) && !/^\d/.test(pieces[at + 1]!));

/**
 * Searches a list in the browser while it is only partly loaded. `goesOn` is true as long as no loaded row really matches: 570 contains
 * 57, for example, but is another number. The list then loads more by itself, without its button.
 */
export function searchList<T>(list: PagedList<T, unknown>, query: Signal<string>, textOf: (row: T) => string) {
  const shown = computed(() => searchRows(list.rows(), query(), textOf));
  const loadsMore = computed(() => {
    const compared = comparable(query());
    const part = compared(query());
    return !!part && !shown().some((row) => containsWhole(compared(textOf(row)), part));
  });
  return { shown, goesOn: loadsMore };
}
