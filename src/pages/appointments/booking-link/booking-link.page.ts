import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { openLink } from '#core/screen/device';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { DocumentService } from '#blocks/files/document.service';
import '../icons';

/** Shows the link to the portal where customers book appointments themselves. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonIcon],
  template: `
    <app-header [headerTitle]="t('Booking link')" />
    <ion-content class="vm-plain">
      <div class="vm-state">
        <ion-icon name="globe" />
        @if (link) {
          <b>{{ t('The booking link of my garage') }}</b>
          {{ t('Send it to customers or put it on your website: they choose day and time themselves.') }}
          <div class="vm-bar vm-centre">
            <ion-button fill="outline" (click)="copy(link)"><ion-icon slot="start" name="copy" />{{ t('Copy link') }}</ion-button>
            <ion-button (click)="openLink(link)"><ion-icon slot="start" name="send" />{{ t('Redirect to portal') }}</ion-button>
          </div>
        } @else {
          <b>{{ t('No booking portal yet') }}</b>
          {{ t('The address of the booking portal is missing in the settings of this installation.') }}
        }
      </div>
    </ion-content>
  `,
})
export default class BookingLinkPage {
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly copy = inject(DocumentService).copy;
  readonly openLink = openLink;
  readonly t = t;

  readonly link = settings.BOOKING_LINK_BASE && `${settings.BOOKING_LINK_BASE}/home?id=${this.garageId}`;
}
