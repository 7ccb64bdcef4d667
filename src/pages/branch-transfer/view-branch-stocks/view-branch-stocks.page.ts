import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import type { BranchStockSummary } from '#backend/stock';
import { InterBranchTransferService } from '#backend/transfers';
import '../icons';

/** Lists the branches that have a part in stock, with the quantities. */
@Component({
  imports: [HeaderComponent, IonCard, IonContent, ListEndComponent],
  template: `
    <app-header [headerTitle]="t('View branch stocks')" [subtitle]="garage.garage_name" />
    <ion-content>
      <ion-card>
        <table class="vm-table">
          <thead>
            <tr>
              <th>{{ t('Branch') }}</th>
              <th class="vm-num">{{ t('Available quantity') }}</th>
              <th>{{ t('Inter-branch request') }}</th>
            </tr>
          </thead>
          <tbody>
            @for (branch of branches.rows(); track branch.garage.garage_id) {
              <tr>
                <td>
                  <bdi>{{ branch.garage.garage_name }}</bdi>
                </td>
                <td class="vm-num">{{ branch.stock_master_response.running_stock }}</td>
                <td>
                  @if (branch.garage.garage_id !== garage.garage_id) {
                    <button class="vm-link" (click)="requestParts(branch)">
                      {{ t('Add to an existing request, or') }}<br />{{ t('Create new request') }}
                    </button>
                  }
                </td>
              </tr>
            }
          </tbody>
        </table>
      </ion-card>
      <app-list-end emptyIcon="branches" [list]="branches" [emptyText]="t('No branch has this part in stock')" />
    </ion-content>
  `,
})
export default class ViewBranchStocksPage {
  private readonly backend = inject(InterBranchTransferService);
  private readonly navigation = inject(NavigationService);
  private readonly page = pageRef<PageParams['ViewBranchStocksPage']>();
  readonly garage = inject(StorageService).garage;
  readonly t = t;

  readonly branches = singlePageList(async () => {
    const { garage_id, group_id } = this.garage;
    const { part_id } = this.page.params;
    if (!part_id || !group_id) return [];
    const found = await this.backend.getStockSummaryForGroup(garage_id, group_id, part_id);
    return found.filter(({ stock_master_response: { running_stock = 0 } }) => running_stock > 0);
  });

  constructor() {
    void this.branches.reload();
  }

  requestParts = userAction((stockSummaryGroup: BranchStockSummary) => {
    const { inventory } = this.page.params;
    return this.navigation.push('ListBranchIbtRequestPage', { stockSummaryGroup, inventory });
  });
}
