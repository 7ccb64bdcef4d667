import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { guard } from '../../../app/core/busy';
import { NavigationService } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { t, text } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { ScanService } from '../../../app/shared/scan-code/scan.service';
import { CustomerService } from '../../../backend/customer.service';
import { QrCodesService } from '../../../domain/vehicles/qr-codes.service';
import './icons';
import { OrderForm } from './order-form';

/** Shows the printed code by which the vehicle is found at its next visit, or ties one to it. */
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
  private readonly customers = inject(CustomerService);
  private readonly codes = inject(QrCodesService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly scanner = inject(ScanService);
  readonly form = inject(OrderForm);
  private readonly garage_id = inject(StorageService).get('GARAGE_INFO')!.garage_id;
  readonly t = t;

  /** A code can't be taken off again, so a second one is offered to no vehicle. */
  open = guard(async (user_car_id: number) => {
    const { user_id } = this.form.customer!;
    const qr_codes = await this.codes.codesOf(this.garage_id, { user_id, user_car_id });
    if (qr_codes.length) await this.navigation.push('AttachQrPage', { qrPaginatedData: { qr_codes } });
    else if (this.scanner.isAvailable) await this.attach(user_id, user_car_id);
    else await this.util.presentToast('No QR code yet. Scan one with a phone or tablet.');
  });

  private async attach(customer_id: number, vehicle_id: number): Promise<void> {
    const code = await this.scanner.scan();
    const question = text('Are you sure you want to link QR code with Vehicle, once done, it cannot be undone');
    if (!code || !(await this.util.confirm('Link QR with Vehicle', question, 'Link Vehicle'))) return;
    await this.customers.attachQRCode({ garage_id: this.garage_id, customer_id, vehicle_id, code });
    await this.util.presentToast('customer attached to barcode', 'done');
  }
}
