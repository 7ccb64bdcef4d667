import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { t } from '../../../app/core/translation';
import { ADDRESS_PARTS } from './address-parts';
import { GarageForm } from './garage-form';
import { ProfileFieldComponent } from './profile-field.component';

@Component({
  selector: 'app-address-parts',
  imports: [IonCard, ProfileFieldComponent],
  template: `
    <ion-card>
      @for (part of parts; track part.name) {
        <app-profile-field
          [name]="part.name"
          [label]="t(part.label)"
          [required]="!!part.required && form.isSaudi()"
          [digits]="!!part.digits && form.isSaudi()"
        />
      }
    </ion-card>
  `,
})
export class AddressPartsComponent {
  readonly form = inject(GarageForm);
  readonly t = t;
  readonly parts = ADDRESS_PARTS;
}
