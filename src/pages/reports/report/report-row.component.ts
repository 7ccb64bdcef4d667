import { Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { guard } from '../../../app/core/busy';
import { localTime } from '../../../app/core/dates';
import { openLink } from '../../../app/core/device';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { type GeneratedReport, ReportService } from '../../../backend/reports';
import './icons';

/** A report that was asked for: when, how far it is, and its files. */
@Component({
  selector: 'app-report-row',
  imports: [IonButton, IonIcon, IonSpinner],
  styles: `
    .files {
      display: flex;
      align-items: center;
      gap: 8px;
      margin-inline-start: auto;
    }
  `,
  template: `
    <div class="vm-bar">
      <span>{{ localTime(report().created_at, zone) }}</span>
      <div class="files">
        @for (file of files(); track file.link) {
          <ion-button size="small" fill="outline" (click)="openLink(file.link)">
            <ion-icon slot="start" name="download" />{{ t(file.name) }}
          </ion-button>
        } @empty {
          @if (report().report_status === 'FAIL') {
            <span class="vm-tag" style="--c: var(--vm-danger)">{{ t('Failed') }}</span>
          } @else {
            <ion-spinner aria-hidden="true" />
            <b role="status">{{ t('Generating') }}</b>
            <ion-button size="small" fill="outline" (click)="refresh()" [disabled]="refresh.busy()">{{ t('Refresh') }}</ion-button>
          }
        }
      </div>
    </div>
  `,
})
export class ReportRowComponent {
  private readonly backend = inject(ReportService);
  readonly report = input.required<GeneratedReport>();
  readonly refreshed = output<GeneratedReport>();
  readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly localTime = localTime;
  readonly openLink = openLink;
  readonly t = t;

  /** A report that isn't finished may name files that aren't there yet. */
  readonly files = computed(() => {
    const { report_status, pdf_link, csv_link } = this.report();
    const files = [
      { name: 'PDF', link: pdf_link },
      { name: 'CSV', link: csv_link },
    ];
    return report_status === 'SUCCESS' ? files.filter((file): file is { name: string; link: string } => !!file.link) : [];
  });

  refresh = guard(async () => this.refreshed.emit(await this.backend.getReportByReportId(this.report().id)));
}
