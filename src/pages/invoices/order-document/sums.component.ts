import { Component, inject, input } from '@angular/core';
import { StorageService } from '#core/session/session';
import { formatAmount } from '#rules/money/rounding';

export interface Sum {
  name: string;
  /** Negative if it is deducted. */
  amount: number;
}

/** A list of sums that ends with the total. */
@Component({
  selector: 'app-sums',
  template: `
    <dl class="vm-sums">
      @for (sum of sums(); track sum.name) {
        <dt>{{ sum.name }}:</dt>
        <dd class="vm-amount">
          {{ sum.amount < 0 ? '-' : '' }} <small>{{ currency }}</small> {{ formatAmount(sum.amount < 0 ? -sum.amount : sum.amount) }}
        </dd>
      }
    </dl>
  `,
})
export class SumsComponent {
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly sums = input.required<Sum[]>();
  readonly formatAmount = formatAmount;
}
