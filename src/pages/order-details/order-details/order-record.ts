import { computed, inject, Injectable, resource, signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { BayService, type OrderBay } from '#backend/bays';
import { ChecklistService, type HealthCard } from '#backend/checklists';
import { GaragePropertyService } from '#backend/garage-property.service';
import { type Inspection, InspectionService } from '#backend/inspections';
import type { Invoice } from '#backend/invoices';
import { type ExpenseEntry, FinanceService } from '#backend/ledgers';
import type { GarageTag } from '#backend/lists';
import { OrderService } from '#backend/order.service';
import type { Order, OrderSubStatus } from '#backend/orders';
import { AmcService } from '#backend/contracts';
import type { StoredPayment } from '#backend/payments';
import { StartBackendService } from '#backend/start.service';
import type { ChecklistType } from '#backend/words';
import { dueAmounts, keptOf, sumDues } from '#rules/money/due';
import type { OrderSituation } from '#rules/orders/allowed';
import { IN_WORK } from '#rules/orders/status';
import { LatestOrderService } from '#blocks/orders/latest-order.service';

const isInWork = ({ order_status }: Order) => IN_WORK.includes(order_status);

/** One order with all that hangs on it. Every answer fills its own place; one that fails leaves the others alone. */
@Injectable()
export class OrderRecord {
  private readonly orders = inject(OrderService);
  private readonly finance = inject(FinanceService);
  private readonly lists = inject(StartBackendService);
  private readonly bayService = inject(BayService);
  private readonly inspections = inject(InspectionService);
  private readonly checklists = inject(ChecklistService);
  private readonly contracts = inject(AmcService);
  private readonly garageProperties = inject(GaragePropertyService);
  private readonly latest = inject(LatestOrderService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);

  readonly order = signal(pageRef<PageParams['OrderDetails']>().params.order);
  readonly payments = signal<StoredPayment[] | undefined>(undefined);
  private readonly invoices = signal<Invoice[]>([]);
  /** Null when there is none, undefined until that is known. */
  readonly inspection = signal<Inspection | null | undefined>(undefined);
  readonly sheets = signal<Partial<Record<ChecklistType, HealthCard>>>({});
  readonly expenses = signal<ExpenseEntry[]>([]);
  readonly gatePass = signal<{ gate_pass_link?: string }>({});
  readonly contract = resource({
    params: () => this.order()?.customer_amc_package_id,
    loader: ({ params }) => this.contracts.getCustomerAmcPackageDataFromCustomerPackageId(params),
  });
  /** Where the vehicle stands, or stood; undefined until it is known. */
  readonly bays = signal<OrderBay[] | undefined>(undefined);
  /** The token with which the order waits while every bay is taken. */
  readonly bayToken = signal<number | undefined>(undefined);
  // The garage's own; undefined until they are known.
  readonly tags = signal<GarageTag[] | undefined>(undefined);
  readonly subStatuses = signal<OrderSubStatus[]>([]);
  readonly properties = signal(this.garageProperties.latest);

  readonly invoice = computed(() => {
    const { split_bill_enabled, invoice } = this.order()!;
    const invoices = this.invoices();
    return (split_bill_enabled ? invoices.find(({ invoice_type }) => invoice_type === 'CUSTOMER') : invoices[0]) ?? invoice;
  });
  readonly insuranceInvoice = computed(() => {
    const { split_bill_enabled, insurance_invoice } = this.order()!;
    return split_bill_enabled ? (this.invoices().find(({ invoice_type }) => invoice_type !== 'CUSTOMER') ?? insurance_invoice) : undefined;
  });
  readonly amounts = computed(() =>
    dueAmounts({ ...this.order()!, invoice: this.invoice(), insurance_invoice: this.insuranceInvoice() }, this.payments()),
  );
  readonly situation = computed((): OrderSituation => ({
    order: this.order()!,
    garage: this.storage.get('GARAGE_INFO') ?? {},
    user: this.storage.get('GARAGE_USER_INFO'),
    properties: this.properties(),
    inspection: this.inspection(),
    kept: keptOf(this.payments() ?? []).total,
    ...sumDues([this.amounts()]),
  }));

  private round = 0;
  private changes = 0;
  private bayRound = 0;

  /** Reads the order and all that hangs on it, side by side. False when there is no such order any more. */
  async load(): Promise<boolean> {
    const order = this.order()!;
    const { order_id, garage_id, external_order_id } = order;
    const round = ++this.round;
    const { changes } = this;
    const keep = async <T>(answer: Promise<T>, place: (value: T) => void) => {
      try {
        const value = await answer;
        if (round === this.round) place(value);
      } catch (error) {
        // the user knows, and may ask again
        if (!(error instanceof ReportedError)) throw error;
      }
    };
    let exists = true;
    const properties = this.garageProperties.getGarageProperties();
    this.contract.reload();
    const current = keep(this.latest.getLatest(order), (latest) => {
      exists = !!latest;
      if (latest && changes === this.changes) this.order.set(latest);
    });
    await Promise.all([
      current,
      keep(this.orders.getPaymentByOrderId(order_id, garage_id), (payments) => this.payments.set(payments)),
      keep(this.orders.getInvoiceV2(order_id, garage_id), (invoices) => this.invoices.set(invoices)),
      keep(this.inspections.getInspections(garage_id, { page: 0, order_id }), ({ inspection_list }) =>
        this.inspection.set(inspection_list[0] ?? null),
      ),
      keep(this.checklists.getHealthCardByOrderId(order_id, garage_id), (sheets) =>
        this.sheets.set(Object.fromEntries(sheets.map((sheet) => [sheet.check_list_type, sheet]))),
      ),
      keep(this.finance.getGarageExpensesV3(garage_id, { ro_external_order_id: external_order_id }), ({ expenses }) =>
        this.expenses.set(expenses),
      ),
      keep(this.orders.getGatePassForOrder(order_id), (gatePass) => this.gatePass.set(gatePass)),
      keep(this.lists.getGarageTags(garage_id), (tags) => this.tags.set(tags)),
      keep(properties, (existing) => this.properties.set(existing)),
      keep(
        properties.then(({ order_sub_status_enabled }) => (order_sub_status_enabled ? this.orders.getActiveSubStatuses(garage_id) : [])),
        (subStatuses) => this.subStatuses.set(subStatuses),
      ),
      keep(
        // which of its bays count depends on how far the order is
        Promise.all([properties, current]).then(([{ bay_enabled }]) =>
          bay_enabled && order.order_type === 'REPAIR_ORDER' ? this.loadBays() : undefined,
        ),
        () => undefined,
      ),
    ]);
    return exists;
  }

  async loadBays(): Promise<void> {
    const round = ++this.bayRound;
    const order = this.order()!;
    const { order_id, garage_id } = order;
    const bays = await this.bayService.getBayByOrderId(order_id, isInWork(order));
    const noneOf = async (filter: { busy?: false }) => !(await this.bayService.getAllBays(garage_id, { ...filter, status: true })).length;
    // a garage without any bay has no queue for them
    const isWaiting = !bays.length && isInWork(order) && (await noneOf({ busy: false })) && !(await noneOf({}));
    const token = isWaiting ? (await this.bayService.getBayToken(garage_id, order_id)).content[0]?.token_id : undefined;
    if (round !== this.bayRound) return;
    this.bays.set(bays);
    this.bayToken.set(token);
  }

  /** Shows what the page itself changed. An answer to an earlier request for the order doesn't hold it yet. */
  change(change: Partial<Order>): void {
    this.changes++;
    this.order.update((order) => ({ ...order!, ...change }));
  }

  /** A change whose answer got lost may be stored all the same: the page then shows it, and nobody is told of a colleague. */
  async send<T>(change: Promise<T>): Promise<T> {
    try {
      return await change;
    } catch (error) {
      void this.latest.getLatest(this.order()!).then(
        (latest) => latest && this.change(latest),
        () => undefined,
      );
      throw error;
    }
  }

  /** What the backend made of a change. An answer may leave out what didn't change. */
  take(stored: Order): void {
    this.change(Object.fromEntries(Object.entries(stored).filter(([, value]) => value !== null)));
  }

  /** Before anything is built on the shown order. When somebody else changed it, the page shows that and the user looks again. */
  async checkUnchanged(): Promise<boolean> {
    const changed = await this.latest.changedMeanwhile(this.order()!);
    if (!changed) return true;
    this.change(changed);
    await this.util.presentToast(text('Somebody else changed this order. Please check it before you go on.'));
    return false;
  }
}
