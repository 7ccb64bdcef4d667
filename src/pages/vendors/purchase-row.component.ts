import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { dayOfTime } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import type { ExpenseEntry } from '#backend/ledgers';
import { expenseHeadText } from '#blocks/expenses/expense-head';
import { ExpensePagesService } from '#blocks/expenses/expense-pages.service';
import { referenceOf } from '#rules/expenses/expenses';

/** A purchase from a vendor, with its date. Pages pass its amounts as content. */
@Component({
  selector: 'app-purchase-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-task' },
  styles: `
    button {
      overflow-wrap: anywhere;
    }
    .vm-note {
      display: block;
    }
  `,
  template: `
    <button (click)="open()" [disabled]="open.busy()">
      <bdi>{{ shownHead(purchase().expense_head) }}</bdi>
      @if (referenceOf(purchase()); as number) {
        &nbsp;<small
          ><bdi>({{ number }})</bdi></small
        >
      }
      <span class="vm-note"
        ><span dir="ltr">{{ day() }}</span></span
      >
    </button>
    <ng-content />
  `,
})
export class PurchaseRowComponent {
  private readonly pages = inject(ExpensePagesService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;

  readonly referenceOf = referenceOf;
  readonly shownHead = expenseHeadText;

  readonly purchase = input.required<ExpenseEntry>();
  readonly day = computed(() => dayOfTime(this.purchase().expense_date, this.zone));

  open = userAction(() => this.pages.open(this.purchase()));
}
