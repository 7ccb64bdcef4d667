import { inject, Injectable } from '@angular/core';
import { LoaderService } from '#core/backend/loader';
import { type Conflict, displayValue } from '#core/typed/describe-conflicts';
import { mergeByKey } from '#core/typed/merge-choices';
import { toLocalTimeInStandardFormat } from '#core/words/dates';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';
import type { PagedList } from '#shared/paged-list';
import type { GarageTag } from '#backend/lists';
import { type Order, type OrderRequest, OrderSearchService } from '#backend/orders';
import { closedMeanwhile } from '#rules/orders/allowed';
import { statusLabel } from '#rules/orders/status';
import { mergeOrder } from '#rules/orders/merged-order';
import { INVOICE_FIELDS, type OrderConflict, progressIn, editableContentIn } from '#rules/orders/order-fields';

const mergedTags = mergeByKey(({ tag_id }: GarageTag) => tag_id);

const billIn = ({ invoice }: Order) => INVOICE_FIELDS.map(({ of, contentOf }) => contentOf(of(invoice ?? {}))).join();

/** Some lists don't contain invoices. Then the latest invoice is used, so that it doesn't count as changed. */
const withBill = (loaded: Order, latest?: Order): Order => ({ ...loaded, invoice: loaded.invoice ?? latest?.invoice });

/** Everything in an order that users can change, as a text that can be compared. */
const fingerprint = (order: Order) => {
  const { customer_id, order_status, invoice_id, total_invoice_amount, discount } = order;
  return JSON.stringify([
    customer_id,
    order_status,
    invoice_id,
    billIn(order),
    total_invoice_amount,
    discount,
    editableContentIn(order),
    progressIn(order),
  ]);
};

/** The conflicts as they are shown to the user, who decides which version to keep. */
export const conflictsIn = (orderConflicts: readonly OrderConflict[]): Conflict[] =>
  orderConflicts.map(({ name, isTyped, now }) => ({ name: isTyped ? name : t(name), now: displayValue(now, 'hh:mm A') }));

/** A request that was sent. If there was no response, it may have been stored or not. */
export interface Sent {
  order: OrderRequest;
  /** The idempotency key of the invoice that was to be created next. */
  invoice?: string;
}
/** Whether the latest invoice comes from one of this client's own requests. */
export const isOwnBill = ({ invoice }: Order, ownRequests: readonly Sent[]) =>
  !!invoice?.uuid && ownRequests.some((sent) => sent.invoice === invoice.uuid);

/** Several users may work on the same order. Before a page saves one that it loaded earlier, it has to check here for changes. */
@Injectable({ providedIn: 'root' })
export class LatestOrderService {
  private readonly backend = inject(OrderSearchService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);

  /** Includes the invoice and payments. Undefined if the order no longer exists. */
  async getLatest({ garage_id, order_id }: Pick<Order, 'garage_id' | 'order_id'>): Promise<Order | undefined> {
    const query = { order_id, include_invoice: true, include_payment: true };
    const { orders } = await this.backend.getOrdersForGarageV3(garage_id, query);
    return orders[0];
  }

  /**
   * Updates the row of an order when the user returns to the list from it. The row is removed if the order no longer belongs in the list.
   */
  async refresh(list: PagedList<Order>, opened: Order | undefined, belongs: (latest: Order) => boolean = () => true): Promise<void> {
    if (!opened) return;
    const latest = await this.getLatest(opened);
    list.replace(
      ({ order_id }) => order_id === opened.order_id,
      () => (latest && belongs(latest) ? latest : undefined),
    );
  }

  /** The latest version of the order if it was changed since `loaded` was loaded. */
  async changedMeanwhile(loaded: Order): Promise<Order | undefined> {
    const { latest, isChanged } = await this.compare(loaded);
    return isChanged ? latest : undefined;
  }

  /**
   * The latest version of the order, and whether it was changed since `order` was loaded. Requests that overwrite it have to send its
   * `updated_at`. Then the backend refuses them if the order is changed again in between.
   */
  async compare(order: Order): Promise<{ latest?: Order; isChanged: boolean }> {
    const latest = await this.getLatest(order);
    return { latest, isChanged: !!latest && fingerprint(latest) !== fingerprint(withBill(order, latest)) };
  }

  /**
   * Merges the user's order with the changes that others have stored since it was loaded. The prices stay as this user has seen them. If
   * both have changed the same thing, the user decides. Undefined if the user doesn't want to overwrite the other changes.
   */
  async mergeChanges(order: OrderRequest, loaded: Order, latest: Order, ownRequests: readonly Sent[]): Promise<OrderRequest | undefined> {
    const sent = ownRequests.map((item) => item.order);
    const merged = mergeOrder([order, this.toRequest(loaded), this.toRequest(latest)], sent);
    const hasNewStatus = latest.order_status !== loaded.order_status && !isOwnBill(latest, ownRequests);
    const isRebilled = billIn(latest) !== billIn(withBill(loaded, latest)) && !isOwnBill(latest, ownRequests);
    const conflicts = [
      ...(hasNewStatus ? [{ name: text('Status'), now: t(statusLabel(latest.order_status)) }] : []),
      ...merged.conflicts,
      ...(isRebilled ? [{ name: text('Invoice') }] : []),
    ];
    const names = conflictsIn(conflicts).map(({ name, now }) => (now ? `${name} (${now})` : name));
    return names.length && !(await this.askToOverwrite(names)) ? undefined : merged.order;
  }
  /** A stored order with times in the format of requests, which is the garage's local time. */
  private toRequest(order: Order): OrderRequest & Pick<Order, 'tags'> {
    const { time_zone } = this.storage.garage;
    return { ...order, estimated_delivery_time: toLocalTimeInStandardFormat(order.estimated_delivery_time, time_zone) ?? undefined };
  }

  /**
   * Stores the tags that the user has chosen, together with those that colleagues have added since the order was loaded, and returns all of
   * them. `sent`: tags of an earlier request without a response, which may be stored already.
   */
  async changeTags(loaded: Order, chosen: readonly GarageTag[], sent?: readonly GarageTag[]): Promise<GarageTag[]> {
    const { tags = [] } = (await this.loader.during(this.getLatest(loaded))) ?? loaded;
    const merged = mergedTags(chosen, tags, loaded.tags ?? [], sent);
    await this.backend.updateOrderTags(
      loaded.order_id,
      merged.map(({ tag_id }) => tag_id!),
    );
    return merged;
  }

  /**
   * Tells the user if a colleague has billed or cancelled the order meanwhile, and returns whether that is so. Such an order must not be
   * overwritten.
   */
  async warnIfClosed(loaded: Order, latest: Order, ownRequests: readonly Sent[]): Promise<boolean> {
    const isSame = latest.order_status === loaded.order_status || isOwnBill(latest, ownRequests);
    const error = isSame ? undefined : closedMeanwhile(latest.order_status);
    if (error) await this.util.alert('Order changed', error);
    return !!error;
  }

  /**
   * Tells the user if the vehicle has a new owner, and returns whether that is so. Its orders then belong to the new owner, and saving one
   * must not give it back to the previous owner.
   */
  async warnIfSold(previousId: number, ownerId: number): Promise<boolean> {
    const isSold = ownerId !== previousId;
    if (isSold) await this.util.alert('Order changed', 'This vehicle has a new owner. Please check the customer.');
    return isSold;
  }

  /** Asks before a colleague's changes are overwritten. `names`: what would be lost. */
  askToOverwrite(names: readonly string[]): Promise<boolean> {
    const question = t('A colleague has changed: {{names}}. Do you want to replace it with yours?', { names: names.join(', ') });
    return this.util.confirm('Order changed', question, 'Save', 'Cancel', true);
  }
}
