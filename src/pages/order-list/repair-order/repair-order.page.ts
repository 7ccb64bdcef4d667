import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { garageToday } from '#core/words/dates';
import { isDesktop, openLink } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { trackChanges } from '#core/backend/http';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList, type ListPage } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import { PEOPLE, type CustomerData } from '#backend/customers';
import { GaragePropertyService } from '#backend/garage-property.service';
import { OrderService } from '#backend/order.service';
import type { Order } from '#backend/orders';
import { CustomerSearchComponent } from '#blocks/customers/customer-search.component';
import { AmountComponent } from '#blocks/money/amount.component';
import { OrderCardComponent } from '#blocks/orders/order-card.component';
import { filterTexts, newOrderFilter, type OrderFilterData } from '#blocks/orders/order-filter';
import { TotalDueService, type TotalDue } from '#blocks/orders/total-due.service';
import { statusLabel } from '#rules/orders/status';
import { orderFilter, orderSorting } from '../dialogs';
import type { Sorting } from '../sorting/sorting.dialog';
import './icons';
import { firstFilter, includesAllDues, filteringStatuses, queryFrom, shownStatuses } from './list-query';
import { OrderActions } from './order-actions';
import { OrderMenuComponent } from './order-menu.component';

interface ListQuery {
  filter: OrderFilterData;
  sorting: Sorting | undefined;
  user_id: number | undefined;
}

/** The orders with certain statuses or of one customer, or those that match a filter. */
@Component({
  imports: [
    AmountComponent,
    CustomerSearchComponent,
    HeaderComponent,
    ListEndComponent,
    OrderCardComponent,
    OrderMenuComponent,
    IonButton,
    IonContent,
    IonIcon,
  ],
  providers: [OrderActions],
  templateUrl: './repair-order.page.html',
})
export default class RepairOrderPage {
  private readonly navigation = inject(NavigationService);
  private readonly backend = inject(OrderService);
  private readonly customers = inject(CustomerService);
  private readonly properties = inject(GaragePropertyService);
  private readonly dueService = inject(TotalDueService);
  private readonly dialogs = inject(DialogService);
  readonly actions = inject(OrderActions);
  readonly page = pageRef<PageParams['RepairOrder']>();
  readonly t = t;
  readonly statusLabel = statusLabel;

  private readonly garage = inject(StorageService).garage;
  /** The statuses that the page was opened for; empty for all orders. */
  readonly group = [this.page.params.status ?? []].flat();
  readonly isDueList = this.group.length === 1 && this.group[0] === 'PAYMENT_DUE';
  readonly isDesktop = isDesktop();
  readonly boardUrl = this.isDesktop && settings.VM_ORDER_WORKFLOW;
  readonly openLink = openLink;

  readonly filter = signal(firstFilter(this.group, garageToday(this.garage.time_zone)));
  /** The filter for all customers. It is restored when the list no longer shows a single customer. */
  private filterForAll = this.filter();
  private readonly sorting = signal<Sorting | undefined>(undefined);
  readonly customer = signal<CustomerData | undefined>(undefined);
  readonly statuses = computed(() =>
    filteringStatuses(this.filter().isDelayed ? this.delayedStatuses(this.filter()) : this.filter().status),
  );
  readonly chips = computed(() => [...this.statuses().map((status) => t(statusLabel(status))), ...filterTexts(this.filter())]);
  /** Delayed orders are listed in the statuses that the page was opened for, regardless of the filter. */
  private readonly delayedStatuses = ({ status }: OrderFilterData) => (this.group.length ? this.group : status);

  readonly list = reloadingList(
    () => ({ filter: this.filter(), sorting: this.sorting(), user_id: this.customer()?.user_id }),
    (page, listQuery) => this.load(page, listQuery),
    'order_id',
  );
  readonly subStatusColors = signal(new Map<string, string>());
  private readonly totalDue = signal<TotalDue>({ total_due: 0, credit_total_due: 0 });
  /** The total is that of the whole garage, so it isn't shown above an incomplete list. */
  readonly hasTotalDue = computed(() => this.isDueList && !this.customer() && includesAllDues(this.filter()));
  readonly due = computed(() => {
    const { total_due, credit_total_due } = this.totalDue();
    const { isCreditOrder } = this.filter();
    return isCreditOrder === null ? total_due + credit_total_due : isCreditOrder ? credit_total_due : total_due;
  });

  constructor() {
    void this.loadSubStatuses();
    if (this.isDueList) void this.loadTotalDue();
  }

  private readonly loadSubStatuses = userAction(async () => {
    if (!(await this.properties.getGarageProperties()).order_sub_status_enabled) return;
    const active = await this.backend.getActiveSubStatuses(this.garage.garage_id);
    this.subStatusColors.set(new Map(active.map(({ name, color }) => [name, color])));
  });

  private readonly loadTotalDue = userAction(async () => this.totalDue.set(await this.dueService.getTotalDue()));

  private readonly hasManyChanges = trackChanges('oms/payment/all', PEOPLE);
  /** The user may return from an order after changing it, paying several orders at once, or correcting the customer's number. */
  readonly ionViewWillEnter = userAction(async () => {
    const { lastOrder } = this.actions;
    if (!lastOrder) return;
    if (this.isDueList) void this.loadTotalDue();
    if (this.hasManyChanges()) return void (await this.list.refresh());
    const query = { include_customer: true, include_invoice: true, include_payment: true, order_id: lastOrder.order_id };
    const { orders } = await this.backend.getOrderSearchV3(this.garage.garage_id, query);
    if (orders[0])
      this.list.replace(
        ({ order_id }) => order_id === lastOrder.order_id,
        () => orders[0],
      );
  });

  /** Most users open an order next, so its page is loaded in advance. */
  ionViewDidEnter(): void {
    setTimeout(() => this.navigation.prepare('OrderDetails'), 500);
  }

  private async load(page: number, listQuery: ListQuery): Promise<ListPage<Order>> {
    const response = await this.request(page, listQuery);
    return { rows: 'content' in response ? response.content : response.orders, last: response.last, total: response.total_elements };
  }

  private request(page: number, { filter, sorting, user_id }: ListQuery) {
    const { garage_id } = this.garage;
    if (filter.isDelayed) return this.backend.delayedOrder(page, this.delayedStatuses(filter), queryFrom(filter, sorting));
    const query = { ...queryFrom(filter, sorting), user_id, page };
    return filter.isCreditOrder === null && !user_id
      ? this.backend.getOrdersForGarageV4(garage_id, query)
      : this.backend.getOrdersForGarageV3(garage_id, query);
  }

  /** Not from the list of cancelled orders, since nobody starts a new order there. */
  readonly mayCreate = !this.group.includes('CANCELLED') && this.navigation.canAccess('CreateCustomer');
  create = userAction(() => this.navigation.push('CreateCustomer'));

  readonly findCustomers = (text: string) =>
    this.customers.getCustomerListOnSearchString(text, this.garage.garage_id, 0, this.filter().status);

  showCustomer(customer?: CustomerData): void {
    if (customer === this.customer()) return;
    if (!this.customer()) this.filterForAll = this.filter();
    // for a single customer, orders with these statuses are shown regardless of their date, until the user chooses a filter
    this.filter.set(customer ? newOrderFilter({ status: this.filter().status }) : this.filterForAll);
    this.customer.set(customer);
  }

  chooseFilter = userAction(async () => {
    const credit = this.isDueList ? (['credit'] as const) : [];
    // the backend can't list the delayed orders of a single customer
    const delay = this.customer() ? [] : (['delay'] as const);
    const choices = ['period', 'orderStatus', 'tags', ...delay, ...credit] as const;
    const filters = { ...this.filter(), status: [...filteringStatuses(this.filter().status)] };
    const filter = await this.dialogs.open(orderFilter, { filters, choices, pastOnly: true });
    if (filter) this.filter.set({ ...filter, status: shownStatuses(filter.status) });
  });

  chooseSorting = userAction(async () => {
    const sorting = await this.dialogs.open(orderSorting, { status: [...this.filter().status] });
    if (sorting) this.sorting.set(sorting);
  });
}
