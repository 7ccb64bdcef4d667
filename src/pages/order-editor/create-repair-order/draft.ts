import { DestroyRef, effect, inject } from '@angular/core';
import { NavigationStart, RouteConfigLoadEnd, Router } from '@angular/router';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { DraftStore } from '#core/typed/draft-store';
import { UtilService } from '#core/messages/util';
import type { CustomerData } from '#backend/customers';
import type { GarageTag } from '#backend/lists';
import type { OrderPackage } from '#backend/orders';
import type { Brought } from './brought';
import type { CartDraft } from './cart';
import type { BillDraft } from './order-bill';
import type { OrderForm } from './order-form';

/** What was entered, as it is kept until it is stored. */
export interface OrderDraft {
  /** Whose vehicle came for what: a draft may be taken up at another visit. */
  visit: string;
  /** The customer's vehicle: a contract is for this one alone. */
  vehicle: string;
  /** Whose order it is, for people. */
  name?: string;
  /** The intake and the inspection that led to it. */
  origins?: (string | number | undefined)[];
  uuid: string;
  /** The customer to whom the catalogue offered these prices. */
  pricedFor?: number;
  cart: CartDraft;
  /** What appointment and inspection have put into the cart. */
  brought?: Brought;
  /** The appointment whose tags and discount code the order was given: what the user took off again doesn't come back. */
  markedBy?: number;
  packages?: OrderPackage[];
  tags: GarageTag[];
  requests: string[];
  recommendation: string;
  fields: Record<string, string>;
  deliveryTime?: string | null;
  odometer?: number;
  notify?: boolean;
  /** Addresses, and the data of those that aren't uploaded yet. */
  pictures: string[];
  /** What only an order that is changed has. */
  finished?: BillDraft & { pictures: string[] };
}

/** The same for the vehicle's new owner. */
export function draftFor({ user_id }: CustomerData, draft: OrderDraft): OrderDraft {
  const [, ...car] = JSON.parse(draft.vehicle) as unknown[];
  const [, ...came] = JSON.parse(draft.visit) as unknown[];
  const vehicle = JSON.stringify([user_id, ...car]);
  return { ...draft, vehicle, visit: JSON.stringify([vehicle, ...came]) };
}

const TYPING_PAUSE_MS = 300;

function tryTo(action: () => unknown): boolean {
  try {
    action();
    return true;
  } catch {
    return false;
  }
}

/** A new order can be taken up at another visit. Changes of a stored order end with their visit: the order may be another one by then. */
function placeFor(form: OrderForm) {
  const visit = pageRef<{ draft: OrderDraft }>();
  const drafts = new DraftStore<null, OrderDraft>(inject(StorageService), 'ORDER_TEMP_DATA');
  if (!form.isNew) {
    if (visit.params.draft) form.restore(visit.params.draft);
    return { set: (draft: OrderDraft) => visit.keep({ draft }), clear: () => visit.forgetKept(), isLost: () => false };
  }
  const { previous: former, offers } = drafts;
  if (former?.open) form.restore(former.open);
  // a visit that was begun goes on with its own order, also with an empty one
  if (former === undefined && visit.params.draft) form.restore(visit.params.draft);
  else if (former === undefined) {
    const taken = offers.find(({ left }) => form.isOwn(left!)) ?? offers.find(({ name }) => name === form.begun?.draft);
    if (taken && form.restore(taken.left!)) drafts.takeUp(taken.name);
  }
  return {
    set: (open: OrderDraft) => drafts.set({ view: null, open, isTouched: true }),
    clear: () => drafts.set({ view: null, isTouched: false }),
    isLost: () => drafts.previous === undefined,
  };
}

/**
 * Keeps an order in the browser while it is being written. What is typed is there after a pause, and at once when the page is
 * left, reloaded or closed. Must be called where the page is built.
 */
export function keepDraft(form: OrderForm) {
  const util = inject(UtilService);
  const place = placeFor(form);

  let timer = 0;
  let isFull = false;
  // under another page nothing is typed, and a stored order must not leave a draft behind
  let covered = false;

  const write = () => {
    clearTimeout(timer);
    timer = 0;
    if (covered) return;
    const latest = form.draft();
    if (!latest) return place.clear();
    const lighter = { ...latest, pictures: latest.pictures.filter((source) => !source.startsWith('data:')) };
    const isKept = tryTo(() => place.set(latest)) || tryTo(() => place.set(lighter));
    if (!isKept && !isFull) void util.presentToast('The draft could not be kept: the storage of this device is full');
    isFull = !isKept;
  };
  const writeLate = () => {
    if (timer || place.isLost()) write();
  };

  effect(() => {
    form.draft();
    clearTimeout(timer);
    timer = window.setTimeout(write, TYPING_PAUSE_MS);
  });
  // with another page's address, the draft of a stored order loses its place in the browser's history
  const moves = inject(Router).events.subscribe((event) => {
    if (event instanceof NavigationStart || event instanceof RouteConfigLoadEnd) write();
  });
  addEventListener('pagehide', writeLate);
  document.addEventListener('visibilitychange', writeLate);
  inject(DestroyRef).onDestroy(() => {
    writeLate();
    moves.unsubscribe();
    removeEventListener('pagehide', writeLate);
    document.removeEventListener('visibilitychange', writeLate);
  });

  return {
    /** Ends the draft once the order is stored. */
    end: () => {
      clearTimeout(timer);
      timer = 0;
      covered = true;
      place.clear();
    },
    pageLeaves: () => {
      writeLate();
      covered = true;
    },
    pageEnters: () => {
      covered = false;
    },
  };
}
