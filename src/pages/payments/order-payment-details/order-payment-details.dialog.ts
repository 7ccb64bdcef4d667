import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { AnalyticsService } from '#core/pages/analytics';
import { localTime, timeDifference } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { StoredPayment } from '#backend/payments';
import { AmountComponent } from '#blocks/money/amount.component';
import { paymentModeText } from '#blocks/money/payment-mode';
import { paymentsOfSide } from '#rules/money/due';
import { formatAmount } from '#rules/money/rounding';
import '../icons';

interface Params {
  payment_data: readonly StoredPayment[];
  /** The id of the insurer's invoice. Payments for it came from the insurer. */
  insurance_invoice?: number;
}

/** The payments for an order, the newest first. */
@Component({
  imports: [AmountComponent, HeaderComponent, IonCard, IonCardContent, IonContent],
  styles: `
    .payment {
      display: grid;
      grid-template-columns: 1fr auto;
      gap: 12px;
    }
  `,
  template: `
    <app-header [headerTitle]="t('Payment')" />
    <ion-content>
      @if (payments.length) {
        <ion-card>
          @for (payment of payments; track payment.payment_id) {
            <ion-card-content class="payment">
              <div class="vm-stack">
                <div class="vm-bar">
                  <app-amount class="vm-sum" [of]="payment.amount" />
                  @if (byInsurer.has(payment)) {
                    <span>{{ t('(Insurance)') }}</span>
                  }
                  @if (payment.currency_value && payment.currency_code !== currency) {
                    <span dir="ltr">({{ formatAmount(payment.currency_value) }} {{ payment.currency_code }})</span>
                  }
                </div>
                <b
                  ><bdi dir="ltr">{{ localTime(payment.transaction_date, zone) }}</bdi></b
                >
                @if (payment.reference_number; as reference) {
                  <span
                    >({{ t('Ref no') }}: <bdi>{{ reference }}</bdi>)</span
                  >
                }
              </div>
              <div class="vm-stack vm-end">
                <bdi class="vm-chip">{{ shownMode(payment.payment_channel) }}</bdi>
                @if (payment.payment_receipt_link; as receipt) {
                  <button class="vm-link" (click)="openLink(receipt)">
                    <i class="vm-icon" style="--i: var(--i-pdf)"></i>{{ t('PDF') }}
                  </button>
                }
              </div>
            </ion-card-content>
          }
        </ion-card>
      } @else {
        <div class="vm-state" role="status">
          <b>{{ t('No payments found') }}</b>
        </div>
      }
    </ion-content>
  `,
})
export default class OrderPaymentDetailsDialog {
  private readonly storage = inject(StorageService);
  readonly page = pageRef<Params>();
  readonly formatAmount = formatAmount;
  readonly t = t;
  readonly shownMode = paymentModeText;
  readonly localTime = localTime;
  readonly openLink = openLink;

  readonly zone = this.storage.get('GARAGE_INFO')?.time_zone;
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_code;
  readonly payments = (this.page.params.payment_data ?? []).toSorted((payment, other) =>
    timeDifference(payment.transaction_date, other.transaction_date),
  );
  readonly byInsurer = new Set(paymentsOfSide(this.payments, 'INSURANCE', this.page.params.insurance_invoice));

  constructor() {
    inject(AnalyticsService).trackView('OrderPaymentDetailsPage');
  }
}
