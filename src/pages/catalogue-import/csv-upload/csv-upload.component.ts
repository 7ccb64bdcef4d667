import { booleanAttribute, Component, computed, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import type { UserAction } from '#core/backend/busy';
import { chooseFiles } from '#core/screen/choose-files';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import '../icons';
import type { CsvUploadModel } from './csv-upload.model';
import { UploadHistoryComponent } from './upload-history.component';
import { csvTypeOf } from './kinds';

// the extension is needed, too, since browsers use another MIME type for CSV files if an office program is installed
const CSV = 'text/csv,.csv';
const MASTERS = ['parts', 'inventory', 'services'];

/**
 * The content of an upload page: a sample file, the choice of the file to upload, and the results of previous uploads. Pages can add
 * further lines as content.
 */
@Component({
  selector: 'app-csv-upload',
  imports: [UploadHistoryComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon, IonItem, IonLabel],
  template: `
    <ion-content>
      <ion-card>
        <ion-item button (click)="sample()()" [disabled]="sample().busy()">
          <ion-icon slot="start" name="download" />
          <ion-label class="ion-text-wrap">
            {{ t(sampleText()) }}
            @for (note of notes(); track note) {
              <p>{{ t(note) }}</p>
            }
          </ion-label>
        </ion-item>
        <ng-content />
        @if (isPlain()) {
          <div class="vm-body"><input type="file" [accept]="CSV" [attr.aria-label]="t('File')" (change)="chooseFrom($event)" /></div>
        } @else {
          <ion-item>
            <ion-icon slot="start" name="folder" />
            <ion-label class="ion-text-wrap">
              <bdi>{{ upload().file()?.name ?? t('No file chosen') }}</bdi>
            </ion-label>
            <ion-button slot="end" fill="outline" size="default" (click)="browse()">{{ t('Browse file') }}</ion-button>
          </ion-item>
        }
      </ion-card>
      @if (csvType(); as type) {
        <app-upload-history [csvType]="type" [owner]="upload().owner" />
      }
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="upload().upload()" [disabled]="upload().upload.busy()">{{ t('Upload') }}</ion-button>
      </div>
    </ion-footer>
  `,
  styles: `
    :host {
      display: contents;
    }
    input {
      width: 100%;
      font: inherit;
    }
    input::file-selector-button {
      min-height: 44px;
      margin-inline-end: 12px;
      padding: 0 16px;
      border: 1px solid var(--vm-edge);
      border-radius: var(--vm-radius);
      background: none;
      font: 600 var(--vm-15) var(--vm-font);
      color: inherit;
    }
  `,
})
export class CsvUploadComponent {
  readonly upload = input.required<CsvUploadModel>();
  readonly sample = input.required<UserAction<[]>>();
  readonly sampleText = input<string>(text('Download sample CSV'));
  /** Whether to show the browser's own file input. */
  readonly isPlain = input(false, { transform: booleanAttribute });
  readonly CSV = CSV;
  readonly t = t;

  readonly notes = computed(() => {
    const { kind = '' } = this.upload();
    const use = MASTERS.includes(kind)
      ? text('Existing entries are updated, and new ones are added. Empty cells change nothing.')
      : text('Fill in the table and keep its headers.');
    const isExported = kind !== 'outsource_work_history';
    return isExported ? [use, text('Cells with the same value as in the column "… when exported" change nothing.')] : [use];
  });

  readonly csvType = computed(() => csvTypeOf(this.upload().kind));

  async browse(): Promise<void> {
    const [file] = await chooseFiles({ accept: CSV });
    this.upload().choose(file);
  }

  chooseFrom({ target }: Event): void {
    this.upload().choose((target as HTMLInputElement).files?.[0]);
  }
}
