import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { t } from '#core/words/translation';
import { ScanService } from '#shared/scan-code/scan.service';
import { SearchBarComponent } from '#shared/search-bar.component';
import '../icons';
import { PartPicker } from './part-picker';

/** The search field and the filters of a picker for parts. Projected content is shown as further buttons next to the search field. */
@Component({
  selector: 'app-part-search',
  imports: [FormsModule, IonButton, IonButtons, IonIcon, IonSegment, IonSegmentButton, IonToggle, IonToolbar, SearchBarComponent],
  styles: ':host { display: contents }',
  template: `
    @if (picker.page.params.part_recommendation !== false) {
      <ion-toolbar>
        <ion-toggle
          slot="end"
          [checked]="picker.source() === 'RECOMMENDED'"
          (ionChange)="picker.source.set($event.detail.checked ? 'RECOMMENDED' : 'CATALOGUE')"
        >
          {{ t('Show recommendations') }}
        </ion-toggle>
      </ion-toolbar>
    }
    @if (picker.hasAgreement()) {
      <ion-toolbar>
        <ion-segment [(ngModel)]="picker.source">
          <ion-segment-button value="AGREEMENT">{{ t('Agreement parts') }}</ion-segment-button>
          <ion-segment-button value="OTHERS">{{ t('Other parts') }}</ion-segment-button>
        </ion-segment>
      </ion-toolbar>
    }
    <ion-toolbar>
      <app-search-bar [pause]="250" [(query)]="picker.query" />
      <ion-buttons slot="end">
        @if (scanner.isAvailable) {
          <ion-button fill="outline" [attr.aria-label]="t('Scan barcode')" (click)="picker.scanBarcode()">
            <ion-icon slot="icon-only" name="barcode" />
          </ion-button>
        }
        <ng-content />
      </ion-buttons>
    </ion-toolbar>
  `,
})
export class PartSearchComponent {
  readonly picker = inject(PartPicker);
  readonly scanner = inject(ScanService);
  readonly t = t;
}
