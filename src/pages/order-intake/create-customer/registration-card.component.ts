import { Component, inject, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { t } from '#core/words/translation';
import type { GarageProperties } from '#backend/garage-properties';
import { RegistrationFieldsComponent } from '#blocks/vehicles/registration-fields.component';
import { IntakeState } from './intake.state';

/** The vehicle's license plate and VIN. */
@Component({
  selector: 'app-registration-card',
  imports: [RegistrationFieldsComponent, IonCard],
  template: `
    @let intake = state.intake()!;
    <ion-card>
      <app-registration-fields
        [form]="intake.vehicle"
        (formChange)="state.edit({ vehicle: $event })"
        [switches]="switches()"
        [plateLabel]="t('License plate no.') + ' *'"
        [isPlateFixed]="!!intake.storedVehicle"
        canScan
      />
    </ion-card>
  `,
})
export class RegistrationCardComponent {
  readonly state = inject(IntakeState);
  readonly t = t;
  readonly switches = input.required<GarageProperties>();
}
