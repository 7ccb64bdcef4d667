import { Component } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';

/** Lists the QR codes of a vehicle. They can't be removed from it. */
@Component({
  imports: [HeaderComponent, IonCard, IonContent, IonItem],
  template: `
    <app-header [headerTitle]="t('QR codes')" />
    <ion-content>
      @if (codes.length) {
        <ion-card>
          @for (entry of codes; track entry.code) {
            <ion-item
              ><bdi>{{ entry.code }}</bdi></ion-item
            >
          }
        </ion-card>
      } @else {
        <div class="vm-state">{{ t('No QR code yet') }}</div>
      }
    </ion-content>
  `,
})
export default class AttachQrPage {
  readonly t = t;
  readonly codes = pageRef<PageParams['AttachQrPage']>().params.qrPaginatedData?.qr_codes ?? [];
}
