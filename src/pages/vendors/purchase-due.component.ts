import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { t } from '#core/words/translation';
import type { ExpenseEntry } from '#backend/ledgers';
import { AmountComponent } from '#blocks/money/amount.component';
import { purchaseDue } from '#rules/vendors/due';

/** Shows what is due for a purchase, or what was overpaid. */
@Component({
  selector: 'app-purchase-due',
  imports: [AmountComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-stack vm-end' },
  styles: `
    .partly {
      color: var(--vm-orange);
    }
  `,
  template: `
    @if (due() < 0) {
      <span class="vm-chip">{{ t('Overpaid') }}</span>
      <app-amount class="vm-sum" [of]="-due()" />
    } @else {
      <span class="vm-status" style="--c: var(--vm-danger)">{{ t('Credit') }}</span>
      <app-amount [class]="purchase().paid_amount ? 'partly' : 'vm-due'" [of]="due()" />
    }
  `,
})
export class PurchaseDueComponent {
  readonly t = t;
  readonly purchase = input.required<ExpenseEntry>();
  readonly due = computed(() => purchaseDue(this.purchase()));
}
