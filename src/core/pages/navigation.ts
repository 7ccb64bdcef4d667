import { DestroyRef, inject, Injectable, InjectionToken } from '@angular/core';
import { NavigationEnd, NavigationStart, RedirectCommand, Router } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { NavController } from '@ionic/angular/nav-controller';
import { AnalyticsService } from './analytics';
import { leadsTo, PAGES, type PageEntry, type PageKey, type PageParams } from './page-table';
import { mayOpen } from '#core/session/roles';
import { Leaving } from './leaving';
import { fetchCode } from './missing-file';
import { StorageService } from '#core/session/session';
import { LEAVES } from '#core/typed/keep-typed';
import { UtilService } from '#core/messages/util';

/** What an entry of the browser's history holds beside the parameters of its page. */
interface Entry {
  /** No way leads back from it. */
  root?: boolean;
  /** Who it belongs to: the next one at this browser must not open it. */
  owner?: string;
  /** The address of the page that it was opened from. */
  below?: string;
  /** The router's count, which survives a reload. What is opened by an address is 0: anything may lie below, also another website. */
  ɵrouterPageId?: number;
  /** The place of the form below that goes on once this is done. */
  awaited?: number;
  /** Lies above the one by which the same visit was opened. */
  isSecond?: boolean;
}

/** What the browser's history holds of a page, for a new entry there. */
interface Visit {
  navigation?: number;
  state: { kept?: object; owner?: string };
}

type Opening<K extends PageKey> = object extends PageParams[K] ? [params?: PageParams[K]] : [params: PageParams[K]];

const entryNow = () => (history.state ?? {}) as Entry;
const placeNow = () => entryNow().ɵrouterPageId ?? 0;

@Injectable({ providedIn: 'root' })
export class NavigationService {
  private readonly pages = inject(PAGES);
  private readonly stack = inject(NavController);
  private readonly router = inject(Router);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);
  private readonly leaving = inject(Leaving);
  /** The place in the history of the page that stands. The browser is at another one already while that page is asked whether it may be left. */
  private place = 0;
  /** The place that the browser's Back or Forward leads to. After a second press the browser is at yet another one. */
  private target?: number;
  /** The app itself goes back, not the browser's Back button. */
  popping = false;
  /** What the history holds of the pages that stand, by address. */
  readonly visits = new Map<string, Visit>();
  constructor() {
    this.router.events.subscribe((event) => {
      if (event instanceof NavigationEnd) this.place = this.target ?? placeNow();
      if (event instanceof NavigationStart)
        this.target = event.navigationTrigger === 'popstate' ? ((event.restoredState as Entry | null)?.ɵrouterPageId ?? 0) : undefined;
    });
  }

  async push<K extends PageKey>(key: K, ...[params]: Opening<K>): Promise<void> {
    if (await this.refuses(key, params)) return;
    // the page that is left is still at its own address
    dispatchEvent(new Event(LEAVES));
    await this.stack.navigateForward(this.address(key), {
      state: { ...this.entry(params), below: location.pathname, awaited: this.awaitedPlace },
    });
  }

  /** Makes the page the only one. */
  async setRoot<K extends PageKey>(key: K, ...[params]: Opening<K>): Promise<void> {
    if (await this.refuses(key, params)) return;
    await this.stack.navigateRoot(this.address(key), { state: this.entry(params, true) });
  }

  private get awaitedPlace(): number | undefined {
    const isForm = (Object.values(this.pages) as PageEntry[]).some((page) => page.goesOn && leadsTo(location.pathname, page));
    return isForm ? placeNow() : entryNow().awaited;
  }
  /** A form below goes on once this is done. */
  get isAwaited(): boolean {
    return entryNow().awaited !== undefined;
  }
  /** Goes back to that form, past all that was opened above it. */
  backToForm(): void {
    const { awaited } = entryNow();
    // after a second tap the browser is there already
    if (awaited === undefined) return;
    this.popping = true;
    history.go(awaited - placeNow());
  }

  /** What `setRoot` does, for a guard to answer with. */
  redirect(key: PageKey): RedirectCommand {
    return new RedirectCommand(this.router.parseUrl(this.address(key)), { state: this.entry({}, true) });
  }

  /** A page that was opened by its address stands on another entry above its own. */
  addSecondEntry(): void {
    if (!placeNow() && !this.isSecondEntry) history.pushState({ ...entryNow(), isSecond: true }, '');
  }
  get isSecondEntry(): boolean {
    return !!entryNow().isSecond;
  }

  /** Goes through the browser's history, which keeps the parameters of the page below. */
  pop(): void {
    const { back } = this;
    if (this.isRoot || (back && !this.isAt(back, entryNow().below ?? ''))) return this.leaveRoot();
    if (!placeNow()) return void this.leaveForStart();
    this.popping = true;
    this.stack.back();
  }

  /** Does what the arrow of a page does below which all is finished. */
  leaveRoot(): void {
    const { back } = this;
    if (back) void this.leaveFor(back);
    // a page of several steps goes back to the step before
    else void this.leaving.question?.();
  }

  private async leaveFor(key: PageKey): Promise<void> {
    const { question } = this.leaving;
    if (!question || (await question())) await this.backTo(key);
  }
  private async leaveForStart(): Promise<void> {
    if (await (this.leaving.question?.() ?? true)) await this.stack.navigateRoot('/');
  }

  /** Unwinds to a page below, whatever was opened above it. */
  async backTo(key: PageKey): Promise<void> {
    await this.stack.navigateBack(this.address(key), {
      replaceUrl: true,
      state: { ...this.entry({}, true), below: entryNow().below },
    });
  }

  /** The browser says that it moved in its history, not which way. */
  get wentBack(): boolean {
    return this.target! < this.place;
  }

  isAt(key: PageKey, path = location.pathname): boolean {
    return leadsTo(path, this.pages[key]);
  }

  /** No way leads back from the page. */
  get isRoot(): boolean {
    return !!entryNow().root && !this.back;
  }

  /** Where the way back from the present page leads, whatever lies below. */
  private get back(): PageKey | undefined {
    const here = (Object.keys(this.pages) as PageKey[]).find((key) => this.backOf(key) && this.isAt(key));
    return here && this.backOf(here);
  }

  private backOf(key: PageKey): PageKey | undefined {
    const { back, backFromRoot } = this.pages[key] as PageEntry;
    return back ?? (entryNow().root ? backFromRoot : undefined);
  }

  /** Fetches the page that most people open next, so that it stands at once. */
  prepare(key: PageKey): void {
    this.pages[key].load().catch(() => undefined);
  }

  /** The page's code is here, or can be had: fails without a connection. */
  async fetch(key: PageKey): Promise<void> {
    await fetchCode(this.pages[key].load);
  }

  canAccess<K extends PageKey>(key: K, params: Partial<PageParams[K]> = {}): boolean {
    const { roles = [] }: PageEntry<K> = this.pages[key];
    return mayOpen(this.storage.get('GARAGE_USER_INFO'), typeof roles === 'function' ? roles(params) : roles);
  }

  private async refuses<K extends PageKey>(key: K, params: PageParams[K] | undefined): Promise<boolean> {
    if (this.canAccess(key, params)) {
      this.analytics.trackView(key);
      return false;
    }
    await this.util.presentToast('You have no access. Please ask your garage owner.');
    return true;
  }

  /** Whether the entry that the browser goes to was left by somebody else, or in another garage. */
  isForeign({ owner }: Entry): boolean {
    return owner !== undefined && owner !== this.storage.owner;
  }

  private entry(params: object | undefined, root?: boolean): Entry {
    return { ...structuredClone(params), root, owner: this.storage.owner };
  }

  /** The visit mark keeps two visits of one page apart in the stack. */
  private address(key: PageKey): string {
    const { path, fixed } = this.pages[key];
    return fixed ? `/${path}` : `/${path}/${Date.now().toString(36)}`;
  }
}

/** What a screen was opened with, and its way out. The same class can stand as a page and as a dialog. */
export interface PageRef<In extends object, Out = void> {
  /** A page opened by its bare address has none. */
  readonly params: Partial<In>;
  readonly isDialog: boolean;
  /** Parameters for the same visit after a reload: a phone's browser drops a page while another app is used. A dialog keeps none. */
  keep(params: Partial<In>): void;
  /** To be called as soon as the record is stored: the browser's Forward opens the visit again, and it must begin anew then. */
  forgetKept(): void;
  /** Forgets what was kept, too. */
  close(result?: Out): void;
}

/** Parameters of a dialog. */
export const GIVEN = new InjectionToken<object>('given');

export function pageRef<In extends object, Out = void>(): PageRef<In, Out> {
  const navigation = inject(NavigationService);
  const leaving = inject(Leaving);
  const frame = inject(IonModalToken, { optional: true });
  const { id, extras } = inject(Router).currentNavigation() ?? {};
  const { root, below, awaited, owner: _, isSecond, kept, ...params } = (extras?.state ?? {}) as Entry & { kept?: Partial<In> };
  const { owner } = inject(StorageService);
  const { pathname } = location;
  const known = navigation.visits.get(pathname);
  // a part of the page may ask for its `pageRef`, too
  const visit = known && known.navigation === id ? known : { navigation: id, state: { ...params, kept, owner } };
  if (!frame) {
    navigation.visits.set(pathname, visit);
    inject(DestroyRef).onDestroy(() => navigation.visits.get(pathname) === visit && navigation.visits.delete(pathname));
  }
  const write = () => history.replaceState({ ...(history.state as object | null), kept: visit.state.kept, owner }, '');
  const change = (latest?: object) => {
    // a dialog has no entry: this one is that of the page beneath
    if (frame) return;
    visit.state.kept = latest;
    // asked whether they want to leave, users are at the page below already: whoever stays comes back from there
    if (location.pathname !== pathname) addEventListener('popstate', () => location.pathname === pathname && write(), { once: true });
    else write();
  };
  return {
    params: inject(GIVEN, { optional: true }) ?? { ...params, ...kept },
    isDialog: !!frame,
    keep: (latest) => change({ ...visit.state.kept, ...latest }),
    forgetKept: () => {
      if (!frame) leaving.settle();
      change();
    },
    close: (result) => {
      if (frame) return void frame.dismiss(result);
      change();
      navigation.pop();
    },
  };
}
