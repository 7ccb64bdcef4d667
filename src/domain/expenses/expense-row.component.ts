import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { guard } from '../../app/core/busy';
import { localTime } from '../../app/core/dates';
import { StorageService } from '../../app/core/session';
import { t } from '../../app/core/translation';
import type { ExpenseEntry } from '../../backend/ledgers';
import { AmountComponent } from '../money/amount.component';
import { purchaseDue } from '../vendors/due';
import { ExpensePagesService } from './expense-pages.service';
import { paymentState } from './expenses';

/** One expense in a list: what for, when, and how much of it is paid. It opens the page where it can be paid. */
@Component({
  selector: 'app-expense-row',
  imports: [AmountComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-task' },
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: 12px;
    }
    .vm-stack {
      min-width: 0;
      overflow-wrap: anywhere;
    }
    .vm-end {
      flex: none;
    }
    .partly {
      color: var(--vm-orange);
    }
  `,
  template: `
    @let one = expense();
    <button (click)="open()">
      <span class="vm-stack">
        <span class="vm-pair">
          <bdi>{{ name() ?? one.expense_head }}</bdi>
          @if (badge(); as text) {
            <bdi class="vm-chip">{{ text }}</bdi>
          }
        </span>
        <span class="vm-note" dir="ltr">{{ localTime(one.expense_date, zone) }}</span>
      </span>
      <span class="vm-stack vm-end">
        <app-amount
          class="vm-sum"
          [class.vm-due]="state() === 'unpaid'"
          [class.partly]="state() === 'partly'"
          [class.vm-paid]="state() === 'paid'"
          [of]="one.amount"
        />
        @if (state() === 'paid') {
          <small class="vm-paid">{{ t('Paid') }}</small>
        } @else {
          <span class="vm-chip">{{ t('Credit') }}</span>
        }
        @if (state() === 'partly') {
          <small class="vm-pair">{{ t('Paid') }} <app-amount [of]="one.paid_amount" /></small>
          <small class="vm-pair">{{ t('Due') }} <app-amount class="vm-due" [of]="due()" /></small>
        }
      </span>
    </button>
  `,
})
export class ExpenseRowComponent {
  private readonly pages = inject(ExpensePagesService);
  readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly t = t;
  readonly localTime = localTime;

  readonly expense = input.required<ExpenseEntry>();
  /** What the row is called by; its head unless said. */
  readonly name = input<string>();
  readonly badge = input<string>();

  readonly state = computed(() => paymentState(this.expense()));
  readonly due = computed(() => purchaseDue(this.expense()));

  open = guard(() => this.pages.open(this.expense()));
}
