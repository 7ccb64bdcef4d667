import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { localTime } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Columns } from '#shared/columns';
import { CellDirective, TableComponent } from '#shared/table.component';
import type { LedgerTransaction } from '#backend/ledgers';
import { AmountComponent } from '#blocks/money/amount.component';
import { expenseHeadText } from '#blocks/expenses/expense-head';

/** Transactions have no id in responses, so their index is the key. */
type Row = LedgerTransaction & { index: number };

const CONTRA = ['CASH_TO_BANK', 'BANK_TO_CASH'];

/** The transactions of a ledger: received money in green, paid money in black, transfers between cash and bank in red. */
@Component({
  selector: 'app-movements',
  imports: [AmountComponent, CellDirective, TableComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-table
      class="vm-close vm-plainly"
      key="index"
      widths="180px 110px 110px minmax(0, 2fr) minmax(0, 1fr)"
      [rows]="rows()"
      [columns]="columns"
    >
      <ng-template [cell]="columns.amount" let-row><app-amount [class]="classOf(row)" [of]="row.amount" /></ng-template>
      <ng-template [cell]="columns.date" let-row>
        <span dir="ltr" [class]="classOf(row)">{{ columns.date.value(row) }}</span>
      </ng-template>
      <ng-template [cell]="columns.type" let-row>
        <span [class]="classOf(row)">{{ columns.type.value(row) }}</span>
      </ng-template>
      <ng-template [cell]="columns.order" let-row>
        <span dir="ltr">#{{ row.ro_external_id }}</span>
      </ng-template>
      <ng-template [cell]="columns.comment" let-row>
        <bdi [class]="classOf(row)">{{ shownHead(row.comment ?? '') }}</bdi>
      </ng-template>
      <ng-template [cell]="columns.by" let-row>
        <bdi [class]="classOf(row)">{{ row.created_by_name }}</bdi>
      </ng-template>
    </app-table>
  `,
})
export class MovementsComponent {
  readonly shownHead = expenseHeadText;
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;

  readonly movements = input.required<readonly LedgerTransaction[]>();
  readonly rows = computed(() => this.movements().map((movement, index): Row => ({ ...movement, index })));

  readonly columns = {
    amount: { label: text('Amount'), value: ({ amount }) => amount },
    date: { label: text('Date'), value: ({ transaction_date }) => localTime(transaction_date, this.zone) },
    type: {
      label: text('Type'),
      // points that a customer receives are an expense of the garage
      value: ({ transaction_channel, transaction_type }) =>
        t(transaction_channel === 'LOYALTY_POINT' && transaction_type === 'CREDIT' ? text('Consumed') : transaction_type),
    },
    order: { label: text('RO number'), value: ({ ro_external_id }) => ro_external_id },
    comment: { label: text('Comment'), value: ({ comment }) => comment },
    by: { label: text('Created by'), value: ({ created_by_name }) => created_by_name },
  } satisfies Columns<Row>;

  classOf({ transaction_channel, transaction_type }: Row): string {
    if (CONTRA.includes(transaction_channel)) return 'vm-due';
    return transaction_type === 'CREDIT' ? 'vm-paid' : '';
  }
}
