import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { OpenerService } from '#core/backend/opener';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { IntegrationService } from '#backend/integrations';
import { linkedProvider } from '#blocks/integrations/linked-provider';
import '../icons';

/** Connects the garage's accounts with QuickBooks. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonCardContent, IonContent, IonIcon],
  template: `
    <app-header [headerTitle]="t('Integrations')" />
    <ion-content>
      <ion-card>
        <div class="vm-head">
          <h2>{{ t('Steps for the QuickBooks integration') }}</h2>
        </div>
        <ion-card-content>
          @for (step of steps; track step) {
            <p>{{ t(step) }}</p>
          }
        </ion-card-content>
      </ion-card>
      @if (connection.provider() === 'QUICKBOOK') {
        <div class="vm-state" role="status" style="--c: var(--vm-green)">
          <ion-icon name="plugs" />
          <b>{{ t('Connected') }}</b>
          {{ t('Velmora and {{service}} exchange the data of this garage.', { service: 'QuickBooks' }) }}
        </div>
      } @else {
        @if (connection.other(); as service) {
          <p role="status">{{ t('{{service}} is connected. A garage can use one accounting service.', { service }) }}</p>
        }
        <ion-button expand="block" (click)="connect()" [disabled]="!!connection.other() || connect.busy()">{{
          t('Connect QuickBooks')
        }}</ion-button>
      }
      @if (mail) {
        <p class="vm-note">
          {{ t('If you need help, please write to us at') }} <a [href]="'mailto:' + mail">{{ mail }}</a>
          {{ t('or chat with us') }}
        </p>
      }
    </ion-content>
  `,
})
export default class IntegrationsPage {
  private readonly backend = inject(IntegrationService);
  private readonly garage = inject(StorageService).garage;
  readonly connection = linkedProvider('QUICKBOOK');
  readonly mail = settings.SUPPORT_MAIL;
  private readonly opener = inject(OpenerService);
  readonly t = t;
  readonly steps = [
    text('1. In QuickBooks, create taxes with the same names as in Velmora, for sales and for purchases'),
    text('2. Switch on discounts in QuickBooks'),
    text('3. Create a test invoice in QuickBooks'),
    text('4. Press the button below to connect QuickBooks with Velmora'),
  ];

  ionViewWillEnter(): void {
    void this.connection.lookUp();
  }

  connect = userAction(() => this.opener.open(this.backend.integrateQuickbook(this.garage.garage_id)));
}
