import { inject, Injectable } from '@angular/core';
import { LoaderService } from '#core/backend/loader';
import { type Conflict, readable } from '#core/typed/both-changed';
import { mergedBy } from '#core/typed/joined-choice';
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
import { mergedOrder } from '#rules/orders/merged-order';
import { BILL, type BothChanged, progressIn, writtenIn } from '#rules/orders/written';

const mergedTags = mergedBy(({ tag_id }: GarageTag) => tag_id);

const billIn = ({ invoice }: Order) => BILL.map(({ of, factsOf }) => factsOf(of(invoice ?? {}))).join();

/** Some lists name no invoices: then nobody knows whether the latest one is another. */
const withBill = (held: Order, latest?: Order): Order => ({ ...held, invoice: held.invoice ?? latest?.invoice });

/** All that anybody's work on an order may change, as one text to compare. */
const trace = (order: Order) => {
  const { customer_id, order_status, invoice_id, total_invoice_amount, discount } = order;
  return JSON.stringify([
    customer_id,
    order_status,
    invoice_id,
    billIn(order),
    total_invoice_amount,
    discount,
    writtenIn(order),
    progressIn(order),
  ]);
};

/** For the question whose change stays. */
export const conflictsIn = (both: readonly BothChanged[]): Conflict[] =>
  both.map(({ name, isTyped, now }) => ({ name: isTyped ? name : t(name), now: readable(now, 'hh:mm A') }));

/** What was sent to be stored: without an answer nobody knows whether it is. */
export interface Sent {
  order: OrderRequest;
  /** The mark of the invoice that was to follow. */
  invoice?: string;
}
/** Whether the latest invoice is one that was sent from here. */
export const isOwnBill = ({ invoice }: Order, own: readonly Sent[]) => !!invoice?.uuid && own.some((sent) => sent.invoice === invoice.uuid);

/** Two people may work on one order: whoever writes a held one back asks here first. */
@Injectable({ providedIn: 'root' })
export class LatestOrderService {
  private readonly backend = inject(OrderSearchService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);

  /** With its invoice and payments. Undefined when there is no such order any more. */
  async getLatest({ garage_id, order_id }: Pick<Order, 'garage_id' | 'order_id'>): Promise<Order | undefined> {
    const query = { order_id, include_invoice: true, include_payment: true };
    const { orders } = await this.backend.getOrdersForGarageV3(garage_id, query);
    return orders[0];
  }

  /** Whoever comes back from an order to a list may have changed it: its row is read anew, and taken out if it no longer belongs there. */
  async refresh(list: PagedList<Order>, opened: Order | undefined, belongs: (latest: Order) => boolean = () => true): Promise<void> {
    if (!opened) return;
    const latest = await this.getLatest(opened);
    list.replace(
      ({ order_id }) => order_id === opened.order_id,
      () => (latest && belongs(latest) ? latest : undefined),
    );
  }

  /** The order as it stands now, if somebody else changed it since the held one was loaded. */
  async changedMeanwhile(held: Order): Promise<Order | undefined> {
    const { latest, isChanged } = await this.compare(held);
    return isChanged ? latest : undefined;
  }

  /**
   * The order as it stands now, and whether anything changed it since the held one was loaded. Who writes over it names its `updated_at`:
   * what is stored between this look and the change is refused, not lost.
   */
  async compare(order: Order): Promise<{ latest?: Order; isChanged: boolean }> {
    const latest = await this.getLatest(order);
    return { latest, isChanged: !!latest && trace(latest) !== trace(withBill(order, latest)) };
  }

  /**
   * The order as it may be stored though it was changed since it was read: with what others have written and done meanwhile. What it costs
   * stays as it was shown here, and of what both have changed one goes: the user decides; undefined when theirs shall stay.
   */
  async beside(order: OrderRequest, held: Order, latest: Order, own: readonly Sent[]): Promise<OrderRequest | undefined> {
    const sent = own.map((item) => item.order);
    const merged = mergedOrder([order, this.asSent(held), this.asSent(latest)], sent);
    const isMoved = latest.order_status !== held.order_status && !isOwnBill(latest, own);
    const isRebilled = billIn(latest) !== billIn(withBill(held, latest)) && !isOwnBill(latest, own);
    const both = [
      ...(isMoved ? [{ name: text('Status'), now: t(statusLabel(latest.order_status)) }] : []),
      ...merged.both,
      ...(isRebilled ? [{ name: text('Invoice') }] : []),
    ];
    const names = conflictsIn(both).map(({ name, now }) => (now ? `${name} (${now})` : name));
    return names.length && !(await this.askToOverwrite(names)) ? undefined : merged.order;
  }
  /** A stored order with the times that a request has: as the garage's clock shows them. */
  private asSent(order: Order): OrderRequest & Pick<Order, 'tags'> {
    const { time_zone } = this.storage.garage;
    return { ...order, estimated_delivery_time: toLocalTimeInStandardFormat(order.estimated_delivery_time, time_zone) ?? undefined };
  }

  /**
   * Stores the tags that were chosen for the held order, beside those that others have given it since, and gives them all. `sent`: those that
   * may be stored since an answer got lost.
   */
  async changeTags(held: Order, chosen: readonly GarageTag[], sent?: readonly GarageTag[]): Promise<GarageTag[]> {
    const { tags = [] } = (await this.loader.during(this.getLatest(held))) ?? held;
    const merged = mergedTags(chosen, tags, held.tags ?? [], sent);
    await this.backend.updateOrderTags(
      held.order_id,
      merged.map(({ tag_id }) => tag_id!),
    );
    return merged;
  }

  /** Nothing is written over an order that somebody else has billed or cancelled meanwhile: the user is told. */
  async tellIfClosed(held: Order, latest: Order, own: readonly Sent[]): Promise<boolean> {
    const isSame = latest.order_status === held.order_status || isOwnBill(latest, own);
    const error = isSame ? undefined : closedMeanwhile(latest.order_status);
    if (error) await this.util.alert('Order changed', error);
    return !!error;
  }

  /** An order goes to the new owner with its vehicle: what is written for the former one never takes it back. The user is told. */
  async tellIfHandedOver(previousId: number, ownerId: number): Promise<boolean> {
    const isSold = ownerId !== previousId;
    if (isSold) await this.util.alert('Order changed', 'This vehicle has a new owner. Please check the customer.');
    return isSold;
  }

  /** Whoever was faster doesn't lose their work without a word. `names`: what would go. */
  askToOverwrite(names: readonly string[]): Promise<boolean> {
    const question = t('Somebody else has changed: {{names}}. Save yours in its place?', { names: names.join(', ') });
    return this.util.confirm('Order changed', question, 'Save', 'Cancel', true);
  }
}
