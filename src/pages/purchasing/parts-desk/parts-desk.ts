import { computed, inject, Injectable, signal } from '@angular/core';
import { userAction, ReportedError, succeeds } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { type ListPage, PagedList, searchList } from '#shared/paged-list';
import { ANY_DAYS, type Days } from '#shared/period/period';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { OrderService } from '#backend/order.service';
import type { Order } from '#backend/orders';
import type { StockMaster } from '#backend/stock';
import { toNumber } from '#rules/money/rounding';
import { OPEN } from '#rules/orders/status';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import { newOrderFilter } from '#blocks/orders/order-filter';
import {
  type ApprovalLine,
  approvalLines,
  approvalOf,
  type LineChange,
  type LineChanges,
  partsToBuy,
  PART_STATUSES,
  quantityError,
  stepsOf,
  stocksFor,
  tickedAll,
  withChange,
  withIssuer,
} from '#rules/purchasing/part-approval';
import { userPicker } from '#pages/admin/dialogs';
import { orderFilter } from '#pages/order-list/dialogs';
import { partIssues } from '../dialogs';

const isOpen = ({ order_status }: Order) => OPEN.includes(order_status);

interface DeskState {
  opened?: number;
  /** Changes by order id. An order is being edited if it has an entry here. */
  changes: Record<number, LineChanges>;
}

/** The parts that open orders need, and the user's changes to their status. */
@Injectable()
export class PartsDesk {
  private readonly backend = inject(OrderService);
  private readonly inventory = inject(GarageInventoryService);
  private readonly latest = inject(LatestOrderService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  protected readonly garage = inject(StorageService).garage;
  private readonly garageId = this.garage.garage_id;
  private readonly page = pageRef<{ typed?: DeskState }>();

  /** Whether the user enters who takes a part (its "issuer"), and why a part is returned. */
  readonly recordsIssuers: boolean = true;
  protected readonly listedSince: string = '';
  protected readonly purchasePage: 'CreatePurchaseOrderPage' | 'InventoryPurchaseOrderPage' = 'CreatePurchaseOrderPage';

  private filter = newOrderFilter();
  readonly days = signal(ANY_DAYS);
  readonly query = signal('');
  readonly orders = new PagedList((page, days: Days) => this.load(page, days), { query: this.days, id: 'order_id' });
  readonly searchResults = searchList(
    this.orders,
    this.query,
    ({ external_order_id, created_by_name, user_vehicle_info_response: vehicle }) =>
      [vehicle?.reg_number, `#${external_order_id}`, created_by_name].join('\n'),
  );
  readonly stocks = signal<ReadonlyMap<number, StockMaster>>(new Map());

  private readonly state = signal<DeskState>(this.page.params.typed ?? { changes: {} });
  readonly opened = computed(() => this.state().opened);
  /** Whether there are unsaved changes. */
  readonly hasChanges = computed(() => Object.values(this.state().changes).some((changes) => Object.keys(changes).length));

  constructor() {
    keepTyped(this.page, this.state);
  }

  private async load(page: number, { from, to }: Days): Promise<ListPage<Order>> {
    const filter = { statuses: OPEN, date_from: from, date_to: to, page, part_approval: true };
    const { orders, last } = await this.backend.getOrdersForGarageV3(this.garageId, filter);
    void succeeds(this.loadStock(orders));
    return { rows: orders.filter((order) => order.parts_break_up.length && order.created_at > this.listedSince), last };
  }

  private async loadStock(orders: readonly Order[]): Promise<void> {
    const ids = new Set(orders.flatMap(({ parts_break_up }) => parts_break_up.map(({ part_id }) => part_id)));
    if (!ids.size) return;
    const entries = await this.inventory.getGarageStockInfo(this.garageId, false, [...ids]);
    this.stocks.update((existing) => new Map([...existing, ...entries.map((entry) => [entry.part_id, entry] as const)]));
  }

  /** Reads the orders of all days again. */
  readonly refresh = userAction(async () => {
    this.filter = newOrderFilter();
    this.days.set(ANY_DAYS);
    if (!(await this.orders.refresh())) await this.orders.reload({ keepRows: true });
  });

  readonly chooseFilter = userAction(async () => {
    const filter = await this.dialogs.open(orderFilter, { filters: this.filter, choices: ['period'], pastOnly: true });
    if (!filter) return;
    this.filter = filter;
    this.days.set(filter.range_values);
    await this.orders.reload();
  });

  toggle({ order_id, parts_break_up }: Order): void {
    const opened = this.opened() === order_id ? undefined : order_id;
    this.state.update((state) => ({ ...state, opened }));
    if (opened && !parts_break_up[0]?.part_stock_status)
      void this.util.presentToast('Please refresh this page to get updated status on parts');
  }

  linesOf({ order_id, parts_break_up, billed_lines }: Order): ApprovalLine[] {
    return approvalLines(parts_break_up, this.state().changes[order_id], billed_lines);
  }
  /** The stock that is available for each line of the order, by the `index` of the line. */
  stocksOf(order: Order): ReadonlyMap<number, StockMaster> {
    return stocksFor(this.linesOf(order), this.stocks());
  }
  /** Whether all parts of the order are issued. The row shows it by its colour. */
  isIssued(order: Order): boolean {
    return this.linesOf(order).every(({ status }) => status === 'ISSUED');
  }

  isEdited({ order_id }: Order): boolean {
    return !!this.state().changes[order_id];
  }
  edit(order: Order): void {
    this.changeLines(order, () => ({}));
  }
  cancel({ order_id }: Order): void {
    this.state.update(({ changes: { [order_id]: _dropped, ...changes }, opened }) => ({ opened, changes }));
  }
  private changeLines({ order_id }: Order, next: (changes: LineChanges) => LineChanges): void {
    this.state.update((state) => ({ ...state, changes: { ...state.changes, [order_id]: next(state.changes[order_id] ?? {}) } }));
  }
  change(order: Order, line: ApprovalLine, change: LineChange): void {
    this.changeLines(order, (changes) => withChange(changes, line, change));
  }
  tickAll(order: Order): void {
    this.changeLines(order, (changes) => tickedAll(changes, this.linesOf(order)));
  }

  readonly chooseStatus = userAction(async (order: Order, line: ApprovalLine) => {
    const steps = stepsOf(line, this.stocksOf(order).get(line.index)).map((value) => ({ label: PART_STATUSES[value].label, value }));
    const status = await this.util.choose('Select status', steps);
    if (!status) return;
    this.change(order, line, { status, isTicked: false });
    if (status !== 'RETURNED' || !this.recordsIssuers) return;
    const comment = await this.util.enter('Add comment', { placeholder: text('Add comment') }, 'Add', '', 'Skip');
    if (comment !== undefined) this.change(order, this.linesOf(order)[line.index]!, { reason: { comment } });
  });

  readonly chooseIssuer = userAction(async (order: Order, line: ApprovalLine) => {
    const user = await this.dialogs.open(userPicker, { selectedPart: line.part });
    if (!user) return;
    const issuer = { issuer_id: user.user_id, issuer_name: user.display_name ?? '' };
    this.changeLines(order, (changes) => withIssuer(changes, this.linesOf(order), line, issuer));
  });

  readonly save = userAction(async (order: Order) => {
    const [lines, stocks] = [this.linesOf(order), this.stocksOf(order)];
    for (const line of lines) {
      const error = quantityError(line, stocks.get(line.index));
      if (!error) continue;
      await this.util.alert('Stock alert', error);
      return this.change(order, line, { quantity: line.part.quantity });
    }
    const removesParts = lines.some(({ quantity }) => !toNumber(quantity));
    const question = text('Parts with quantity 0 are removed from the order. Do you want to save?');
    if (removesParts && !(await this.util.confirm('Save alert', question, 'Yes', 'No', true))) return;
    const latest = await this.latestIfUnchanged(order);
    if (!latest) return;

    const { garage_id, order_id, discount_code, discount_code_id, updated_at } = latest;
    const { parts_break_up, issuer_detail } = approvalOf(lines);
    const approval = {
      parts_break_up,
      garage_id,
      discount_code,
      discount_code_id,
      updated_at,
      ...(this.recordsIssuers && { issuer_detail }),
    };
    try {
      await this.backend.updatPartApprovaleOrder(order_id, approval);
    } catch (error) {
      // without a response, the changes may have been saved nevertheless
      if (error instanceof ReportedError) void succeeds(this.latest.refresh(this.orders, order, isOpen));
      throw error;
    }
    this.cancel(order);
    await this.util.presentToast('Order updated successfully', 'done');
    await this.refresh();
  });

  /**
   * Returns the stored order if it hasn't changed since it was shown. Otherwise shows the latest version, with the user's changes as far as
   * they still apply, and returns undefined.
   */
  private async latestIfUnchanged(order: Order): Promise<Order | undefined> {
    const { latest = order, isChanged } = await this.latest.compare(order);
    if (!isChanged) return latest;
    this.orders.replace(
      ({ order_id }) => order_id === order.order_id,
      () => (isOpen(latest) ? latest : undefined),
    );
    await succeeds(this.loadStock([latest]));
    await this.util.presentToast('A colleague has changed this order. Please check it before you continue.');
    return undefined;
  }

  readonly showIssues = userAction((order: Order) => this.dialogs.open(partIssues, { order }));

  readonly mayOpenOrder = this.navigation.canAccess('OrderDetails');
  readonly openOrder = userAction((order: Order) => this.navigation.push('OrderDetails', { order }));

  get mayBuy(): boolean {
    return this.navigation.canAccess(this.purchasePage);
  }
  /** Reads the stock first, because outdated figures would lead to wrong quantities. */
  readonly buy = userAction(async (order: Order) => {
    await this.loadStock([order]);
    const purchase_data = partsToBuy(this.linesOf(order), this.stocks(), this.garageId);
    await this.navigation.push(this.purchasePage, { order_data: order, purchase_data });
  });
}

/** For the older inventory, where the user doesn't enter who takes a part. */
@Injectable()
export class OlderPartsDesk extends PartsDesk {
  override readonly recordsIssuers = false;
  protected override readonly purchasePage = 'InventoryPurchaseOrderPage';
  /** Older orders aren't listed, because their parts were issued before the garage started to approve parts. */
  protected override readonly listedSince = this.garage.part_issuance_enabled_date ?? '';
}
