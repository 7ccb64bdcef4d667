import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { localTime } from '#core/words/dates';
import { pageRef } from '#core/pages/navigation';
import { maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { PurchaseOrderService } from '#backend/purchase-orders';
import { AmountComponent } from '#blocks/money/amount.component';

const NEWER = { title: text('Preview purchase history'), empty: text('No data found') };
const OLDER = { title: text('Previous purchase price history'), empty: text('Data not found') };

/** Lists previous purchase prices of a part, with their dates. */
@Component({
  imports: [AmountComponent, HeaderComponent, IonContent, ListEndComponent],
  styles: `
    :is(th, td):last-child {
      padding-inline-end: 12px;
    }
  `,
  template: `
    <app-header [headerTitle]="t(texts.title)" />
    <ion-content class="vm-plain">
      @if (purchases.rows().length) {
        <table class="vm-table">
          <thead>
            <tr>
              <th>{{ t('Purchase date') }}</th>
              <th>{{ t('Type') }}</th>
              <th class="vm-num">{{ t('Qty') }}</th>
              @if (canSeePrices) {
                <th class="vm-num">{{ t('Purchase price') }}</th>
              }
            </tr>
          </thead>
          <tbody>
            @for (purchase of purchases.rows(); track $index) {
              <tr>
                <td>
                  <span class="vm-fact">
                    <span dir="ltr">{{ localTime(purchase.purchase_date, zone) }}</span>
                    @if (page.params.withVendor && purchase.vendor_name) {
                      <bdi class="vm-label">{{ purchase.vendor_name }}</bdi>
                    }
                  </span>
                </td>
                <td>{{ t(purchase.modified_by_type) }}</td>
                <td class="vm-num">{{ purchase.purchase_quantity }}</td>
                @if (canSeePrices) {
                  <td class="vm-num">
                    @if (purchase.purchase_price || !page.params.withVendor) {
                      <app-amount as="rate" [of]="purchase.purchase_price" />
                    }
                  </td>
                }
              </tr>
            }
          </tbody>
        </table>
      }
      <app-list-end [list]="purchases" [emptyText]="texts.empty" />
    </ion-content>
  `,
})
export default class PurchaseHistoryDialog {
  private readonly backend = inject(PurchaseOrderService);
  private readonly storage = inject(StorageService);
  readonly zone = this.storage.get('GARAGE_INFO')?.time_zone;
  readonly canSeePrices = maySeePurchasePrices(this.storage.get('GARAGE_USER_INFO'));
  /** The older pages set `withVendor`, which shows the vendors and hides prices of 0. */
  readonly page = pageRef<{ partId: number; withVendor?: boolean }>();
  readonly t = t;
  readonly localTime = localTime;

  readonly texts = this.page.params.withVendor ? OLDER : NEWER;
  readonly purchases = singlePageList(async () => (await this.backend.getStockPurchase(this.page.params.partId!)) ?? []);

  constructor() {
    void this.purchases.reload();
  }
}
