import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { localDay, toLocalTimeInStandardFormat } from '../../../app/core/dates';
import { pageRef } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { HeaderComponent } from '../../../app/shared/header.component';
import type { OutgoingPayment } from '../../../backend/ledgers';
import { AmountComponent } from '../../../domain/money/amount.component';
import { formatExact } from '../../../domain/money/rounding';

/** What was paid of one expense, and what came back. */
@Component({
  imports: [AmountComponent, HeaderComponent, IonContent],
  template: `
    <app-header [headerTitle]="t('Outgoing Payment History')" />
    <ion-content class="vm-plain">
      @for (payment of page.params.payments; track $index) {
        <div class="vm-item vm-bar">
          <app-amount as="exact" class="vm-sum" [of]="payment.amount" />
          @if (payment.currency_code && payment.currency_code !== currency) {
            <span dir="ltr">({{ formatExact(payment.currency_value) }} {{ payment.currency_code }})</span>
          }
          <span class="vm-chip">{{ payment.payment_channel }}</span>
          @if (payment.reference_number; as number) {
            <bdi>({{ number }})</bdi>
          }
          <span class="vm-note vm-end" dir="ltr">{{ dayOf(payment) }}</span>
        </div>
      } @empty {
        <p class="vm-state">{{ t('No payment history found') }}</p>
      }
    </ion-content>
  `,
})
export default class OutgoingPaymentHistoryDialog {
  private readonly storage = inject(StorageService);
  readonly page = pageRef<{ payments: readonly OutgoingPayment[] }>();
  readonly t = t;
  readonly formatExact = formatExact;
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_code;

  dayOf({ transaction_date }: OutgoingPayment): string {
    return localDay(toLocalTimeInStandardFormat(transaction_date, this.storage.get('GARAGE_INFO')?.time_zone));
  }
}
