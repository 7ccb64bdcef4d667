import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { GarageForm } from './garage-form';

/** Chooses which vehicles the garage repairs. */
@Component({
  selector: 'app-garage-type',
  imports: [FormsModule, IonCard, IonIcon, IonItem, IonRadio, IonRadioGroup],
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Garage type') }} *</h2>
      </div>
      <ion-radio-group
        style="display: block"
        allowEmptySelection
        [attr.aria-label]="t('Garage type')"
        [ngModel]="form.profile().type"
        (ngModelChange)="form.set({ type: $event })"
      >
        <div class="vm-cells" style="--cols: 2">
          @for (type of types; track type.value) {
            <ion-item>
              <ion-icon slot="start" [name]="type.icon" />
              <ion-radio [value]="type.value">{{ t(type.label) }}</ion-radio>
            </ion-item>
          }
        </div>
      </ion-radio-group>
    </ion-card>
  `,
})
export class GarageTypeComponent {
  readonly form = inject(GarageForm);
  readonly t = t;
  readonly types = [
    { value: 'BIKE', icon: 'bicycle', label: text('Bike') },
    { value: 'CAR', icon: 'car', label: text('Car') },
  ];
}
