import { Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { pageRef } from '../../../app/core/navigation';
import { t, text } from '../../../app/core/translation';
import { HeaderComponent } from '../../../app/shared/header.component';
import type { CsvUpload } from '../../../backend/catalogue-csv';
import { CsvFormComponent } from '../csv-upload/csv-form.component';
import { CsvHistoryModel, type HistoryParams } from '../csv-upload/csv-history.model';
import { CsvUploadsComponent } from '../csv-upload/csv-uploads.component';

/** Uploads a table of stock, of one customer's prices or of other workshops' work. */
@Component({
  imports: [CsvFormComponent, CsvUploadsComponent, HeaderComponent, IonButton, IonContent, IonFooter, IonIcon],
  template: `
    <app-header [headerTitle]="t(history.heading)">
      @if (history.mailing; as mailing) {
        <ion-button [attr.aria-label]="t('More')" (click)="history.showOptions(mailing)"
          ><ion-icon slot="icon-only" name="options"
        /></ion-button>
      }
    </app-header>
    <ion-content>
      <app-csv-form isPlain [upload]="upload" [sample]="history.sample" [sampleText]="sampleText" />
      @if (history.historyType; as type) {
        <app-csv-uploads [csvType]="type" />
      }
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="upload.upload()" [disabled]="upload.upload.busy()">{{ t('Upload') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class CsvUploadHistoryPage {
  readonly page = pageRef<HistoryParams, CsvUpload>();
  readonly history = new CsvHistoryModel(this.page);
  readonly upload = this.history.upload;
  readonly sampleText = this.history.kind === 'inventory' ? text('Download Inventory Csv') : text('Download Sample csv');
  readonly t = t;
}
