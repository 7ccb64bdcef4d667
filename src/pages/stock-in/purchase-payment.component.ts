import { Component, inject, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { guard } from '../../app/core/busy';
import { DialogService } from '../../app/core/dialogs';
import { t } from '../../app/core/translation';
import { UtilService } from '../../app/core/util';
import { paymentModePicker } from '../finance/dialogs';
import './icons';

/** Whether a purchase is paid or on credit, and how it was paid. */
@Component({
  selector: 'app-purchase-payment',
  imports: [FormsModule, IonButton, IonCard, IonIcon, IonItem, IonToggle],
  template: `
    <ion-card>
      <ion-item>
        <ion-toggle [ngModel]="isPaid()" (ngModelChange)="isPaid.set($event)">
          <b [class]="isPaid() ? 'vm-paid' : 'vm-due'">{{ t(isPaid() ? 'Paid' : 'Credit') }}</b>
        </ion-toggle>
        <ion-button slot="end" fill="clear" [attr.aria-label]="t('Payment Information')" (click)="explain()">
          <ion-icon slot="icon-only" name="info" />
        </ion-button>
      </ion-item>
      @if (isPaid()) {
        <button class="vm-pick" (click)="choose()" [disabled]="choose.busy()">
          <span class="vm-fact">
            <small>{{ t('Payment Mode order') }}</small>
            <bdi>{{ mode() }}</bdi>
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

  readonly isPaid = model.required<boolean>();
  /** The name of a payment method. It is sent with what is on credit, too. */
  readonly mode = model.required<string>();

  choose = guard(async () => {
    const chosen = await this.dialogs.open(paymentModePicker, { chosen: this.mode() });
    if (chosen) this.mode.set(chosen.method_name);
  });

  explain = guard(() =>
    this.util.alert(
      'Payment Information',
      'Partial Payment for expense will be shown as credited and, Full Payment for expense will be shown as Paid, In accounts screen ',
    ),
  );
}
