import { Component, computed, input, linkedSignal, model } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import { MonthFieldComponent } from '#shared/month-field.component';
import type { GarageProperties } from '#backend/garage-properties';
import { PicturesCardComponent } from '#blocks/files/pictures-card.component';
import { labelOf } from './field-label';
import { InsuranceFieldsComponent } from './insurance-fields.component';
import { MakeAndModelComponent } from './make-and-model.component';
import { VehicleDetailsComponent } from './vehicle-details.component';
import type { VehicleForm } from '#rules/vehicles/vehicle-form';
import type { VehiclePapers } from './vehicle-papers';
import { needsMore, isInCollapsedPart } from '#rules/vehicles/vehicle-rules';

/** The details of a vehicle. Its engine, insurance and papers are shown after a tap on "More". Projected content comes first. */
@Component({
  selector: 'app-vehicle-card',
  imports: [
    MonthFieldComponent,
    InsuranceFieldsComponent,
    MakeAndModelComponent,
    PicturesCardComponent,
    VehicleDetailsComponent,
    IonCard,
    IonIcon,
  ],
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Vehicle details') }}</h2>
        <ng-content select="[headSlot]" />
      </div>
      <ng-content />
      <app-make-and-model [(form)]="form" [fixed]="isStored()" />
      <app-month-field
        data-field="purchase_date"
        [label]="labelOf('purchase_date', switches())"
        [time]="form().purchase_date"
        (timeChange)="form.set({ ...form(), purchase_date: $event })"
      />
      @if (more()) {
        <app-vehicle-details [(form)]="form" [switches]="switches()" />
        <app-insurance-fields [(form)]="form" [switches]="switches()" />
      }
      <button class="vm-pick" [attr.aria-expanded]="more()" (click)="more.set(!more())">
        <b>{{ t(more() ? 'Less' : 'More') }}</b>
        <ion-icon [name]="more() ? 'chevron-up' : 'chevron-down'" />
      </button>
    </ion-card>
    @if (more()) {
      <app-pictures-card [heading]="t('Registration certificate')" [queue]="papers().certificate" />
      <app-pictures-card [heading]="t('Insurance')" [queue]="papers().insurance" />
    }
  `,
})
export class VehicleCardComponent {
  readonly t = t;
  readonly labelOf = labelOf;
  readonly form = model.required<VehicleForm>();
  readonly papers = input.required<VehiclePapers>();
  /** Defines which fields are mandatory in this garage. */
  readonly switches = input.required<GarageProperties>();
  /** The vehicle is stored, so make and model can't be changed. */
  readonly isStored = input(false);

  private readonly opened = computed(() => needsMore(this.switches()));
  readonly more = linkedSignal(() => this.opened());

  /** Expands the card if the field is in its collapsed part. */
  reveal(name: string): void {
    if (isInCollapsedPart(name)) this.more.set(true);
  }
}
