import { booleanAttribute, ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Column, Columns } from '#shared/columns';
import { CellDirective, RowEndDirective, TableComponent } from '#shared/table.component';
import type { ExpenseEntry } from '#backend/ledgers';
import { expenseHeadText } from '#blocks/expenses/expense-head';
import { ExpensePagesService } from '#blocks/expenses/expense-pages.service';
import { ExpenseStateComponent } from './expense-state.component';

const VENDOR: Column<ExpenseEntry> = { label: text('Vendor'), value: ({ vendor_name }) => vendor_name };
const DATE: Column<ExpenseEntry> = { label: text('Date'), value: ({ expense_date }) => expense_date };

/** A list of expenses with their date and payment status. A tap opens the page where an expense can be paid. */
@Component({
  selector: 'app-expense-list',
  imports: [CellDirective, ExpenseStateComponent, RowEndDirective, TableComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-table
      class="vm-close vm-plainly"
      key="expense_id"
      [widths]="(vendorOf() ? '' : 'minmax(0, 1fr) ') + '200px 320px'"
      [rows]="expenses()"
      [columns]="columns()"
      [open]="open"
    >
      <ng-template [cell]="columns()['name']!" let-row>
        @if (isNumbered()) {
          <span class="vm-chip">{{ expenses().indexOf(row) + 1 }}</span>&nbsp;
        }
        <bdi>{{ columns()['name']!.value(row) }}</bdi>
      </ng-template>
      <ng-template [cell]="VENDOR" let-row>
        <bdi class="vm-chip">{{ row.vendor_name }}</bdi>
      </ng-template>
      <ng-template [cell]="DATE" let-row>
        <span dir="ltr">{{ localTime(row.expense_date, zone) }}</span>
      </ng-template>
      <ng-template [rowEnd]="columns()" [endLabel]="t('Amount')" let-row>
        <app-expense-state [expense]="row" />
      </ng-template>
    </app-table>
  `,
})
export class ExpenseListComponent {
  private readonly pages = inject(ExpensePagesService);
  readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly t = t;
  readonly localTime = localTime;
  readonly VENDOR = VENDOR;
  readonly DATE = DATE;

  readonly expenses = input.required<readonly ExpenseEntry[]>();
  /** Purchases of parts are listed by vendor, because they all have the same label. */
  readonly vendorOf = input<(expense: ExpenseEntry) => string | undefined>();

  readonly isNumbered = input(false, { transform: booleanAttribute });

  readonly columns = computed((): Columns<ExpenseEntry> => {
    const vendorOf = this.vendorOf();
    if (vendorOf) return { name: { label: VENDOR.label, value: vendorOf }, date: DATE };
    return { name: { label: text('Expense'), value: ({ expense_head }) => expenseHeadText(expense_head) }, vendor: VENDOR, date: DATE };
  });

  open = userAction((expense: ExpenseEntry) => this.pages.open(expense));
}
