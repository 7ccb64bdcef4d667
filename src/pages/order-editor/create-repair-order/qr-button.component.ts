import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { guard } from '../../../app/core/busy';
import { StorageService } from '../../../app/core/session';
import { t, text } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { ScanService } from '../../../app/shared/scan-code/scan.service';
import { CustomerService } from '../../../backend/customer.service';
import './icons';
import { OrderForm } from './order-form';

/** Ties a printed code to the vehicle, by which it is found at its next visit. */
@Component({
  selector: 'app-qr-button',
  imports: [IonButton, IonIcon],
  template: `
    @if (scanner.isAvailable) {
      <ion-button [attr.aria-label]="t('Attach QR code')" (click)="attach()" [disabled]="attach.busy()">
        <ion-icon slot="icon-only" name="qr-code" />
      </ion-button>
    }
  `,
})
export class QrButtonComponent {
  private readonly customers = inject(CustomerService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  private readonly form = inject(OrderForm);
  readonly scanner = inject(ScanService);
  readonly t = t;

  attach = guard(async () => {
    const code = await this.scanner.scan();
    const question = text('Are you sure you want to link QR code with Vehicle, once done, it cannot be undone');
    if (!code || !(await this.util.confirm('Link QR with Vehicle', question, 'Link Vehicle'))) return;
    await this.customers.attachQRCode({
      garage_id: this.storage.get('GARAGE_INFO')!.garage_id,
      customer_id: this.form.customer!.user_id,
      vehicle_id: this.form.vehicle()!.user_car_id,
      code,
    });
    await this.util.presentToast('customer attached to barcode', 'done');
  });
}
