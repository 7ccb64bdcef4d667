import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { t } from '../../../app/core/translation';
import { DayFieldComponent } from '../../../app/shared/day-field.component';
import type { GarageProperties } from '../../../backend/garage-properties';
import { PicturesCardComponent } from '../../../domain/files/pictures-card.component';
import { InsuranceFieldsComponent } from '../../../domain/vehicles/insurance-fields.component';
import { MakeAndModelComponent } from '../../../domain/vehicles/make-and-model.component';
import { VehicleDetailsComponent } from '../../../domain/vehicles/vehicle-details.component';
import type { VehicleForm } from '../../../domain/vehicles/vehicle-form';
import { labelOf, needsMore, standsBehindMore } from '../../../domain/vehicles/vehicle-rules';
import { CustomerFacts } from './customer-facts';
import { IntakeState } from './intake.state';

/** What the vehicle is, and behind "MORE" its engine, insurance and papers. */
@Component({
  selector: 'app-vehicle-card',
  imports: [
    ...[DayFieldComponent, InsuranceFieldsComponent, MakeAndModelComponent, PicturesCardComponent, VehicleDetailsComponent],
    ...[IonButton, IonCard, IonIcon, IonItem],
  ],
  template: `
    @let intake = state.intake()!;
    @let vehicle = intake.vehicle;
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Vehicle Details') }}</h2>
        @if (intake.storedVehicle && facts.hasHistory) {
          <ion-button fill="clear" size="small" (click)="facts.openHistory()">
            <ion-icon slot="start" name="history" />{{ t('View History') }}
          </ion-button>
        }
      </div>
      @if (facts.hasContracts && facts.contract.value()?.customer_package_id; as contractId) {
        <ion-item button [detail]="false" (click)="facts.openContract(contractId)">
          <ion-icon slot="start" name="contract" />{{ t('Maintenance Contract Details') }}
          <ion-icon slot="end" name="chevron-forward" />
        </ion-item>
      }
      <app-make-and-model [form]="vehicle" (formChange)="edit($event)" [fixed]="!!intake.storedVehicle" />
      <app-day-field
        data-field="purchase_date"
        [label]="labelOf('purchase_date', switches())"
        [time]="vehicle.purchase_date"
        (timeChange)="edit({ ...vehicle, purchase_date: $event })"
      />
      @if (more()) {
        <app-vehicle-details [form]="vehicle" (formChange)="edit($event)" [switches]="switches()" />
        <app-insurance-fields [form]="vehicle" (formChange)="edit($event)" [switches]="switches()" />
      }
      <button class="vm-pick" [attr.aria-expanded]="more()" (click)="more.set(!more())">
        <b>{{ t(more() ? 'Less' : 'MORE') }}</b>
        <ion-icon [name]="more() ? 'chevron-up' : 'chevron-down'" />
      </button>
    </ion-card>
    @if (more()) {
      <app-pictures-card [heading]="t('Registration Certificate')" [queue]="state.papers.certificate" />
      <app-pictures-card [heading]="t('Insurance')" [queue]="state.papers.insurance" />
    }
  `,
})
export class VehicleCardComponent {
  readonly state = inject(IntakeState);
  readonly facts = inject(CustomerFacts);
  readonly t = t;
  readonly labelOf = labelOf;
  readonly switches = input.required<GarageProperties>();

  private readonly opened = computed(() => needsMore(this.switches()));
  readonly more = linkedSignal(() => this.opened());

  /** Opens the part in which the field stands. */
  reveal(name: string): void {
    if (standsBehindMore(name)) this.more.set(true);
  }

  edit(vehicle: VehicleForm): void {
    this.state.edit({ vehicle });
  }
}
