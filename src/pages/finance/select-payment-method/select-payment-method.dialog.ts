import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { CustomerPaymentService, type PaymentMethod } from '#backend/payments';
import { paymentModeText } from '#blocks/money/payment-mode';
import { paymentMethod } from '#blocks/payments/dialogs';

@Component({
  imports: [IonButton, IonFooter, ListPickerComponent],
  template: `
    <app-list-picker
      key="method_name"
      label="method_name"
      [heading]="t('Payment mode')"
      [list]="methods"
      [emptyText]="t('No payment modes')"
      [hasSearch]="false"
      [chosenId]="page.params.chosen"
      (choose)="page.close($event)"
    >
      <ng-template #row let-method>
        <bdi>{{ shownMode(method.method_name) }}</bdi>
      </ng-template>
      <ion-footer>
        <div class="vm-foot">
          <ion-button fill="outline" expand="block" (click)="add()" [disabled]="add.busy()">{{ t('Add new') }}</ion-button>
        </div>
      </ion-footer>
    </app-list-picker>
  `,
})
export default class SelectPaymentMethodDialog {
  private readonly payments = inject(CustomerPaymentService);
  private readonly dialogs = inject(DialogService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  /** `chosen` is the name of the current payment method. */
  readonly page = pageRef<{ chosen?: string }, PaymentMethod>();
  readonly t = t;
  readonly shownMode = paymentModeText;

  readonly methods = singlePageList(() => this.payments.getPaymentMehod(this.garageId));

  constructor() {
    void this.methods.reload();
  }

  add = userAction(async () => {
    const added = await this.dialogs.open(paymentMethod, {});
    if (added) this.page.close(added);
  });
}
