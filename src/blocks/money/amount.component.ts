import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { StorageService } from '#core/session/session';
import { formatAmount, formatExact, formatWhole, type Amount } from '#rules/money/rounding';

const FORMATS = { cents: formatAmount, whole: formatWhole, exact: formatExact };

/** Money in the garage's currency. */
@Component({
  selector: 'app-amount',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-amount' },
  template: '<small>{{ currency }}</small>{{ text() }}',
})
export class AmountComponent {
  readonly of = input.required<Amount>();
  readonly as = input<keyof typeof FORMATS>('cents');
  readonly text = computed(() => FORMATS[this.as()](this.of()));
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
}
