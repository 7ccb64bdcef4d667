import { InjectionToken, type Type } from '@angular/core';

/** What each page is opened with, by its key. The areas fill it beside their pages. */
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
  /** Whoever has one of them may open the page; none: open to all. */
  roles?: readonly string[] | ((params: Partial<PageParams[K]>) => readonly string[]);
  load: () => Promise<{ default: Type<unknown> }>;
  /** Another screen for some of what it is opened with. */
  instead?: { when: (params: Partial<PageParams[K]>) => boolean; load: PageEntry['load'] };
  /** The tabs and their own pages: no visit mark in the address. */
  fixed?: true;
  /** Uses the whole frame of a wide screen: for what people scan rather than fill in, and for a desk (`vm-desk`). */
  wide?: true;
  /** Where the way back leads, whatever lies below. */
  back?: PageKey;
  /** Where the way back leads once the page was made the only one. Else it leads to the page below. */
  backFromRoot?: PageKey;
  /** A form that waits for what is done on the pages above it, and goes on then. */
  goesOn?: true;
  /** Shows what was typed on the page below, and stores it: whoever goes back there leaves nothing. */
  isStep?: true;
  /** What it can't do without, with the parameters of which any one brings it. Its bare address leads to where that is chosen. */
  needs?: readonly [thing: NeededThing, ...params: (keyof PageParams[K])[]];
  /** Opens before the sign-in, or before there is a garage to work in. */
  before?: 'sign-in' | 'garage';
}
export type PageTable<K extends PageKey = PageKey> = { [P in K]: PageEntry<P> };

export const PAGES = new InjectionToken<PageTable>('pages');

/** Whether the page stands at this address, at whichever visit. */
export const leadsTo = (address: string, { path }: Pick<PageEntry, 'path'>) => `${address}/`.startsWith(`/${path}/`);
