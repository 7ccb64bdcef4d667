import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { localTime } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { AmountComponent } from '#blocks/money/amount.component';
import { formatAmount, formatExact, formatRate } from '#rules/money/rounding';
import type { PurchaseRow } from '../purchase-row';
import { PaymentAndCommentsComponent } from './payment-and-comments.component';
import { StockInState } from './stock-in.state';

/** Shows the whole purchase before it is saved. */
@Component({
  selector: 'app-review-step',
  imports: [AmountComponent, IonCard, PaymentAndCommentsComponent],
  styles: `
    .label {
      text-align: start;
    }
  `,
  templateUrl: './review-step.component.html',
})
export class ReviewStepComponent {
  readonly state = inject(StockInState);
  readonly purchase = this.state.purchase;
  readonly form = this.purchase.form;
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly t = t;
  readonly localTime = localTime;
  readonly formatExact = formatExact;

  readonly unitPrice = (row: PurchaseRow) => formatRate(row.price());
  readonly lineTotal = (row: PurchaseRow) => formatAmount(row.amounts().total);
  readonly lineTax = (row: PurchaseRow) => formatAmount(row.amounts().tax);
}
