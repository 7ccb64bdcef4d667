import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { guard } from '../../../app/core/busy';
import { pageRef } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { t, text } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { CustomerPaymentService, type PaymentMethod } from '../../../backend/payments';

const LONGEST = 100;
const TOO_LONG = text('Maximum of 100 characters are allowed');

/** One more way in which money reaches the garage. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonFooter, IonInput, IonItem, IonToggle],
  template: `
    <app-header [headerTitle]="t('Create New Payment Mode')" />
    <ion-input labelPlacement="stacked" [label]="t('Payment mode') + ' *'" [ngModel]="name()" (ngModelChange)="rename($event)" />
    <ion-item>
      <ion-toggle [(ngModel)]="active">{{ t(active() ? 'Active' : 'InActive') }}</ion-toggle>
    </ion-item>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="create()" [disabled]="create.busy()">{{ t('Submit') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class PaymentMethodDialog {
  private readonly payments = inject(CustomerPaymentService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).get('GARAGE_INFO')!.garage_id;
  readonly page = pageRef<object, PaymentMethod>();
  readonly t = t;

  readonly name = signal('');
  readonly active = signal(true);

  rename(name: string): void {
    this.name.set(name);
    if (name.length > LONGEST) void this.util.presentToast(TOO_LONG);
  }

  create = guard(async () => {
    const method_name = this.name();
    if (!method_name.trim()) return this.util.presentToast('Please Add payment method');
    if (method_name.length > LONGEST) return this.util.presentToast(TOO_LONG);
    if (!this.active()) return this.util.presentToast('A new payment mode must be active');
    if (!(await this.util.confirm('Are you sure you want to continue?', '', 'Ok'))) return;
    this.page.close(await this.payments.addNewPaymentMethod({ garage_id: this.garageId, active: true, generic: false, method_name }));
  });
}
