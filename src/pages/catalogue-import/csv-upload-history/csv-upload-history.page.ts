import { Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { CsvUpload } from '#backend/catalogue-csv';
import { CsvUploadComponent } from '../csv-upload/csv-upload.component';
import { csvHistory, type HistoryParams } from '../csv-upload/csv-history';

/** Uploads a CSV file with stock, with prices of a customer or with outsourced work. */
@Component({
  imports: [CsvUploadComponent, HeaderComponent, IonButton, IonIcon],
  template: `
    <app-header [headerTitle]="t(history.heading)" [subtitle]="page.params.name">
      @if (history.mailing; as mailing) {
        <ion-button [attr.aria-label]="t('More')" (click)="history.showOptions(mailing)"
          ><ion-icon slot="icon-only" name="options"
        /></ion-button>
      }
    </app-header>
    <app-csv-upload isPlain [upload]="history.upload" [sample]="history.sample" [sampleText]="history.sampleText" />
  `,
})
export default class CsvUploadHistoryPage {
  readonly page = pageRef<HistoryParams, CsvUpload>();
  readonly history = csvHistory(this.page);
  readonly t = t;
}
