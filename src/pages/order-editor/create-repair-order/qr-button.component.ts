import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { QrCodesService } from '#blocks/vehicles/qr-codes.service';
import '../icons';
import { OrderForm } from './order-form';

/** Shows the printed QR code with which the vehicle is found at its next visit, or links one to it. */
@Component({
  selector: 'app-qr-button',
  imports: [IonButton, IonIcon],
  template: `
    @if (form.vehicle(); as vehicle) {
      <ion-button [attr.aria-label]="t('QR code')" (click)="open(vehicle.user_car_id)" [disabled]="open.busy()">
        <ion-icon slot="icon-only" name="qr-code" />
      </ion-button>
    }
  `,
})
export class QrButtonComponent {
  private readonly codes = inject(QrCodesService);
  readonly form = inject(OrderForm);
  readonly t = t;

  open = userAction((user_car_id: number) =>
    this.codes.open(
      { user_id: this.form.customer!.user_id, user_car_id },
      {
        header: text('Link QR with vehicle'),
        question: text("Are you sure you want to link the QR code with the vehicle? This can't be undone."),
        confirm: text('Link vehicle'),
      },
    ),
  );
}
