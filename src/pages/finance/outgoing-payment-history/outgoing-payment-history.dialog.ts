import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { dayOfTime } from '#core/words/dates';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { OutgoingPayment } from '#backend/ledgers';
import { AmountComponent } from '#blocks/money/amount.component';
import { paymentModeText } from '#blocks/money/payment-mode';
import { formatAmount } from '#rules/money/rounding';

/** Lists the payments and refunds of an expense. */
@Component({
  imports: [AmountComponent, HeaderComponent, IonCard, IonCardContent, IonContent],
  template: `
    <app-header [headerTitle]="t('Outgoing payment history')" />
    <ion-content>
      @if (payments.length) {
        <ion-card>
          @for (payment of payments; track $index) {
            <ion-card-content class="vm-bar">
              <app-amount class="vm-sum" [of]="payment.amount" />
              @if (payment.currency_code && payment.currency_code !== currency) {
                <span dir="ltr">({{ formatAmount(payment.currency_value) }} {{ payment.currency_code }})</span>
              }
              <bdi class="vm-chip">{{ shownMode(payment.payment_channel) }}</bdi>
              @if (payment.reference_number; as number) {
                <bdi>({{ number }})</bdi>
              }
              <span class="vm-note vm-end" dir="ltr">{{ dayOf(payment) }}</span>
            </ion-card-content>
          }
        </ion-card>
      } @else {
        <div class="vm-state" role="status">
          <b>{{ t('No payment history found') }}</b>
        </div>
      }
    </ion-content>
  `,
})
export default class OutgoingPaymentHistoryDialog {
  private readonly storage = inject(StorageService);
  readonly page = pageRef<{ payments: readonly OutgoingPayment[] }>();
  readonly payments = this.page.params.payments ?? [];
  readonly t = t;
  readonly shownMode = paymentModeText;
  readonly formatAmount = formatAmount;
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_code;

  dayOf({ transaction_date }: OutgoingPayment): string {
    return dayOfTime(transaction_date, this.storage.get('GARAGE_INFO')?.time_zone);
  }
}
