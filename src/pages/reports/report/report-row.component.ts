import { Component, computed, type ElementRef, inject, input, output, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { userAction } from '#core/backend/busy';
import { localDays, localTime } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { t } from '#core/words/translation';
import { type GeneratedReport, ReportService } from '#backend/reports';
import { savedName, showDriveButton } from './drive';
import './icons';

/** A requested report, with its time, status and files. */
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
    span:empty {
      display: none;
    }
  `,
  template: `
    <div class="vm-bar">
      <span class="vm-fact">
        <span dir="ltr">{{ localTime(report().created_at, zone) }}</span>
        <small>{{ days() }}</small>
      </span>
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
        @if (offersDrive() && files().length) {
          <ion-button size="small" fill="outline" (click)="saveInDrive()" [disabled]="saveInDrive.busy()">{{
            t('Open in drive')
          }}</ion-button>
        }
        <span #driveButton></span>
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

  /** Empty until the report is finished, because it may contain links to files that don't exist yet. */
  readonly files = computed(() => {
    const { report_status, pdf_link, csv_link } = this.report();
    const files = [
      { name: 'PDF', link: pdf_link },
      { name: 'CSV', link: csv_link },
    ];
    return report_status === 'SUCCESS' ? files.filter((file): file is { name: string; link: string } => !!file.link) : [];
  });

  /** The period of the report. */
  readonly days = computed(() => localDays(this.report().report_from_date, this.report().report_to_date, this.zone));

  private readonly driveButton = viewChild.required<ElementRef<HTMLElement>>('driveButton');
  readonly offersDrive = signal(!!settings.DRIVE_SCRIPT_URL);

  /**
   * Replaces the button by Google Drive's own one, for the CSV file if there is one. If its script can't be loaded, opens the file itself.
   */
  saveInDrive = userAction(async () => {
    const { link } = this.files().at(-1)!;
    const isShown = await showDriveButton(this.driveButton().nativeElement, link, savedName(this.report(), link, this.zone));
    if (isShown) this.offersDrive.set(false);
    else openLink(link);
  });

  refresh = userAction(async () => this.refreshed.emit(await this.backend.getReportByReportId(this.report().id)));
}
