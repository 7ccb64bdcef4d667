import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { RewriteDirective } from '#shared/rewrite.directive';
import { MakeAndModelComponent } from '#blocks/vehicles/make-and-model.component';
import { newVehicle } from '#rules/vehicles/vehicle-form';
import { withoutSpaces } from '#rules/vehicles/vehicle-rules';
import './icons';
import { Sale } from './sale';

/** The customer and, if there is one, the vehicle. */
@Component({
  selector: 'app-buyer-card',
  imports: [FormsModule, IonButton, IonCard, IonCardContent, IonIcon, IonInput, MakeAndModelComponent, RewriteDirective],
  template: `
    @if (sale.customer(); as customer) {
      <ion-card>
        <ion-card-content class="vm-cols">
          <div class="vm-who">
            <ion-icon name="customer" />
            <div>
              <b
                ><bdi>{{ customer.display_name }}</bdi></b
              ><span dir="ltr">{{ customer.mobile_number }}</span>
              @if (customer.email) {
                <span dir="ltr">{{ customer.email }}</span>
              }
            </div>
          </div>
          @if (sale.vehicle(); as vehicle) {
            <div class="vm-who">
              <ion-icon name="car" />
              <div>
                <b
                  ><bdi>{{ vehicle.display_name }}</bdi></b
                >
                @if (vehicle.reg_number) {
                  <span class="vm-plate">{{ vehicle.reg_number }}</span>
                }
              </div>
            </div>
          }
        </ion-card-content>
        <div class="vm-cells" [style.--cols]="mayAddVehicle() ? 2 : 1">
          <ion-button fill="clear" (click)="edit()" [disabled]="edit.busy()"
            ><ion-icon slot="start" name="edit" />{{ t('Edit customer') }}</ion-button
          >
          @if (mayAddVehicle()) {
            <ion-button fill="clear" (click)="addVehicle()"><ion-icon slot="start" name="add" />{{ t('Add vehicle') }}</ion-button>
          }
        </div>
      </ion-card>
      @if (sale.newVehicle(); as vehicle) {
        <ion-card>
          <div class="vm-head">
            <h2>{{ t('New vehicle') }}</h2>
            <button class="vm-tap" [attr.aria-label]="t('Remove')" (click)="sale.newVehicle.set(undefined)">
              <ion-icon name="close" />
            </button>
          </div>
          <ion-input
            labelPlacement="stacked"
            autocapitalize="characters"
            autocomplete="off"
            maxlength="50"
            [label]="t('Registration number') + ' *'"
            [rewrite]="withoutBlank"
            [ngModel]="vehicle.reg_number"
            (ngModelChange)="sale.newVehicle.set({ ...vehicle, reg_number: $event })"
          />
          <app-make-and-model [form]="vehicle" (formChange)="sale.newVehicle.set($event)" />
        </ion-card>
      }
    }
  `,
})
export class BuyerCardComponent {
  private readonly navigation = inject(NavigationService);
  readonly sale = inject(Sale);
  readonly t = t;
  readonly withoutBlank = withoutSpaces;

  mayAddVehicle(): boolean {
    return !this.sale.vehicle() && !this.sale.newVehicle();
  }
  addVehicle(): void {
    this.sale.newVehicle.set(newVehicle());
  }
  edit = userAction(() => this.navigation.push('CustomerInfoPage', { customer_data: this.sale.customer()! }));
}
