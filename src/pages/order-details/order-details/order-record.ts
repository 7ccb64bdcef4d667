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
import type { ChecklistType } from '#backend/value-types';
import { dueAmounts, refundableOf, sumDues } from '#rules/money/due';
import type { OrderSituation } from '#rules/orders/allowed';
import { IN_WORK } from '#rules/orders/status';
import { LatestOrderService } from '#blocks/orders/latest-order.service';

const isInWork = ({ order_status }: Order) => IN_WORK.includes(order_status);

/** An order and everything related to it. Each response updates its own signal, so a failed request doesn't affect the others. */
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
  /** Null if there is none, undefined until it is loaded. */
  readonly inspection = signal<Inspection | null | undefined>(undefined);
  readonly sheets = signal<Partial<Record<ChecklistType, HealthCard>>>({});
  readonly expenses = signal<ExpenseEntry[]>([]);
  readonly gatePass = signal<{ gate_pass_link?: string }>({});
  readonly contract = resource({
    params: () => this.order()?.customer_amc_package_id,
    loader: ({ params }) => this.contracts.getCustomerAmcPackageDataFromCustomerPackageId(params),
  });
  /** The bays that the vehicle is or was in. Undefined until they are loaded. */
  readonly bays = signal<OrderBay[] | undefined>(undefined);
  /** The order's number in the queue while all bays are taken. */
  readonly bayToken = signal<number | undefined>(undefined);
  // Tags, sub-statuses and settings of the garage. Undefined or empty until they are loaded.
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
    refundable: refundableOf(this.payments() ?? []).total,
    ...sumDues([this.amounts()]),
  }));

  // The numbers of the latest loads and change. Responses to earlier requests are ignored.
  private latestLoad = 0;
  private latestChange = 0;
  private latestBayLoad = 0;

  /** Loads the order and everything related to it at the same time. Returns false if the order no longer exists. */
  async load(): Promise<boolean> {
    const order = this.order()!;
    const { order_id, garage_id, external_order_id } = order;
    const load = ++this.latestLoad;
    const { latestChange } = this;
    const applyResponse = async <T>(response: Promise<T>, apply: (value: T) => void) => {
      try {
        const value = await response;
        if (load === this.latestLoad) apply(value);
      } catch (error) {
        // the user was told and can refresh the page
        if (!(error instanceof ReportedError)) throw error;
      }
    };
    let exists = true;
    const properties = this.garageProperties.getGarageProperties();
    this.contract.reload();
    const current = applyResponse(this.latest.getLatest(order), (latest) => {
      exists = !!latest;
      if (latest && latestChange === this.latestChange) this.order.set(latest);
    });
    await Promise.all([
      current,
      applyResponse(this.orders.getPaymentByOrderId(order_id, garage_id), (payments) => this.payments.set(payments)),
      applyResponse(this.orders.getInvoiceV2(order_id, garage_id), (invoices) => this.invoices.set(invoices)),
      applyResponse(this.inspections.getInspections(garage_id, { page: 0, order_id }), ({ inspection_list }) =>
        this.inspection.set(inspection_list[0] ?? null),
      ),
      applyResponse(this.checklists.getHealthCardByOrderId(order_id, garage_id), (sheets) =>
        this.sheets.set(Object.fromEntries(sheets.map((sheet) => [sheet.check_list_type, sheet]))),
      ),
      applyResponse(this.finance.getGarageExpensesV3(garage_id, { ro_external_order_id: external_order_id }), ({ expenses }) =>
        this.expenses.set(expenses),
      ),
      applyResponse(this.orders.getGatePassForOrder(order_id), (gatePass) => this.gatePass.set(gatePass)),
      applyResponse(this.lists.getGarageTags(garage_id), (tags) => this.tags.set(tags)),
      applyResponse(properties, (latest) => this.properties.set(latest)),
      applyResponse(
        properties.then(({ order_sub_status_enabled }) => (order_sub_status_enabled ? this.orders.getActiveSubStatuses(garage_id) : [])),
        (subStatuses) => this.subStatuses.set(subStatuses),
      ),
      applyResponse(
        // which bays are loaded depends on the order's latest status
        Promise.all([properties, current]).then(([{ bay_enabled }]) =>
          bay_enabled && order.order_type === 'REPAIR_ORDER' ? this.loadBays() : undefined,
        ),
        () => undefined,
      ),
    ]);
    return exists;
  }

  async loadBays(): Promise<void> {
    const load = ++this.latestBayLoad;
    const order = this.order()!;
    const { order_id, garage_id } = order;
    const bays = await this.bayService.getBayByOrderId(order_id, isInWork(order));
    const noneOf = async (filter: { busy?: false }) => !(await this.bayService.getAllBays(garage_id, { ...filter, status: true })).length;
    // a garage without bays has no queue for them
    const isWaiting = !bays.length && isInWork(order) && (await noneOf({ busy: false })) && !(await noneOf({}));
    const token = isWaiting ? (await this.bayService.getBayToken(garage_id, order_id)).content[0]?.token_id : undefined;
    if (load !== this.latestBayLoad) return;
    this.bays.set(bays);
    this.bayToken.set(token);
  }

  /** Shows a change that this page has made. Responses to earlier requests for the order are ignored, because they don't include it yet. */
  change(change: Partial<Order>): void {
    this.latestChange++;
    this.order.update((order) => ({ ...order!, ...change }));
  }

  /**
   * Sends a change. If the request fails, the change may be stored all the same, so the order is loaded again. Otherwise the user would be
   * told that a colleague has changed it.
   */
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

  /** Shows the order that the backend returned after a change. Members that are null haven't changed. */
  showStored(stored: Order): void {
    this.change(Object.fromEntries(Object.entries(stored).filter(([, value]) => value !== null)));
  }

  /**
   * Called before actions that rely on the order as it is shown. If a colleague has changed it, shows the latest version, asks the user to
   * check it and returns false.
   */
  async checkUnchanged(): Promise<boolean> {
    const changed = await this.latest.changedMeanwhile(this.order()!);
    if (!changed) return true;
    this.change(changed);
    await this.util.presentToast(text('A colleague has changed this order. Please check it before you continue.'));
    return false;
  }
}
