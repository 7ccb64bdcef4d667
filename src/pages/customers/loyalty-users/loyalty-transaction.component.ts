import { Component, inject, input } from '@angular/core';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import type { CustomerData } from '#backend/customers';
import { DiscountCodeService, type LoyaltyDirection, type LoyaltyTransaction, type PointsReason } from '#backend/discounts';
import { entryDay } from './entry-day';

const REASONS: Record<PointsReason, string> = {
  ITEMS_RETURNED: text('Cashback taken back: items were returned'),
  INVOICE_CHANGED: text('Cashback taken back: the invoice was changed or cancelled'),
  LAPSED: text('Cashback not used in time'),
};

export type TransactionType = LoyaltyDirection | 'ALL';

/** Lists the transactions in a customer's wallet. */
@Component({
  selector: 'app-loyalty-transaction',
  imports: [ListEndComponent],
  template: `
    @if (entries.rows().length) {
      <table class="vm-table">
        <thead>
          <tr>
            <th>{{ t('Order') }}</th>
            <th>{{ t('Date') }}</th>
            <th>{{ t('Vehicle') }}</th>
            <th class="vm-num">{{ t('Points') }}</th>
          </tr>
        </thead>
        <tbody>
          @for (entry of entries.rows(); track entry.transaction_log_id) {
            <tr>
              <td>{{ entry.external_order_id || '-' }}</td>
              <td>
                <bdi>{{ dayOf(entry) || t('Lifetime') }}</bdi>
              </td>
              <td>
                <bdi>{{ plateOf(entry) || '-' }}</bdi>
              </td>
              <td class="vm-num">
                <b [class]="entry.transaction_type === 'CREDIT' ? 'vm-paid' : 'vm-due'">{{ entry.balance_used }}</b>
              </td>
            </tr>
            @if (entry.reason; as reason) {
              <tr class="reason">
                <td colspan="4">{{ t(REASONS[reason]) }}</td>
              </tr>
            }
          }
        </tbody>
      </table>
    }
    <app-list-end [list]="entries" emptyIcon="wallet" [emptyText]="t('No loyalty transactions found')" [moreText]="t('Load more')" />
  `,
  styles: `
    .vm-table {
      background: var(--vm-card);
      font-size: var(--vm-13);
      table-layout: fixed;
    }
    .reason > td {
      padding-top: 0;
      border-top: 0;
      color: var(--vm-muted);
    }
  `,
})
export class LoyaltyTransactionComponent {
  private readonly wallets = inject(DiscountCodeService);
  private readonly garage = inject(StorageService).garage;
  readonly customerData = input.required<CustomerData>();
  readonly type = input.required<TransactionType>();
  readonly REASONS = REASONS;
  readonly t = t;

  readonly entries = reloadingList(
    () => ({ customer_id: this.customerData().user_id, type: this.type() }),
    async (page_number, { customer_id, type }) => {
      const filter = { customer_id, page_number, transaction_type: type === 'ALL' ? undefined : type };
      const { loyalty_transaction_logs: rows, last } = await this.wallets.getLoyaltyTransactions(this.garage.garage_id, filter);
      return { rows, last };
    },
    'transaction_log_id',
  );

  dayOf({ created_at }: LoyaltyTransaction): string {
    return entryDay(created_at, this.garage.time_zone);
  }

  plateOf({ vehicle_id }: LoyaltyTransaction): string | null | undefined {
    return this.customerData().customer_details?.user_cars?.find(({ user_car_id }) => user_car_id === vehicle_id)?.reg_number;
  }
}
