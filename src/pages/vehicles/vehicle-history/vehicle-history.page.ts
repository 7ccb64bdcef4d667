import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { guard } from '../../../app/core/busy';
import { isDesktop } from '../../../app/core/device';
import { DialogService } from '../../../app/core/dialogs';
import { NavigationService, pageRef } from '../../../app/core/navigation';
import type { PageParams } from '../../../app/core/page-table';
import { StorageService } from '../../../app/core/session';
import { t, text } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { ListEndComponent } from '../../../app/shared/list-end.component';
import { PagedList } from '../../../app/shared/paged-list';
import { CustomerService } from '../../../backend/customer.service';
import type { CustomerData } from '../../../backend/customers';
import type { Order } from '../../../backend/orders';
import { AmcService, type CustomerAmcPackage } from '../../../backend/packages';
import type { UserCar } from '../../../backend/vehicles';
import { ContractCardComponent } from '../../../domain/contracts/contract-card.component';
import { ContactService } from '../../../domain/customers/contact.service';
import { OrderCardComponent } from '../../../domain/orders/order-card.component';
import { newOrderFilter } from '../../../domain/orders/order-filter';
import { orderFilter } from '../../order-list/dialogs';
import '../icons';

/** What was done to a vehicle, in this garage and its other branches. */
@Component({
  imports: [ContractCardComponent, HeaderComponent, IonButton, IonCard, IonContent, IonIcon, ListEndComponent, OrderCardComponent],
  templateUrl: './vehicle-history.page.html',
})
export default class VehicleHistoryPage {
  private readonly customers = inject(CustomerService);
  private readonly contracts = inject(AmcService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly contact = inject(ContactService);
  private readonly garageId = inject(StorageService).get('GARAGE_INFO')!.garage_id;
  private readonly params = pageRef<PageParams['VehicleHistoryPage']>().params;
  readonly isDesktop = isDesktop();
  readonly t = t;

  readonly vehicle = this.params.vehicle_data;
  readonly owner = signal<CustomerData | undefined>(undefined);
  private readonly car = signal<UserCar | undefined>(undefined);
  readonly contract = signal<CustomerAmcPackage | undefined>(undefined);
  readonly filter = signal(newOrderFilter());
  readonly orders = new PagedList(
    async (page, { from, to }) => {
      const { orders: rows, last } = await this.customers.getOrdersByVehicleId(this.garageId, page, this.vehicle!.reg_number!, from, to);
      return { rows, last };
    },
    { question: () => this.filter().range_values },
  );

  /** Whoever comes back may have made an order or changed the vehicle. */
  ionViewWillEnter(): void {
    if (!this.vehicle) return;
    if (this.vehicle.reg_number) void this.orders.reload({ keepRows: true });
    void this.loadOwner();
  }

  private readonly loadOwner = guard(async () => {
    const { user_id, user_car_id } = this.vehicle!;
    const owner = await this.customers.getCustomerById(user_id);
    this.owner.set(owner);
    this.car.set(owner.customer_details?.user_cars?.find((car) => car.user_car_id === user_car_id));
    const contract = await this.contracts.getCustomerAmcPackage(user_id, user_car_id, true);
    this.contract.set(contract?.customer_package_id ? (contract as CustomerAmcPackage) : undefined);
  });

  chooseFilter = guard(async () => {
    const filter = await this.dialogs.open(orderFilter, { filters: this.filter(), choices: ['period'], pastOnly: true });
    if (!filter) return;
    this.filter.set(filter);
    await this.orders.reload();
  });

  showMenu = guard(async () => {
    const [customer_data, vehicle_data] = [this.owner(), this.car()];
    if (!customer_data || !vehicle_data) return;
    const createOrder = {
      text: text('Create repair order'),
      icon: 'new-order',
      run: () => this.navigation.push('CreateCustomer', { customer_data, vehicle_data }),
    };
    const editVehicle = {
      text: text('Edit Vehicle'),
      icon: 'edit',
      run: () => this.navigation.push('CustomerVehiclesPage', { customer_data, user_vehicles: [vehicle_data], hide_add_vehicle: true }),
    };
    const mayCreate = !this.params.from && this.navigation.canAccess('CreateCustomer');
    await this.util.actions(this.vehicle!.vehicle_display_name ?? '', mayCreate ? [createOrder, editVehicle] : [editVehicle]);
  });

  /** The other branches keep theirs to themselves. */
  open = guard(async (order: Order) => {
    if (order.garage_id === this.garageId) await this.navigation.push('OrderDetails', { order });
    else await this.util.presentToast('This order belongs to another branch');
  });
}
