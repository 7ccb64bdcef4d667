import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { guard } from '../../../app/core/busy';
import { t } from '../../../app/core/translation';
import type { GarageProperties } from '../../../backend/garage-properties';
import { RegistrationFieldsComponent } from '../../../domain/vehicles/registration-fields.component';
import { CustomerFacts } from './customer-facts';
import { IntakeState } from './intake.state';
import { ScanningService } from './scanning.service';

/** Plate and VIN, under what the customer has used up of the credit. */
@Component({
  selector: 'app-registration-card',
  imports: [RegistrationFieldsComponent, IonButton, IonCard, IonCardContent, IonIcon, IonProgressBar],
  template: `
    @let intake = state.intake()!;
    <ion-card>
      @if (facts.credit.value(); as credit) {
        @if (credit.credit_limit) {
          <ion-card-content>
            {{ t('Credit') }} ({{ t('Consumed/Alloted') }}):
            <b dir="ltr" [class.vm-due]="(credit.limit_used ?? 0) > credit.credit_limit"
              >{{ credit.limit_used ?? 0 }} / {{ credit.credit_limit }}</b
            >
            <ion-progress-bar [value]="(credit.limit_used ?? 0) / credit.credit_limit" />
          </ion-card-content>
        }
      }
      <app-registration-fields
        [form]="intake.vehicle"
        (formChange)="state.edit({ vehicle: $event })"
        [switches]="switches()"
        [plateLabel]="t('License Plate no.') + ' *'"
        [plateStands]="!!intake.storedVehicle"
      >
        @if (scanning.isAvailable) {
          <ion-button slot="end" fill="clear" [attr.aria-label]="t('Scan VIN')" (click)="scan()" [disabled]="scan.busy()">
            <ion-icon slot="icon-only" name="scan" />
          </ion-button>
        }
      </app-registration-fields>
    </ion-card>
  `,
})
export class RegistrationCardComponent {
  readonly state = inject(IntakeState);
  readonly facts = inject(CustomerFacts);
  readonly scanning = inject(ScanningService);
  readonly t = t;
  readonly switches = input.required<GarageProperties>();

  scan = guard(async () => {
    const vin_number = await this.scanning.readVin();
    if (vin_number) this.state.edit({ vehicle: { ...this.state.intake()!.vehicle, vin_number } });
  });
}
