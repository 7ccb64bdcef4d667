import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { localTime } from '#core/words/dates';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { BayService, type BayUsage } from '#backend/bays';
import { prettyPrintTimeDiff } from '#rules/labour/durations';
import '../order-details/icons';

@Component({
  imports: [HeaderComponent, IonCard, IonCardContent, IonContent, ListEndComponent],
  template: `
    <app-header [headerTitle]="t('Bays')" />
    <ion-content>
      @for (stay of stays.rows(); track $index) {
        @let usage = stay.bayUsageHistory;
        <ion-card>
          <ion-card-content class="vm-stack">
            <b>{{ stay.bay.name }}</b>
            @if (usage?.check_in_time; as start) {
              <span>
                {{ t('from') }} <span dir="ltr">{{ local(start) }}</span>
                @if (usage?.check_out_time; as end) {
                  - {{ t('to') }} <span dir="ltr">{{ local(end) }}</span>
                }
              </span>
            }
            <span
              >{{ t('Duration') }}: <span dir="ltr">{{ durationOf(usage) }}</span></span
            >
          </ion-card-content>
        </ion-card>
      }
      <app-list-end [list]="stays" emptyIcon="bay" [emptyText]="t('No bay used yet')" />
    </ion-content>
  `,
})
export default class OrderBaysDialog {
  private readonly bays = inject(BayService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly page = pageRef<{ order_id: number }>();
  readonly t = t;
  readonly stays = singlePageList(() => this.bays.getBayByOrderId(this.page.params.order_id!, false));

  constructor() {
    void this.stays.reload();
  }

  local(time: string | undefined): string {
    return localTime(time, this.zone);
  }
  /** How long the order was in a bay. Empty while it is still there. */
  durationOf({ check_in_time = '', check_out_time = check_in_time }: Partial<BayUsage> = {}): string {
    return prettyPrintTimeDiff(check_in_time, check_out_time);
  }
}
