import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { timeSpan } from '#core/words/elapsed';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { AmcService, type AmcPackage } from '#backend/contracts';
import { ContractHeadComponent } from '../contract-head.component';

/** Shows what a contract package includes. */
@Component({
  imports: [ContractHeadComponent, IonCard, IonCardContent, ListPageComponent],
  template: `
    <app-list-page [heading]="t('Contract details')" [list]="packages" emptyIcon="contract" [emptyText]="t('No contract packages yet')">
      @for (row of packages.rows(); track row.id) {
        <ion-card>
          <div class="vm-head">
            <h2>{{ t('Contract details') }}</h2>
          </div>
          <ion-card-content>
            <app-contract-head [name]="row.name" [price]="row.total_price" [description]="row.description">
              <span below class="vm-chip">{{ t('Valid for') }} {{ timeSpan(row.validity_in_months, 'month') }}</span>
            </app-contract-head>
          </ion-card-content>
          @for (list of listsOf(row); track list.name) {
            <table class="vm-table">
              <thead>
                <tr>
                  <th>{{ list.name }}</th>
                  <th class="vm-num">{{ t('Qty') }}</th>
                  <th class="vm-num">{{ t('Discount') }}</th>
                </tr>
              </thead>
              <tbody>
                @for (item of list.items; track item.id) {
                  <tr>
                    <td>
                      <bdi>{{ item.item_name }}</bdi>
                    </td>
                    <td class="vm-num">X {{ item.quantity }}</td>
                    <td class="vm-num">
                      <span class="vm-chip">{{
                        item.discount === 100 ? t('Free') : t('{{percent}} % off', { percent: item.discount })
                      }}</span>
                    </td>
                  </tr>
                }
              </tbody>
            </table>
          }
        </ion-card>
        @if (row.discount_on_parts || row.discount_on_services) {
          <ion-card>
            <ion-card-content>
              @if (row.discount_on_parts; as percent) {
                <div>{{ t('Other parts') }} &#64; {{ t('{{percent}} off', { percent }) }}</div>
              }
              @if (row.discount_on_services; as percent) {
                <div>{{ t('Other service') }} &#64; {{ t('{{percent}} off', { percent }) }}</div>
              }
            </ion-card-content>
          </ion-card>
        }
      }
    </app-list-page>
  `,
  styles: `
    .vm-num {
      width: 96px;
    }
  `,
})
export default class ContractViewDetailsPage {
  private readonly contracts = inject(AmcService);
  private readonly params = pageRef<PageParams['ContractViewDetailsPage']>().params;
  readonly t = t;
  readonly timeSpan = timeSpan;
  readonly packages = singlePageList(async () => [await this.contracts.getAmcPackageByPackageId(this.params.contract_id!)]);

  constructor() {
    void this.packages.reload();
  }

  listsOf({ services, parts }: AmcPackage) {
    return [
      { name: t('Services'), items: services },
      { name: t('Parts'), items: parts },
    ].filter(({ items }) => items?.length);
  }
}
