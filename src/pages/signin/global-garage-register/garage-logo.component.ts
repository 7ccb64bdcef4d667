import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import { GarageForm } from './garage-form';

@Component({
  selector: 'app-garage-logo',
  imports: [IonButton, IonIcon],
  template: `
    <figure>
      @if (form.profile().logo_url; as logo) {
        <img [src]="logo" [alt]="t('Garage logo')" />
      } @else {
        {{ t('No logo yet') }}
      }
    </figure>
    <ion-button fill="outline" size="small" (click)="form.chooseLogo()" [disabled]="form.chooseLogo.busy()">
      <ion-icon slot="start" name="camera" />{{ t(form.profile().logo_url ? 'Update logo' : 'Add logo') }}
    </ion-button>
  `,
  host: { class: 'vm-frame' },
})
export class GarageLogoComponent {
  readonly form = inject(GarageForm);
  readonly t = t;
}
