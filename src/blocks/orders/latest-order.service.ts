import { inject, Injectable } from '@angular/core';
import { LoaderService } from '#core/backend/loader';
import { joinedChoice } from '#core/typed/joined-choice';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import type { PagedList } from '#shared/paged-list';
import type { GarageTag } from '#backend/lists';
import { type Order, type OrderRequest, OrderSearchService } from '#backend/orders';
import { closedMeanwhile } from '#rules/orders/allowed';
import { noteOf, NOTES, type Notes, notesIn, workOf } from '#rules/orders/work';

const otherNotes = (order: Notes, held: Notes) =>
  NOTES.filter((name) => JSON.stringify(noteOf(order, name)) !== JSON.stringify(noteOf(held, name)));
const notesOf = (order: Notes, names: readonly (keyof Notes)[]): Notes => Object.fromEntries(names.map((name) => [name, order[name]]));

/** What an invoice says beside its order. */
const billIn = ({ invoice }: Order) => {
  const { adjustment = 0, warranty_id, invoice_date, salvage_charge = 0, claim_charge = 0 } = invoice ?? {};
  return JSON.stringify([adjustment, warranty_id, invoice_date, salvage_charge, claim_charge]);
};

/** Some lists name no invoices: then nobody knows whether the latest one is another. */
const withBill = (held: Order, latest?: Order): Order => ({ ...held, invoice: held.invoice ?? latest?.invoice });

/** All that anybody's work on an order may change, as one text to compare. */
const trace = (order: Order) => {
  const { order_status, invoice_id, total_invoice_amount, discount, services_break_up, parts_break_up } = order;
  const { estimated_delivery_time = null, order_properties = [], tags = [] } = order;
  const lines = [total_invoice_amount, discount, services_break_up, parts_break_up];
  const tagIds = tags.map(({ tag_id }) => tag_id!).sort((a, b) => a - b);
  return JSON.stringify([
    order_status,
    invoice_id,
    billIn(order),
    lines,
    notesIn(order),
    estimated_delivery_time,
    order_properties,
    tagIds,
  ]);
};

/** What was sent to be stored: without an answer nobody knows whether it is. */
export interface Sent {
  work: string;
  /** The mark of the invoice that was to follow. */
  invoice?: string;
}
export const sent = (order: OrderRequest, invoice?: string): Sent => ({ work: workOf(order), invoice });

/** Whether only what was sent from here has changed the held order. A changed status must come from our own invoice. */
function isOurs(latest: Order, held: Order, own: readonly Sent[]): boolean {
  const isSame = latest.order_status === held.order_status && latest.invoice_id === held.invoice_id && billIn(latest) === billIn(held);
  const uuid = latest.invoice?.uuid;
  return own.some((one) => one.work === workOf(latest)) && (isSame || (!!uuid && own.some(({ invoice }) => invoice === uuid)));
}

/** Two people may work on one order: whoever writes a held one back asks here first. */
@Injectable({ providedIn: 'root' })
export class LatestOrderService {
  private readonly backend = inject(OrderSearchService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);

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
   * The order as it stands now, and whether somebody else changed it since the held one was loaded. Who writes over it names its
   * `updated_at`: what is stored between this look and the change is refused, not lost.
   */
  async compare(order: Order, own: readonly Sent[] = []): Promise<{ latest?: Order; isChanged: boolean }> {
    const latest = await this.getLatest(order);
    const held = withBill(order, latest);
    return { latest, isChanged: !!latest && trace(latest) !== trace(held) && !isOurs(latest, held, own) };
  }

  /**
   * The order as it may be stored though somebody else has changed it: with their notes, where there are no new ones here. Whether anything
   * else takes the place of theirs the user decides; undefined when it shall not.
   */
  async beside(order: OrderRequest, held: Order, latest: Order): Promise<OrderRequest | undefined> {
    const theirs = otherNotes(latest, held);
    const mine = otherNotes(order, held);
    const kept = theirs.filter((name) => !mine.includes(name));
    const isAllKept = kept.length === theirs.length && trace({ ...withBill(held, latest), ...notesOf(latest, theirs) }) === trace(latest);
    return isAllKept || (await this.askToOverwrite()) ? { ...order, ...notesOf(latest, kept) } : undefined;
  }

  /**
   * Stores the tags that were chosen for the held order, beside those that others have given it since, and gives them all. `sent`: those that
   * may be stored since an answer got lost.
   */
  async changeTags(held: Order, chosen: readonly GarageTag[], sent?: readonly GarageTag[]): Promise<GarageTag[]> {
    const idsOf = (tags: readonly GarageTag[] = []) => tags.map(({ tag_id }) => tag_id!);
    const { tags = [] } = (await this.loader.during(this.getLatest(held))) ?? held;
    const ids = joinedChoice(idsOf(chosen), idsOf(tags), idsOf(held.tags), sent && idsOf(sent));
    await this.backend.updateOrderTags(held.order_id, ids);
    const known = new Map([...tags, ...chosen].map((tag) => [tag.tag_id, tag]));
    return ids.map((id) => known.get(id)!);
  }

  /** Nothing is written over an order that somebody else has billed or cancelled meanwhile: the user is told. */
  async isClosed(held: Order, latest: Order): Promise<boolean> {
    const fault = latest.order_status === held.order_status ? undefined : closedMeanwhile(latest.order_status);
    if (fault) await this.util.alert('Order changed', fault);
    return !!fault;
  }

  /** Whoever was faster doesn't lose their work without a word. */
  askToOverwrite(): Promise<boolean> {
    const question = text('This order was changed since you opened it. Save yours in its place?');
    return this.util.confirm('Order changed', question, 'Save', 'Cancel', true);
  }
}
