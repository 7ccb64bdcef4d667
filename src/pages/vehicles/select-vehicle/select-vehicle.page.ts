import { Component, inject, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { toCapitals } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList, type ListPage } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import { type UserCar, type VehicleSearchEntry, VehicleService } from '#backend/vehicles';
import { VehicleInfoComponent } from '#blocks/vehicles/vehicle-info.component';
import '../icons';

interface Row {
  user_car_id: number;
  name?: string | null;
  plate?: string | null;
  /** The complete record. Missing in search results, which contain only names and plates. */
  vehicle?: UserCar;
}

const toRow = ({ user_car_id, reg_number: plate }: UserCar | VehicleSearchEntry, name: string | null | undefined): Row => ({
  user_car_id,
  plate,
  name,
});

/** Lists a customer's vehicles. As a dialog, it returns the vehicle that the user chooses or adds. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonIcon, ListPageComponent, VehicleInfoComponent],
  template: `
    @if (isAdding() && owner) {
      <app-header [headerTitle]="t('Add new vehicle')" [subtitle]="owner.display_name" />
      <app-vehicle-info [ownerId]="owner.user_id" (saved)="page.close($event)" />
    } @else {
      <app-list-page
        [heading]="t('Vehicles')"
        [subtitle]="owner?.display_name"
        [hint]="t('Search')"
        [pause]="300"
        [(query)]="query"
        [list]="list"
        emptyIcon="car"
        [emptyText]="t('No vehicles found')"
      >
        @if (mayAdd) {
          <ion-button bar [attr.aria-label]="t('Add new vehicle')" (click)="add()"><ion-icon slot="icon-only" name="add" /></ion-button>
        }
        @if (mayAdd) {
          <ion-button empty fill="outline" (click)="add()">{{ t('Add new vehicle') }}</ion-button>
        }
        <ion-card>
          @for (vehicle of list.rows(); track vehicle.user_car_id) {
            <button class="vm-pick" (click)="choose(vehicle)" [disabled]="choose.busy()">
              <span class="vm-bar"
                ><b
                  ><bdi>{{ vehicle.name }}</bdi></b
                >
                @if (vehicle.plate) {
                  <span class="vm-plate">{{ capitals(vehicle.plate) }}</span>
                }
              </span>
              <ion-icon name="chevron-forward" />
            </button>
          }
        </ion-card>
      </app-list-page>
    }
  `,
})
export default class SelectVehiclePage {
  private readonly vehicles = inject(VehicleService);
  private readonly customers = inject(CustomerService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<PageParams['SelectVehiclePage'], UserCar>();
  readonly capitals = toCapitals;
  readonly t = t;
  readonly owner = this.page.params.customerData;
  readonly mayAdd = !!this.owner;
  /** Whether the dialog shows the form for a new vehicle. */
  readonly isAdding = signal(false);
  private readonly info = viewChild(VehicleInfoComponent);

  readonly query = signal('');
  readonly list = reloadingList(this.query, async (page, query): Promise<ListPage<Row>> => {
    if (!this.owner) return { rows: [], last: true };
    const { user_id } = this.owner;
    if (!query) {
      const { content, last } = await this.vehicles.getCusstomerVehicle(user_id, page);
      return { rows: content.map((vehicle) => ({ ...toRow(vehicle, vehicle.display_name), vehicle })), last };
    }
    const { vehicle_response, last } = await this.vehicles.vehicleSearchByCustomerId(this.garageId, user_id, query, page);
    return { rows: vehicle_response.map((entry) => toRow(entry, entry.vehicle_display_name)), last };
  });

  constructor() {
    askBeforeLeaving(async () => this.info()?.confirmLeave() ?? true);
  }

  private hasBeenShown = false;
  /** Reads the vehicles again, since one may have been added on another page. */
  ionViewWillEnter(): void {
    if (this.hasBeenShown) void this.list.reload({ keepRows: true });
    this.hasBeenShown = true;
  }

  choose = userAction(async (row: Row) => {
    const vehicle = row.vehicle ?? (await this.loadVehicle(row));
    if (!vehicle) return this.util.presentToast('This vehicle belongs to another customer now');
    if (this.page.isDialog) return this.page.close(vehicle);
    const { user_id, display_name: user_display_name, mobile_number: user_phone } = this.owner!;
    const { user_car_id, display_name, reg_number } = vehicle;
    const names = { vehicle_display_name: display_name ?? '', reg_number: reg_number ?? '' };
    const vehicle_data = { user_car_id, user_id, user_display_name, user_phone, ...names };
    await this.navigation.push('VehicleHistoryPage', { vehicle_data });
  });

  private async loadVehicle({ user_car_id }: Row): Promise<UserCar | undefined> {
    const { customer_details } = await this.customers.getCustomerById(this.owner!.user_id);
    return customer_details?.user_cars?.find((userCar) => userCar.user_car_id === user_car_id);
  }

  add = userAction(async () => {
    if (this.page.isDialog) this.isAdding.set(true);
    else await this.navigation.push('AddVehiclePage', { customer_data: this.owner! });
  });
}
