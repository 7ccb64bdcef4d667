import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { StorageService } from '#core/session/session';
import { formatAmount, printedRate, type Amount } from '#rules/money/rounding';

const FORMATS = { sum: formatAmount, rate: printedRate };

/** An amount in the garage's currency: a sum, or the price of one unit. */
@Component({
  selector: 'app-amount',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-amount' },
  template: '<small>{{ currency }}</small>{{ text() }}',
})
export class AmountComponent {
  readonly of = input.required<Amount>();
  readonly as = input<keyof typeof FORMATS>('sum');
  readonly text = computed(() => FORMATS[this.as()](this.of()));
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
}
