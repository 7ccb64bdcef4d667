import { Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { openLink } from '#core/screen/device';
import { pageRef } from '#core/pages/navigation';
import { settings } from '#core/backend/settings';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { CsvUpload } from '#backend/catalogue-csv';
import { CsvUploadComponent } from '../csv-upload/csv-upload.component';
import { csvHistory, type HistoryParams } from '../csv-upload/csv-history';

/** Uploads a CSV file with parts or services. Opened from their list. */
@Component({
  imports: [CsvUploadComponent, HeaderComponent, IonButton, IonIcon, IonItem],
  template: `
    <app-header [headerTitle]="t(history.heading)">
      @if (history.mailing; as mailing) {
        <ion-button [attr.aria-label]="t('More')" (click)="history.showOptions(mailing)"
          ><ion-icon slot="icon-only" name="options"
        /></ion-button>
      }
    </app-header>
    <app-csv-upload [upload]="history.upload" [sample]="history.sample" [sampleText]="history.sampleText">
      @if (guide) {
        <ion-item button (click)="openGuide()">{{ t('How to upload masters') }}</ion-item>
      }
    </app-csv-upload>
  `,
})
export default class NewCsvUploadHistoryPage {
  readonly page = pageRef<HistoryParams, CsvUpload>();
  readonly history = csvHistory(this.page);
  readonly guide = settings.CSV_UPLOAD_GUIDE_URL;
  readonly t = t;

  openGuide(): void {
    openLink(this.guide);
  }
}
