import { Component, inject } from '@angular/core';
import { t } from '#core/words/translation';
import { AmountComponent } from '#blocks/money/amount.component';
import { StockInState } from './stock-in.state';

/** The total of a delivery, shown at the bottom of its form. */
@Component({
  selector: 'app-purchase-total',
  imports: [AmountComponent],
  host: { class: 'vm-stack' },
  template: `
    <span class="vm-label">{{ t('Total') }}</span>
    <app-amount class="vm-total" [of]="purchase.total()" />
    @if (purchase.overpaid(); as amount) {
      <span class="vm-due">{{ t('Overpaid') }}: <app-amount [of]="amount" /></span>
    }
  `,
})
export class PurchaseTotalComponent {
  readonly purchase = inject(StockInState).purchase;
  readonly t = t;
}
