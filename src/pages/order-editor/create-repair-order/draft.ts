import { DestroyRef, effect, inject } from '@angular/core';
import { NavigationStart, RouteConfigLoadEnd, Router } from '@angular/router';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { DraftStore } from '#core/typed/draft-store';
import { UtilService } from '#core/messages/util';
import type { CustomerData } from '#backend/customers';
import type { GarageTag } from '#backend/lists';
import type { OrderPackage } from '#backend/orders';
import type { PrefilledItems } from './prefilled-items';
import type { CartDraft } from './cart';
import type { BillDraft } from './order-bill';
import type { OrderForm } from './order-form';

/** The order as the browser keeps it until it is stored. */
export interface OrderDraft {
  /** Identifies customer, vehicle, odometer reading, comment and appointment. A draft can be continued at another visit. */
  visit: string;
  /** Identifies the customer and the vehicle. A contract is only valid for this vehicle. */
  vehicle: string;
  /** Shown to the user: the vehicle's registration number or the customer's name. */
  name?: string;
  /** The intake and the inspection that led to the order. */
  origins?: (string | number | undefined)[];
  uuid: string;
  /** The customer whose prices are in the cart. */
  pricedFor?: number;
  cart: CartDraft;
  /** The items that the appointment and the inspection have added to the cart. */
  brought?: PrefilledItems;
  /**
   * The appointment whose tags and discount code were added to the order. This is done only once, so that what the user removed doesn't
   * come back.
   */
  markedBy?: number;
  packages?: OrderPackage[];
  tags: GarageTag[];
  requests: string[];
  recommendation: string;
  fields: Record<string, string>;
  deliveryTime?: string | null;
  odometer?: number;
  notify?: boolean;
  /** The addresses of uploaded pictures, and the data URLs of the others. */
  pictures: string[];
  /** Only exists for an order that is already stored. */
  finished?: BillDraft & { pictures: string[] };
}

/** Assigns a draft to the vehicle's new owner. */
export function draftFor({ user_id }: CustomerData, draft: OrderDraft): OrderDraft {
  const [, ...car] = JSON.parse(draft.vehicle) as unknown[];
  const [, ...rest] = JSON.parse(draft.visit) as unknown[];
  const vehicle = JSON.stringify([user_id, ...car]);
  return { ...draft, vehicle, visit: JSON.stringify([vehicle, ...rest]) };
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

/**
 * Returns where the draft is stored, and restores an existing one. The draft of a new order can be continued at another visit. Changes of a
 * stored order are only kept for the current one, because a colleague may change the order afterwards.
 */
function draftStoreFor(form: OrderForm) {
  const visit = pageRef<{ draft: OrderDraft }>();
  const drafts = new DraftStore<null, OrderDraft>(inject(StorageService), 'ORDER_TEMP_DATA');
  if (!form.isNew) {
    if (visit.params.draft) form.restore(visit.params.draft);
    return { set: (draft: OrderDraft) => visit.keep({ draft }), clear: () => visit.forgetKept(), isLost: () => false };
  }
  const { previous, offers } = drafts;
  if (previous?.open) form.restore(previous.open);
  // a page that was open before continues with its own order, even if that is empty
  if (previous === undefined && visit.params.draft) form.restore(visit.params.draft);
  else if (previous === undefined) {
    const existing = offers.find(({ left }) => form.hasSameOrigin(left!)) ?? offers.find(({ name }) => name === form.begun?.draft);
    if (existing && form.restore(existing.left!)) drafts.resume(existing.name);
  }
  return {
    set: (open: OrderDraft) => drafts.set({ view: null, open, isTouched: true }),
    clear: () => drafts.set({ view: null, isTouched: false }),
    isLost: () => drafts.previous === undefined,
  };
}

/**
 * Keeps an order in the browser while the user edits it. It is written after a pause in typing, and immediately when the page is left,
 * reloaded or closed. Must be called in an injection context.
 */
export function keepDraft(form: OrderForm) {
  const util = inject(UtilService);
  const store = draftStoreFor(form);

  let timer = 0;
  let isFull = false;
  // nothing is typed while another page is on top, and an order that was stored must not leave a draft behind
  let isCovered = false;

  const write = () => {
    clearTimeout(timer);
    timer = 0;
    if (isCovered) return;
    const latest = form.draft();
    if (!latest) return store.clear();
    const withoutNewPictures = { ...latest, pictures: latest.pictures.filter((source) => !source.startsWith('data:')) };
    const isKept = tryTo(() => store.set(latest)) || tryTo(() => store.set(withoutNewPictures));
    if (!isKept && !isFull) void util.presentToast('The draft could not be kept: the storage of this device is full');
    isFull = !isKept;
  };
  const writeLate = () => {
    if (timer || store.isLost()) write();
  };

  effect(() => {
    form.draft();
    clearTimeout(timer);
    timer = window.setTimeout(write, TYPING_PAUSE_MS);
  });
  // written before the address changes, because the draft of a stored order belongs to the current entry of the browser's history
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
    /** Deletes the draft after the order was stored. */
    end: () => {
      clearTimeout(timer);
      timer = 0;
      isCovered = true;
      store.clear();
    },
    pageLeaves: () => {
      writeLate();
      isCovered = true;
    },
    pageEnters: () => {
      isCovered = false;
    },
  };
}
