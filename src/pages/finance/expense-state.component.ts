import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { t } from '#core/words/translation';
import type { ExpenseEntry } from '#backend/ledgers';
import { AmountComponent } from '#blocks/money/amount.component';
import { purchaseDue } from '#rules/vendors/due';
import { paymentState } from '#rules/expenses/expenses';

/** The amount of an expense, and how much of it is paid. */
@Component({
  selector: 'app-expense-state',
  imports: [AmountComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-stack vm-end' },
  styles: `
    @media (min-width: 768px) {
      :host {
        padding-block: 4px;
      }
    }
    .partly {
      color: var(--vm-orange);
    }
  `,
  template: `
    @let row = expense();
    <span class="vm-pair">
      @if (state() !== 'paid') {
        <span class="vm-chip">{{ t('Credit') }}</span>
      }
      <app-amount
        class="vm-sum"
        [class.vm-due]="state() === 'unpaid'"
        [class.partly]="state() === 'partly'"
        [class.vm-paid]="state() === 'paid'"
        [of]="row.amount"
      />
    </span>
    @if (state() === 'partly') {
      <small class="vm-pair">{{ t('Paid') }} <app-amount [of]="row.paid_amount" /></small>
      <small class="vm-pair">{{ t('Due') }} <app-amount class="vm-due" [of]="due()" /></small>
    } @else if (state() === 'paid') {
      <small class="vm-paid">{{ t('Paid') }}</small>
      @if (due() < 0) {
        <small class="vm-pair">{{ t('Overpaid') }} <app-amount [of]="-due()" /></small>
      }
    }
  `,
})
export class ExpenseStateComponent {
  readonly t = t;
  readonly expense = input.required<ExpenseEntry>();
  readonly state = computed(() => paymentState(this.expense()));
  readonly due = computed(() => purchaseDue(this.expense()));
}
