import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { OpenerService } from '#core/backend/opener';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { GarageService } from '#backend/garage.service';
import { linkedProvider } from '#blocks/integrations/linked-provider';
import '../icons';

/** Connects the user's Google Calendar, so that appointments assigned to the user appear there. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonIcon],
  template: `
    <app-header [headerTitle]="t('Google Calendar')" />
    <ion-content class="vm-plain">
      <div class="vm-state">
        <ion-icon name="date" />
        <b>{{ t('Sync Google Calendar with appointments') }}</b>
        {{ t('Users also see the appointments that are assigned to them in their Google Calendar') }}
        @if (linked.provider() === 'GOOGLE') {
          <span class="vm-chip">{{ t('Already connected') }}</span>
        } @else {
          <ion-button [disabled]="connect.busy()" (click)="connect()">{{ t('Connect to Google Calendar') }}</ion-button>
        }
      </div>
    </ion-content>
  `,
})
export default class GmailCalendarPage {
  private readonly backend = inject(GarageService);
  private readonly storage = inject(StorageService);
  private readonly opener = inject(OpenerService);
  readonly t = t;

  readonly linked = linkedProvider('GOOGLE');

  ionViewWillEnter(): void {
    void this.linked.lookUp();
  }

  connect = userAction(() => this.opener.open(this.backend.integrateGmailCalender(this.storage.get('GARAGE_USER_INFO')!.user_id)));
}
