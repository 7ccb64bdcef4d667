import { Component, inject, input } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListEndComponent } from '#shared/list-end.component';
import type { PagedList } from '#shared/paged-list';
import type { OrderReturn } from '#backend/orders';
import { AmountComponent } from '#blocks/money/amount.component';
import './icons';

/** The items that customers have returned, of an order or for a vehicle. */
@Component({
  selector: 'app-sales-returns',
  imports: [AmountComponent, ListEndComponent],
  template: `
    <div class="vm-cards vm-people">
      @for (row of list().rows(); track row.order_return_id) {
        <div class="vm-card">
          <div class="vm-body">
            <div class="vm-bar">
              <span class="vm-tag" dir="ltr">#{{ row.external_order_id }}</span>
              <bdi>{{ row.user_info_response?.display_name }}</bdi>
              <button class="vm-link vm-end" (click)="open(row)">{{ t('Details') }}</button>
            </div>
            <div class="vm-bar">
              <span class="vm-label" dir="ltr">{{ localTime(row.created_at, zone) }}</span>
              @if (row.pdf_link; as link) {
                <button class="vm-link" (click)="openLink(link)"><i class="vm-icon" style="--i: var(--i-pdf)"></i>{{ t('PDF') }}</button>
              }
              <span class="vm-pair vm-end">{{ t('Total') }}:&nbsp;<app-amount class="vm-sum" [of]="row.total_amount" /></span>
            </div>
          </div>
        </div>
      }
    </div>
    <app-list-end [list]="list()" emptyIcon="give-back" [emptyText]="t('No sales order return found')" [moreText]="t('Load more')" />
  `,
})
export class SalesReturnsComponent {
  private readonly navigation = inject(NavigationService);
  readonly list = input.required<PagedList<OrderReturn, unknown>>();
  readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly localTime = localTime;
  readonly openLink = openLink;
  readonly t = t;

  open = userAction((orderData: OrderReturn) => this.navigation.push('ShowSaleOrderPage', { orderData }));
}
