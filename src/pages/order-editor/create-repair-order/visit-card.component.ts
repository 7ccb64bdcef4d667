import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { GaragePropertyService } from '#backend/garage-property.service';
import '../icons';
import { OrderForm } from './order-form';
import { NumberReader, ODOMETER } from '#blocks/money/parse-number';

/** The customer and the vehicle, with its odometer reading and maintenance contracts. */
@Component({
  selector: 'app-visit-card',
  imports: [IonButton, IonCard, IonCardContent, IonIcon],
  styles: `
    .reserved {
      grid-column: 1 / -1;
      min-height: 44px;
    }
  `,
  template: `
    <ion-card>
      <ion-card-content class="vm-cols">
        <div class="vm-who">
          <ion-icon name="customer" />
          <div>
            <b
              ><bdi>{{ form.customer?.display_name }}</bdi></b
            ><span dir="ltr">{{ form.customer?.mobile_number }}</span>
          </div>
        </div>
        @if (form.vehicle(); as vehicle) {
          <div class="vm-who">
            <ion-icon name="car" />
            <div>
              <b
                ><bdi>{{ vehicle.display_name }}</bdi></b
              ><span class="vm-plate">{{ vehicle.reg_number }}</span>
            </div>
          </div>
        }
      </ion-card-content>
      <div class="vm-cells" [style.--cols]="canEditVehicle ? 2 : 1">
        @if (canEditVehicle) {
          <ion-button fill="clear" (click)="editVehicle()" [disabled]="editVehicle.busy()">
            <ion-icon slot="start" name="edit" />{{ t('Edit vehicle') }}
          </ion-button>
        }
        <ion-button fill="clear" (click)="editOdometer()">
          <ion-icon slot="start" name="odometer" />
          @if (form.odometer(); as reading) {
            <span>{{ reading }} {{ t(unit) }}</span>
          } @else {
            {{ t('Odometer') }}
          }
        </ion-button>
        @if (sellsContracts()) {
          <ion-button fill="clear" (click)="chooseContract()">{{ t('Maintenance contract') }}</ion-button>
          <ion-button fill="clear" (click)="showContracts()">{{ t('Maintenance history') }}</ion-button>
        } @else if (reservesSpace) {
          <span class="reserved"></span>
        }
      </div>
    </ion-card>
  `,
})
export class VisitCardComponent {
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly numbers = inject(NumberReader);
  readonly form = inject(OrderForm);
  readonly t = t;

  private readonly inMiles = inject(StorageService).get('GARAGE_INFO')?.country_code === 'USA';
  readonly unit = this.inMiles ? text('Miles') : text('Km');
  readonly canEditVehicle = !!this.form.vehicle();

  /** Reserves space for the contract buttons while it isn't known whether the garage sells contracts, so that the page doesn't jump. */
  readonly reservesSpace = this.canEditVehicle && !inject(GaragePropertyService).latest;
  readonly sellsContracts = computed(() => !!this.form.properties().amc_enabled && !!this.form.vehicle());

  chooseContract = userAction(() =>
    this.navigation.push('MaintenanceContractPage', {
      customer_id: this.form.customer!.user_id,
      user_car_id: this.form.vehicle()!.user_car_id,
    }),
  );
  showContracts = userAction(() =>
    this.navigation.push('AmcHistoryComponent', {
      type: 'Vehicle',
      url: 'amc_history',
      customerId: this.form.customer!.user_id,
      userVehicleId: this.form.vehicle()!.user_car_id,
    }),
  );

  editVehicle = userAction(() =>
    this.navigation.push('CustomerVehiclesPage', { customer_data: this.form.customer!, vehicle_data: this.form.vehicle() }),
  );

  editOdometer = userAction(async () => {
    const placeholder = this.inMiles ? text('Miles*') : text('Km*');
    const field = this.numbers.promptField({ placeholder, value: this.form.odometer()?.toString() }, ODOMETER);
    const { number } = this.numbers.parse((await this.util.enter('Odometer', field, 'Add')) ?? '', ODOMETER);
    if (number !== undefined) this.form.odometer.set(number);
  });
}
