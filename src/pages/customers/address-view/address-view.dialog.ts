import { Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { openLink } from '#core/screen/device';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { CustomerAddress } from '#backend/customers';
import '#blocks/addresses/icons';

@Component({
  imports: [HeaderComponent, IonButton, IonIcon, IonItem, IonLabel],
  template: `
    <app-header [headerTitle]="t('Address')" />
    <ion-item>
      <ion-icon slot="start" name="map-pin" />
      <ion-label class="ion-text-wrap">
        <bdi>{{ page.params.address?.address_line1 }}</bdi>
      </ion-label>
    </ion-item>
    @if (mapUrl) {
      <div class="vm-foot">
        <ion-button expand="block" (click)="openLink(mapUrl)">{{ t('Navigate') }}</ion-button>
      </div>
    }
  `,
})
export default class AddressViewDialog {
  readonly page = pageRef<{ address?: CustomerAddress }>();
  readonly t = t;
  readonly openLink = openLink;
  /** Only web addresses are accepted, because the stored record may contain anything. */
  readonly mapUrl = /^https?:/i.test(this.page.params.address?.map_url ?? '') && this.page.params.address!.map_url!;
}
