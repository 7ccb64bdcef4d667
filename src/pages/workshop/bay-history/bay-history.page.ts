import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { localTime } from '#core/words/dates';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { PagedList } from '#shared/paged-list';
import { BayService, type BayUsage } from '#backend/bays';
import { prettyPrintTimeDiff } from '#rules/labour/durations';
import '../icons';

const COLOURS: Record<BayUsage['status'], string> = { COMPLETED: 'var(--vm-green)', IN_PROGRESS: 'var(--vm-amber)' };

/** Lists the orders that were in a bay, and for how long. */
@Component({
  imports: [IonCard, IonCardContent, IonIcon, ListPageComponent],
  template: `
    <app-list-page
      [heading]="page.params.bay_name + ' (' + t('Bay work history') + ')'"
      [list]="stays"
      emptyIcon="history"
      [emptyText]="t('No history found')"
      [moreText]="t('Load more')"
    >
      @for (stay of stays.rows(); track stay.check_in_time) {
        <ion-card class="vm-sided" [style.--c]="COLOURS[stay.status]">
          <ion-card-content>
            <div class="vm-bar">
              <b class="vm-sum" dir="ltr"># {{ stay.job_card_number }}</b>
              @if (stay.status === 'IN_PROGRESS') {
                <span class="vm-chip vm-end"><ion-icon name="hourglass" />{{ t('Currently occupied') }}</span>
              } @else {
                <ion-icon class="vm-end vm-paid" name="done" [attr.aria-label]="t('Completed')" />
              }
            </div>
            <div class="vm-bar">
              <ion-icon class="vm-paid" name="arrow-forward" />
              <span dir="ltr">{{ local(stay.check_in_time) }}</span>
              @if (stay.check_out_time; as end) {
                <ion-icon name="arrow-forward" />
                <span dir="ltr">{{ local(end) }}</span>
                <span class="vm-chip vm-end" dir="ltr">{{ duration(stay.check_in_time, end) }}</span>
              }
            </div>
          </ion-card-content>
        </ion-card>
      }
    </app-list-page>
  `,
})
export default class BayHistoryPage {
  private readonly bays = inject(BayService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly page = pageRef<PageParams['BayHistoryPage']>();
  readonly COLOURS = COLOURS;
  readonly duration = prettyPrintTimeDiff;
  readonly t = t;

  /** Each entry is identified by its start, because a bay has only one order at a time. */
  readonly stays = new PagedList(
    async (page) => {
      const { content, last } = await this.bays.bayUsageHistory(this.page.params.bay_id!, page);
      return { rows: content, last };
    },
    { id: 'check_in_time' },
  );

  constructor() {
    void this.stays.reload();
  }

  local(time: string): string {
    return localTime(time, this.zone);
  }
}
