import { DestroyRef, inject, Injectable, InjectionToken } from '@angular/core';
import { NavigationEnd, NavigationStart, RedirectCommand, Router } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { NavController } from '@ionic/angular/nav-controller';
import { AnalyticsService } from './analytics';
import { belongsTo, PAGES, type PageEntry, type PageKey, type PageParams } from './page-table';
import { mayOpen } from '#core/session/roles';
import { Leaving } from './leaving';
import { fetchCode } from './missing-file';
import { StorageService } from '#core/session/session';
import { PAGE_LEAVE_EVENT } from '#core/typed/keep-typed';
import { UtilService } from '#core/messages/util';

/** The data in `history.state`, in addition to the page's parameters. */
interface HistoryEntry {
  /** The page has no way back. */
  root?: boolean;
  /** The user and garage that the entry belongs to. Nobody else can open it. */
  owner?: string;
  /** The path of the page from which this one was opened. */
  below?: string;
  /**
   * The router's position in the history, which survives a reload. 0 for a page that was opened by its URL: the entry before it may be
   * another website.
   */
  ɵrouterPageId?: number;
  /** The position of the form to return to after this page is done. */
  awaited?: number;
  /** A duplicate entry for the same page, see `addSecondEntry`. */
  isSecond?: boolean;
}

/** The state of an open page, which is copied to new history entries. */
interface Visit {
  navigation?: number;
  state: { kept?: object; owner?: string };
}

type Opening<K extends PageKey> = object extends PageParams[K] ? [params?: PageParams[K]] : [params: PageParams[K]];

const currentEntry = () => (history.state ?? {}) as HistoryEntry;
const currentPosition = () => currentEntry().ɵrouterPageId ?? 0;

@Injectable({ providedIn: 'root' })
export class NavigationService {
  private readonly pages = inject(PAGES);
  private readonly stack = inject(NavController);
  private readonly router = inject(Router);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);
  private readonly leaving = inject(Leaving);
  /** The history position of the current page. While the page asks whether to leave, the browser is already at another position. */
  private position = 0;
  /** The target position of the current Back or Forward navigation. `history.state` may have changed again if the user pressed twice. */
  private target?: number;
  /** True if the app navigates back, not the browser's Back button. */
  popping = false;
  /** The state of all open pages, by path. */
  readonly visits = new Map<string, Visit>();
  constructor() {
    this.router.events.subscribe((event) => {
      if (event instanceof NavigationEnd) this.position = this.target ?? currentPosition();
      if (event instanceof NavigationStart)
        this.target =
          event.navigationTrigger === 'popstate' ? ((event.restoredState as HistoryEntry | null)?.ɵrouterPageId ?? 0) : undefined;
    });
  }

  async push<K extends PageKey>(key: K, ...[params]: Opening<K>): Promise<void> {
    if (!(await this.checkAccess(key, params))) return;
    // listeners must see the path of the page that is being left
    dispatchEvent(new Event(PAGE_LEAVE_EVENT));
    await this.stack.navigateForward(this.pathFor(key), {
      state: { ...this.entry(params), below: location.pathname, awaited: this.awaitedPosition },
    });
  }

  /** Opens a page without a way back and closes all others. */
  async setRoot<K extends PageKey>(key: K, ...[params]: Opening<K>): Promise<void> {
    if (!(await this.checkAccess(key, params))) return;
    await this.stack.navigateRoot(this.pathFor(key), { state: this.entry(params, true) });
  }

  private get awaitedPosition(): number | undefined {
    const isForm = (Object.values(this.pages) as PageEntry[]).some((page) => page.isReturnTarget && belongsTo(location.pathname, page));
    return isForm ? currentPosition() : currentEntry().awaited;
  }
  /** Whether a form below waits for this page to be done. */
  get isAwaited(): boolean {
    return currentEntry().awaited !== undefined;
  }
  /** Returns to that form and closes all pages above it. */
  backToForm(): void {
    const { awaited } = currentEntry();
    // on a second tap, the browser is already there
    if (awaited === undefined) return;
    this.popping = true;
    history.go(awaited - currentPosition());
  }

  /** The result of a route guard that opens a page as `setRoot` does. */
  redirect(key: PageKey): RedirectCommand {
    return new RedirectCommand(this.router.parseUrl(this.pathFor(key)), { state: this.entry({}, true) });
  }

  /**
   * Adds a history entry for a page that was opened by its URL, so that the first Back can close a dialog or ask a question instead of
   * leaving the app.
   */
  addSecondEntry(): void {
    if (!currentPosition() && !this.isSecondEntry) history.pushState({ ...currentEntry(), isSecond: true }, '');
  }
  get isSecondEntry(): boolean {
    return !!currentEntry().isSecond;
  }

  /** Goes back. Uses the browser's history, because it contains the parameters of the previous page. */
  pop(): void {
    const { back } = this;
    if (this.isRoot || (back && !this.isAt(back, currentEntry().below ?? ''))) return this.leaveRoot();
    if (!currentPosition()) return void this.leaveForStart();
    this.popping = true;
    this.stack.back();
  }

  /** Leaves a page without a way back, as its back arrow does. */
  leaveRoot(): void {
    const { back } = this;
    if (back) void this.leaveFor(back);
    // a form with several steps returns to the previous step
    else void this.leaving.question?.();
  }

  private async leaveFor(key: PageKey): Promise<void> {
    const { question } = this.leaving;
    if (!question || (await question())) await this.backTo(key);
  }
  private async leaveForStart(): Promise<void> {
    if (await (this.leaving.question?.() ?? true)) await this.stack.navigateRoot('/');
  }

  /** Returns to a page below and closes all pages above it. */
  async backTo(key: PageKey): Promise<void> {
    await this.stack.navigateBack(this.pathFor(key), {
      replaceUrl: true,
      state: { ...this.entry({}, true), below: currentEntry().below },
    });
  }

  /** Whether the last navigation went back. The browser's event doesn't tell the direction. */
  get wentBack(): boolean {
    return this.target! < this.position;
  }

  isAt(key: PageKey, path = location.pathname): boolean {
    return belongsTo(path, this.pages[key]);
  }

  /** Whether the current page has no way back. */
  get isRoot(): boolean {
    return !!currentEntry().root && !this.back;
  }

  /** The page to which the current one always returns, wherever it was opened from. */
  private get back(): PageKey | undefined {
    const key = (Object.keys(this.pages) as PageKey[]).find((candidate) => this.backOf(candidate) && this.isAt(candidate));
    return key && this.backOf(key);
  }

  private backOf(key: PageKey): PageKey | undefined {
    const { back, backFromRoot } = this.pages[key] as PageEntry;
    return back ?? (currentEntry().root ? backFromRoot : undefined);
  }

  /** Loads the code of the page that most users open next. */
  prepare(key: PageKey): void {
    this.pages[key].load().catch(() => undefined);
  }

  /** Loads the code of a page. Fails if it isn't loaded yet and there is no connection. */
  async fetch(key: PageKey): Promise<void> {
    await fetchCode(this.pages[key].load);
  }

  canAccess<K extends PageKey>(key: K, params: Partial<PageParams[K]> = {}): boolean {
    const { roles = [] }: PageEntry<K> = this.pages[key];
    return mayOpen(this.storage.get('GARAGE_USER_INFO'), typeof roles === 'function' ? roles(params) : roles);
  }

  /** Whether the user may open the page. If not, shows a message. */
  private async checkAccess<K extends PageKey>(key: K, params: PageParams[K] | undefined): Promise<boolean> {
    if (this.canAccess(key, params)) {
      this.analytics.trackView(key);
      return true;
    }
    await this.util.presentToast('You have no access. Please ask your garage owner.');
    return false;
  }

  /** Whether a history entry belongs to another user or garage. */
  isForeign({ owner }: HistoryEntry): boolean {
    return owner !== undefined && owner !== this.storage.owner;
  }

  private entry(params: object | undefined, root?: boolean): HistoryEntry {
    return { ...structuredClone(params), root, owner: this.storage.owner };
  }

  /** The path of a page. The suffix makes it unique, so that the same page can be open more than once. */
  private pathFor(key: PageKey): string {
    const { path, fixed } = this.pages[key];
    return fixed ? `/${path}` : `/${path}/${Date.now().toString(36)}`;
  }
}

/** The parameters of a page or dialog, and how to close it. The same component can be used as both. */
export interface PageRef<In extends object, Out = void> {
  /** All parameters are optional, because a page can be opened by its URL without any. */
  readonly params: Partial<In>;
  readonly isDialog: boolean;
  /** Stores parameters that survive a reload, since phones unload the page while the user is in another app. Does nothing in a dialog. */
  keep(params: Partial<In>): void;
  /**
   * Discards the stored parameters. Must be called once the record is saved. Otherwise the form would be filled in again when the user
   * returns with the browser's Forward button.
   */
  forgetKept(): void;
  /** Also discards the stored parameters. */
  close(result?: Out): void;
}

/** The parameters of a dialog. */
export const DIALOG_PARAMS = new InjectionToken<object>('DIALOG_PARAMS');

export function pageRef<In extends object, Out = void>(): PageRef<In, Out> {
  const navigation = inject(NavigationService);
  const leaving = inject(Leaving);
  const frame = inject(IonModalToken, { optional: true });
  const { id, extras } = inject(Router).currentNavigation() ?? {};
  const { root, below, awaited, owner: _, isSecond, kept, ...params } = (extras?.state ?? {}) as HistoryEntry & { kept?: Partial<In> };
  const { owner } = inject(StorageService);
  const { pathname } = location;
  const existing = navigation.visits.get(pathname);
  // components within the page may call `pageRef` as well
  const visit = existing && existing.navigation === id ? existing : { navigation: id, state: { ...params, kept, owner } };
  if (!frame) {
    navigation.visits.set(pathname, visit);
    inject(DestroyRef).onDestroy(() => navigation.visits.get(pathname) === visit && navigation.visits.delete(pathname));
  }
  const write = () => history.replaceState({ ...(history.state as object | null), kept: visit.state.kept, owner }, '');
  const change = (latest?: object) => {
    // a dialog has no history entry of its own; the current one belongs to the page below
    if (frame) return;
    visit.state.kept = latest;
    // while the page asks whether to leave, the browser is already at the previous entry; if the user stays, it comes back
    if (location.pathname !== pathname) addEventListener('popstate', () => location.pathname === pathname && write(), { once: true });
    else write();
  };
  return {
    params: inject(DIALOG_PARAMS, { optional: true }) ?? { ...params, ...kept },
    isDialog: !!frame,
    keep: (latest) => change({ ...visit.state.kept, ...latest }),
    forgetKept: () => {
      if (!frame) leaving.settle();
      change();
    },
    close: (result) => {
      if (frame) return void frame.dismiss(result);
      change();
      // a second tap during the transition mustn't close the page below, too
      if (location.pathname === pathname) navigation.pop();
    },
  };
}
