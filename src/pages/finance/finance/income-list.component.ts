import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Columns } from '#shared/columns';
import { CellDirective, RowEndDirective, TableComponent } from '#shared/table.component';
import type { Order } from '#backend/orders';
import { AmountComponent } from '#blocks/money/amount.component';
import { orderPayments } from '#pages/payments/dialogs';
import { incomeOf, incomePayments, type FinanceFilter } from './accounts';

/** Lists the orders with their income. */
@Component({
  selector: 'app-income-list',
  imports: [AmountComponent, CellDirective, RowEndDirective, TableComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-table
      class="vm-close vm-plainly"
      key="order_id"
      widths="200px minmax(0, 1fr) 140px 160px"
      [rows]="orders()"
      [columns]="columns"
      [open]="open"
    >
      <ng-template [cell]="columns.order" let-order>
        <span class="vm-pair">
          <span class="vm-chip" dir="ltr">{{ order.external_order_id }}</span>
          <bdi>{{ order.user_info_response?.display_name }}</bdi>
        </span>
      </ng-template>
      <ng-template [cell]="columns.date" let-order>
        <span dir="ltr">{{ localTime(order.order_fulfilment_date, zone) }}</span>
      </ng-template>
      <ng-template [cell]="columns.reference" let-order>
        <span
          >{{ t('Ref no') }}: <bdi>{{ referenceOf(order) }}</bdi></span
        >
      </ng-template>
      <ng-template [cell]="columns.amount" let-order>
        <app-amount class="vm-paid" [of]="amountOf(order)" />
      </ng-template>
      <ng-template [rowEnd]="columns" let-order>
        <button class="vm-link vm-above" [disabled]="!paymentsOf(order).length" (click)="showPayments(order)">
          {{ t('View payment') }}
        </button>
      </ng-template>
    </app-table>
  `,
})
export class IncomeListComponent {
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly t = t;
  readonly localTime = localTime;

  readonly orders = input.required<readonly Order[]>();
  readonly filter = input.required<FinanceFilter>();

  readonly referenceOf = ({ payments = [] }: Order) => payments.at(-1)?.reference_number;
  readonly amountOf = (order: Order) => incomeOf(order, this.filter(), this.zone);
  readonly paymentsOf = (order: Order) => incomePayments(order, this.filter(), this.zone);
  readonly columns = {
    order: { label: text('Order'), value: ({ external_order_id }) => external_order_id },
    date: { label: text('Date'), value: ({ order_fulfilment_date }) => order_fulfilment_date },
    reference: { label: text('Reference'), value: this.referenceOf },
    amount: { label: text('Amount'), value: this.amountOf, numeric: true },
  } satisfies Columns<Order>;

  open = userAction((order: Order) => this.navigation.push('OrderDetails', { order }));
  showPayments = userAction((order: Order) =>
    this.dialogs.open(orderPayments, { payment_data: this.paymentsOf(order), insurance_invoice: order.insurance_invoice_id }),
  );
}
