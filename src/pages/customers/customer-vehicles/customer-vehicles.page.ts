import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { userAction, ReportedError } from '#core/backend/busy';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { VehicleService } from '#backend/vehicles';
import { OwnershipService } from '#blocks/vehicles/ownership.service';
import { VehicleInfoComponent } from '#blocks/vehicles/vehicle-info.component';

@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    VehicleInfoComponent,
    IonButton,
    IonCard,
    IonContent,
    IonIcon,
    IonSelect,
    IonSelectOption,
  ],
  template: `
    <app-header [headerTitle]="t('Vehicles')" [subtitle]="owner?.display_name">
      @if (ownership.mayChange && chosen()) {
        <ion-button [attr.aria-label]="t('Change ownership')" (click)="changeOwner()" [disabled]="changeOwner.busy()">
          <ion-icon slot="icon-only" name="change-owner" />
        </ion-button>
      }
      @if (!page.params.hide_add_vehicle) {
        <ion-button [attr.aria-label]="t('Add new vehicle')" (click)="addVehicle()">
          <ion-icon slot="icon-only" name="add" />
        </ion-button>
      }
    </app-header>
    @if (!vehicles.rows().length && !vehicles.empty()) {
      <ion-content><app-list-end [list]="vehicles" emptyText="" /></ion-content>
    } @else if (owner) {
      <app-vehicle-info [ownerId]="owner.user_id" [vehicle]="chosen()" [kept]="page.params.typed" (saved)="page.close()">
        @if (vehicles.rows().length) {
          <ion-card>
            <ion-select
              labelPlacement="stacked"
              interface="popover"
              toggleIcon="chevron-down"
              [label]="t('Vehicle')"
              [ngModel]="pendingId() ?? chosen()?.user_car_id"
              (ngModelChange)="choose($event)"
            >
              @for (vehicle of vehicles.rows(); track vehicle.user_car_id) {
                <ion-select-option [value]="vehicle.user_car_id">{{ vehicle.display_name }} ({{ vehicle.reg_number }})</ion-select-option>
              }
            </ion-select>
          </ion-card>
        }
      </app-vehicle-info>
    }
  `,
})
export default class CustomerVehiclesPage {
  private readonly service = inject(VehicleService);
  private readonly navigation = inject(NavigationService);
  readonly ownership = inject(OwnershipService);
  readonly page = pageRef<PageParams['CustomerVehiclesPage']>();
  readonly t = t;

  private readonly info = viewChild(VehicleInfoComponent);
  readonly owner = this.page.params.customer_data;
  readonly chosenId = signal((this.page.params.typed ?? this.page.params.vehicle_data)?.user_car_id);
  readonly vehicles = singlePageList(async () => {
    const stored = await this.service.getUserVehicles(this.owner!.user_id);
    if (!stored) throw new ReportedError();
    const requested = this.page.params.user_vehicles?.map(({ user_car_id }) => user_car_id);
    return requested ? stored.filter(({ user_car_id }) => requested.includes(user_car_id)) : stored;
  });
  readonly chosen = computed(
    () => {
      const vehicles = this.vehicles.rows();
      return vehicles.find(({ user_car_id }) => user_car_id === this.chosenId()) ?? vehicles[0];
    },
    // a vehicle that is read again without changes counts as the same, so that the user's input isn't lost
    { equal: (vehicle, other) => JSON.stringify(vehicle) === JSON.stringify(other) },
  );

  constructor() {
    askBeforeLeaving(async () => this.info()?.confirmLeave() ?? true);
    this.load();
    keepTyped(this.page, () => this.info()?.typed());
  }

  private hasBeenShown = false;
  /** Reads the vehicles again, since one may have been added on another page. */
  ionViewWillEnter(): void {
    if (this.hasBeenShown) this.load();
    this.hasBeenShown = true;
  }

  /** The chosen vehicle, while the user is asked about unsaved changes to the previous one. */
  readonly pendingId = signal<number | undefined>(undefined);
  async choose(id: number): Promise<void> {
    this.pendingId.set(id);
    if (await this.info()!.confirmLeave()) this.chosenId.set(id);
    this.pendingId.set(undefined);
  }

  private load(): void {
    if (this.owner) void this.vehicles.reload({ keepRows: true });
  }

  changeOwner = userAction(async () => {
    if (await this.info()!.confirmLeave()) await this.ownership.change(this.chosen()!, this.owner!.user_id);
  });
  addVehicle = userAction(() => this.navigation.push('AddVehiclePage', { customer_data: this.owner! }));
}
