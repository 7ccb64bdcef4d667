import { Component, inject, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { t } from '#core/words/translation';
import type { GarageProperties } from '#backend/garage-properties';
import { RegistrationFieldsComponent } from '#blocks/vehicles/registration-fields.component';
import { formatAmount } from '#rules/money/rounding';
import { CustomerFacts } from './customer-facts';
import { IntakeState } from './intake.state';

/** Plate and VIN, under what the customer has used up of the credit. */
@Component({
  selector: 'app-registration-card',
  imports: [RegistrationFieldsComponent, IonCard, IonCardContent, IonProgressBar],
  template: `
    @let intake = state.intake()!;
    <ion-card>
      @if (facts.credit.value(); as credit) {
        @if (credit.credit_limit) {
          <ion-card-content>
            {{ t('Credit') }} ({{ t('Consumed/allotted') }}):
            <b dir="ltr" [class.vm-due]="(credit.limit_used ?? 0) > credit.credit_limit"
              >{{ formatAmount(credit.limit_used ?? 0) }} / {{ formatAmount(credit.credit_limit) }}</b
            >
            <ion-progress-bar [value]="(credit.limit_used ?? 0) / credit.credit_limit" />
          </ion-card-content>
        }
      }
      <app-registration-fields
        [form]="intake.vehicle"
        (formChange)="state.edit({ vehicle: $event })"
        [switches]="switches()"
        [plateLabel]="t('License plate no.') + ' *'"
        [plateStands]="!!intake.storedVehicle"
        canScan
      />
    </ion-card>
  `,
})
export class RegistrationCardComponent {
  readonly state = inject(IntakeState);
  readonly facts = inject(CustomerFacts);
  readonly formatAmount = formatAmount;
  readonly t = t;
  readonly switches = input.required<GarageProperties>();
}
