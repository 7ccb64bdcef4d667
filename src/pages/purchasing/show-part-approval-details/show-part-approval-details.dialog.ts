import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { localTime } from '#core/words/dates';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Columns } from '#shared/columns';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { CellDirective, TableComponent } from '#shared/table.component';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { Order } from '#backend/orders';
import { PART_STATUSES } from '#rules/purchasing/part-approval';
import '../icons';

/** Lists which parts of an order were issued or returned, and by whom. */
@Component({
  imports: [CellDirective, HeaderComponent, IonCard, IonCardContent, IonContent, ListEndComponent, TableComponent],
  template: `
    <app-header [headerTitle]="t('Part issue/return detail')" />
    <ion-content>
      @if (page.params.order; as order) {
        <ion-card>
          <ion-card-content class="vm-bar">
            <b dir="ltr">#{{ order.external_order_id }}</b>
            @if (order.user_vehicle_info_response; as vehicle) {
              <span
                ><bdi>{{ vehicle.display_name }}</bdi
                >&ngsp;<span dir="ltr">({{ vehicle.reg_number }})</span></span
              >
            }
            <span class="vm-end" dir="ltr">{{ localTime(order.order_fulfilment_date, zone) }}</span>
          </ion-card-content>
        </ion-card>
        @if (parts.rows().length) {
          <app-table key="part_id" [rows]="parts.rows()" [columns]="columns">
            <ng-template [cell]="columns.status" let-part>
              @let status = STATUSES[part.part_stock_status!];
              <span class="vm-status" [style.--c]="status.color">{{ t(status.label) }}</span>
            </ng-template>
          </app-table>
        }
        <app-list-end [list]="parts" emptyIcon="parts" [emptyText]="t('No parts have been handed out yet')" />
      }
    </ion-content>
  `,
})
export default class ShowPartApprovalDetailsDialog {
  private readonly inventory = inject(GarageInventoryService);
  readonly page = pageRef<{ order: Order }>();
  readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly localTime = localTime;
  readonly STATUSES = PART_STATUSES;
  readonly t = t;

  readonly parts = singlePageList(() => this.load(this.page.params.order!));
  readonly columns = {
    name: { label: text('Part'), value: ({ part_name }) => part_name },
    status: { label: text('Status'), value: ({ part_stock_status }) => part_stock_status },
    issuer: { label: text('Issued by'), value: ({ issuer_name }) => issuer_name },
    comment: { label: text('Comment'), value: ({ comment }) => comment },
  } satisfies Columns<Awaited<ReturnType<ShowPartApprovalDetailsDialog['load']>>[number]>;

  constructor() {
    if (this.page.params.order) void this.parts.reload();
  }

  /** Returns only the latest entry for each part. */
  private async load({ order_id, garage_id }: Order) {
    const latest = new Map((await this.inventory.getStockOutFlow(order_id)).map((entry) => [entry.part_id, entry]));
    const parts = latest.size ? await this.inventory.getPartsByIdsLucene(garage_id, [...latest.keys()]) : [];
    return parts.map(({ part_id, part_name }) => ({ ...latest.get(part_id), part_id, part_name }));
  }
}
