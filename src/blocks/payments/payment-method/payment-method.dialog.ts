import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { CustomerPaymentService, type PaymentMethod } from '#backend/payments';
import { isCalledCash } from '#blocks/money/payment-mode';

const MAX_NAME_LENGTH = 100;
const TOO_LONG = text('Maximum of 100 characters are allowed');

/** Adds a payment method, or renames, activates or deactivates an existing one. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonFooter, IonInput, IonItem, IonToggle],
  template: `
    <app-header [headerTitle]="t(stored ? 'Edit payment mode' : 'Create new payment mode')" />
    <ion-input labelPlacement="stacked" [label]="t('Payment mode') + ' *'" [ngModel]="name()" (ngModelChange)="rename($event)" />
    <ion-item>
      <ion-toggle [(ngModel)]="active">{{ t(active() ? 'Active' : 'Inactive') }}</ion-toggle>
    </ion-item>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t(stored ? 'Update' : 'Submit') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class PaymentMethodDialog {
  private readonly payments = inject(CustomerPaymentService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<{ paymentData?: PaymentMethod }, PaymentMethod>();
  readonly t = t;

  readonly stored = this.page.params.paymentData;
  readonly name = signal(this.stored?.method_name ?? '');
  readonly active = signal(this.stored?.active ?? true);

  constructor() {
    askBeforeLosing(() => [this.name(), this.active()]);
  }

  rename(name: string): void {
    this.name.set(name);
    if (name.length > MAX_NAME_LENGTH) void this.util.presentToast(TOO_LONG);
  }

  save = userAction(async () => {
    const method = { garage_id: this.garageId, active: this.active(), generic: false, method_name: this.name() };
    if (!method.method_name.trim()) return this.util.presentToast('Please add payment method');
    if (method.method_name.length > MAX_NAME_LENGTH) return this.util.presentToast(TOO_LONG);
    if (method.method_name !== this.stored?.method_name && isCalledCash(method.method_name))
      return this.util.presentToast('This name already exists');
    if (!this.stored && !method.active) return this.util.presentToast('A new payment mode must be active');
    if (!(await this.util.confirm('Are you sure you want to continue?', '', 'OK'))) return;
    if (!this.stored) return this.page.close(await this.payments.addNewPaymentMethod(method));
    const updated = await this.payments.updatePaymentMethod({ ...method, updated_at: this.stored.updated_at }, this.stored.method_id!);
    void this.util.presentToast('Updated successfully', 'done');
    this.page.close(updated);
  });
}
