import { Component, inject, model } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { paymentModeText } from '#blocks/money/payment-mode';
import { paymentModePicker } from '#pages/finance/dialogs';
import './icons';

/** Edits whether a purchase is paid or on credit, and the payment mode. */
@Component({
  selector: 'app-purchase-payment',
  imports: [IonButton, IonCard, IonIcon],
  styles: `
    .vm-head {
      padding-block: 8px;
    }
    .vm-switch {
      flex: 1;
    }
  `,
  template: `
    <ion-card>
      <div class="vm-head">
        <div class="vm-switch" role="group" [attr.aria-label]="t('Payment')">
          <button type="button" [attr.aria-pressed]="!isPaid()" (click)="isPaid.set(false)">{{ t('Credit') }}</button>
          <button type="button" [attr.aria-pressed]="isPaid()" (click)="isPaid.set(true)">{{ t('Paid') }}</button>
        </div>
        <ion-button fill="clear" [attr.aria-label]="t('Payment information')" (click)="explain()">
          <ion-icon slot="icon-only" name="info" />
        </ion-button>
      </div>
      @if (isPaid()) {
        <button class="vm-pick" (click)="choose()" [disabled]="choose.busy()">
          <span class="vm-fact">
            <small>{{ t('Payment mode') }}</small>
            <bdi>{{ shownMode(mode()) }}</bdi>
          </span>
          <ion-icon name="chevron-forward" />
        </button>
      }
    </ion-card>
  `,
})
export class PurchasePaymentComponent {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly t = t;
  readonly shownMode = paymentModeText;

  readonly isPaid = model.required<boolean>();
  /** The name of a payment mode. It is also sent for purchases on credit. */
  readonly mode = model.required<string>();

  choose = userAction(async () => {
    const chosen = await this.dialogs.open(paymentModePicker, { chosen: this.mode() });
    if (chosen) this.mode.set(chosen.method_name);
  });

  explain = userAction(() =>
    this.util.alert(
      'Payment information',
      'In the accounts, an expense that is paid in part is shown as credit, one that is paid in full as paid.',
    ),
  );
}
