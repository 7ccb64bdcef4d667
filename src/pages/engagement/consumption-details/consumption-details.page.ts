import { Component, inject } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Columns } from '#shared/columns';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { CellDirective, TableComponent } from '#shared/table.component';
import { DiscountCodeService, type CodeConsumption } from '#backend/discounts';
import { AmountComponent } from '#blocks/money/amount.component';
import { OrderPagesService } from '#blocks/orders/order-pages.service';
import '../icons';

/** Lists the orders that have used a discount code. */
@Component({
  imports: [AmountComponent, CellDirective, ListPageComponent, TableComponent],
  template: `
    <app-list-page
      [heading]="t('Consumption details')"
      [subtitle]="code.discount_code"
      [list]="uses"
      emptyIcon="ticket"
      [emptyText]="t('No order has used this code yet')"
      [moreText]="t('Load more')"
    >
      <app-table key="external_order_id" [rows]="uses.rows()" [columns]="columns" [open]="showOrder">
        <ng-template [cell]="columns.discount" let-use><app-amount [of]="use.discount_amount" /></ng-template>
        <ng-template [cell]="columns.cashback" let-use><app-amount [of]="use.cashback_amount" /></ng-template>
      </app-table>
    </app-list-page>
  `,
})
export default class ConsumptionDetailsPage {
  private readonly codes = inject(DiscountCodeService);
  private readonly orders = inject(OrderPagesService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  private readonly page = pageRef<PageParams['ConsumptionDetailsPage']>();
  readonly t = t;
  readonly code = this.page.params.discountCode!;

  readonly uses = reloadingList(
    () => this.code.discount_code_id!,
    async (page, id) => {
      const { content, last } = await this.codes.getConsumption(id, page);
      return { rows: content, last };
    },
  );
  readonly columns = {
    order: { label: text('Order #'), value: ({ external_order_id }) => external_order_id },
    customer: { label: text('Customer'), value: ({ customer_name }) => customer_name },
    discount: { label: text('Discount'), value: ({ discount_amount }) => discount_amount, numeric: true },
    cashback: { label: text('Loyalty cashback'), value: ({ cashback_amount }) => cashback_amount, numeric: true },
    used: { label: text('Date'), value: ({ created_at }) => localTime(created_at, this.zone) },
  } satisfies Columns<CodeConsumption>;

  showOrder = userAction(({ external_order_id }: CodeConsumption) => this.orders.openByNumber(external_order_id));
}
