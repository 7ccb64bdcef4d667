import { InjectionToken, type Type } from '@angular/core';

/** The parameters of each page. Every area adds its own in its `pages.ts`. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageParams {}
export type PageKey = keyof PageParams;

export type NeededThing =
  | 'audit'
  | 'bay'
  | 'checklist'
  | 'code'
  | 'customer'
  | 'expense'
  | 'insurer'
  | 'order'
  | 'purchase'
  | 'report'
  | 'stock'
  | 'technician'
  | 'vehicle'
  | 'vendor'
  | 'visit';

export interface PageEntry<K extends PageKey = PageKey> {
  path: string;
  /** The roles that may open the page; without any, everybody may. */
  roles?: readonly string[] | ((params: Partial<PageParams[K]>) => readonly string[]);
  load: () => Promise<{ default: Type<unknown> }>;
  /** An alternative component for certain parameters. */
  instead?: { when: (params: Partial<PageParams[K]>) => boolean; load: PageEntry['load'] };
  /** The path has no unique suffix, so the page can be open only once. For the tabs and their pages. */
  fixed?: true;
  /** Uses the full width of a large screen. For pages that are scanned rather than filled in, and for two columns (`vm-desk`). */
  wide?: true;
  /** The page to which this one always returns, wherever it was opened from. */
  back?: PageKey;
  /** The page to which this one returns if it was opened with `setRoot`. Otherwise it returns to the page below. */
  backFromRoot?: PageKey;
  /** A form that continues after the pages opened above it are done. */
  isReturnTarget?: true;
  /** A later step of the form below. Going back to the form loses nothing, so the user isn't asked. */
  isStep?: true;
  /**
   * What the page needs, with the parameters that provide it, of which one is enough. If all are missing, the user is redirected to a list
   * to choose from.
   */
  needs?: { [T in NeededThing]?: readonly (keyof PageParams[K])[] };
  /** Can be opened before signing in, or before there is a garage. */
  before?: 'sign-in' | 'garage';
}
export type PageTable<K extends PageKey = PageKey> = { [P in K]: PageEntry<P> };

export const PAGES = new InjectionToken<PageTable>('pages');

/** Whether a path belongs to the page, with any suffix. */
export const belongsTo = (address: string, { path }: Pick<PageEntry, 'path'>) => `${address}/`.startsWith(`/${path}/`);
