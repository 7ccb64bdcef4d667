import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { isDesktop } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { PagedList, singlePageList } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import type { Order } from '#backend/orders';
import { AmcService, type CustomerAmcPackage } from '#backend/contracts';
import { ContractCardComponent } from '#blocks/contracts/contract-card.component';
import { ContactService } from '#blocks/customers/contact.service';
import { newOrderFilter, periodCaption } from '#blocks/orders/order-filter';
import { orderFilter } from '#pages/order-list/dialogs';
import '../icons';
import { PastOrderComponent } from './past-order.component';
import { SalesReturnsComponent } from '#blocks/orders/sales-returns.component';
import { VehicleMenu } from './vehicle-menu';

/** Lists the orders of a vehicle in this garage and its other branches. */
@Component({
  imports: [
    ContractCardComponent,
    HeaderComponent,
    ListEndComponent,
    PastOrderComponent,
    SalesReturnsComponent,
    IonButton,
    IonCard,
    IonContent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
  ],
  providers: [VehicleMenu],
  templateUrl: './vehicle-history.page.html',
})
export default class VehicleHistoryPage {
  private readonly customers = inject(CustomerService);
  private readonly contracts = inject(AmcService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly menu = inject(VehicleMenu);
  readonly contact = inject(ContactService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly params = pageRef<PageParams['VehicleHistoryPage']>().params;
  readonly isDesktop = isDesktop();
  readonly t = t;

  readonly vehicle = this.params.vehicle_data;
  readonly owners = singlePageList(async () => [await this.customers.getCustomerById(this.vehicle!.user_id)]);
  readonly owner = computed(() => this.owners.rows()[0]);
  /** Undefined if the vehicle has another owner now. */
  private readonly car = computed(() =>
    this.owner()?.customer_details?.user_cars?.find(({ user_car_id }) => user_car_id === this.vehicle!.user_car_id),
  );
  /** The current name, because it may have changed since the page was opened. */
  readonly name = computed(() => this.car()?.display_name ?? this.vehicle?.vehicle_display_name);
  readonly plate = computed(() => this.car()?.reg_number ?? this.vehicle?.reg_number);
  private readonly contractsInUse = singlePageList(async () => {
    const { user_id, user_car_id } = this.vehicle!;
    const contract = await this.contracts.getCustomerAmcPackage(user_id, user_car_id, true);
    return contract?.customer_package_id ? [contract as CustomerAmcPackage] : [];
  });
  readonly contract = computed(() => this.contractsInUse.rows()[0]);

  readonly tab = signal<'history' | 'returns'>('history');
  readonly filter = signal(newOrderFilter());
  readonly period = computed(() => periodCaption(this.filter()));
  readonly orders = new PagedList(
    async (page, { plate, days }) => {
      // without a plate, the backend would return all orders of the group
      if (!plate) return { rows: [], last: true };
      const { orders: rows, last } = await this.customers.getOrdersByVehicleId(this.garageId, page, plate, days.from, days.to);
      return { rows, last };
    },
    { query: () => ({ plate: this.plate(), days: this.filter().range_values }) },
  );
  readonly returns = new PagedList(async (page) => {
    const { user_car_id, user_id } = this.vehicle!;
    const { content: rows, last } = await this.customers.getOrderReturnbyCustomer(this.garageId, page, user_car_id, user_id);
    return { rows, last };
  });

  /** Reads everything again, since the user may have created an order or changed the vehicle on another page. */
  ionViewWillEnter(): void {
    if (!this.vehicle) return;
    void this.orders.reload({ keepRows: true });
    if (this.tab() === 'returns') void this.returns.reload({ keepRows: true });
    void this.loadOwner();
  }

  private async loadOwner(): Promise<void> {
    const { user_id, user_car_id } = this.vehicle!;
    const plate = this.plate();
    await this.owners.reload({ keepRows: true });
    if (this.owners.failed()) return;
    if (this.plate() !== plate) void this.orders.reload();
    void this.menu.load(user_id, user_car_id);
    void this.contractsInUse.reload({ keepRows: true });
  }

  choose(tab: unknown): void {
    this.tab.set(tab as 'history' | 'returns');
    if (tab === 'returns') void this.returns.reload({ keepRows: true });
  }

  chooseFilter = userAction(async () => {
    const filter = await this.dialogs.open(orderFilter, { filters: this.filter(), choices: ['period'], pastOnly: true });
    if (!filter) return;
    this.filter.set(filter);
    await this.orders.reload();
  });

  showMenu = userAction(async () => {
    if (!this.owner()) await this.loadOwner();
    const [owner, car] = [this.owner(), this.car()];
    if (!owner) return;
    if (car) await this.menu.show(owner, car, !!this.params.from);
    else await this.util.presentToast('This vehicle belongs to another customer now');
  });

  showContracts = userAction(() => {
    const { user_id: customerId, user_car_id: userVehicleId } = this.vehicle!;
    return this.navigation.push('AmcHistoryComponent', { type: 'Vehicle', url: 'amc_history', customerId, userVehicleId });
  });
  showOutsourced = userAction(() =>
    this.navigation.push('AmcHistoryComponent', {
      type: 'Outsourced',
      url: 'outsourced_history',
      customerData: this.owner(),
      userVehicleId: this.vehicle!.user_car_id,
      reg_number: this.plate(),
    }),
  );

  /** Opens an order, unless it belongs to another branch, since users can't open those. */
  open = userAction(async (order: Order) => {
    if (order.garage_id === this.garageId) await this.navigation.push('OrderDetails', { order });
    else await this.util.presentToast('This order belongs to another branch');
  });
}
