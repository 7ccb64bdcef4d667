import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { localTime } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { PagedList } from '#shared/paged-list';
import { ReportService } from '#backend/reports';
import '../report/icons';

/** Lists the daily reports, which are generated automatically. Only one page of the list is shown at a time. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonCardContent, IonContent, IonIcon, ListEndComponent],
  template: `
    <app-header [headerTitle]="t('Daily report')">
      <ion-button [attr.aria-label]="t('Refresh')" (click)="list.reload()"><ion-icon slot="icon-only" name="refresh" /></ion-button>
    </app-header>
    <ion-content>
      @for (report of shown(); track report.created_date) {
        <ion-card>
          <ion-card-content class="vm-bar">
            <span dir="ltr">{{ localTime(report.created_date, zone) }}</span>
            @if (report.pdf_link) {
              <ion-button class="vm-end" size="small" fill="outline" (click)="openLink(report.pdf_link)">
                <ion-icon slot="start" name="report" />{{ t('PDF') }}
              </ion-button>
            }
          </ion-card-content>
        </ion-card>
      }
      <app-list-end [list]="list" emptyIcon="report" [emptyText]="t('No reports found')" [moreText]="t('Load more')" />
    </ion-content>
  `,
})
export default class DailyReportsPage {
  private readonly backend = inject(ReportService);
  readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly localTime = localTime;
  readonly openLink = openLink;
  readonly t = t;

  readonly list = new PagedList(async (page) => {
    const reports = await this.backend.getDailyReport(page);
    // the response doesn't say where the list ends
    return { rows: reports.map((report) => ({ ...report, page })), last: !reports.length };
  });
  readonly shown = computed(() => {
    const rows = this.list.rows();
    return rows.filter(({ page }) => page === rows.at(-1)!.page);
  });

  constructor() {
    void this.list.reload();
  }
}
