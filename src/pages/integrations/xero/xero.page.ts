import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { userAction } from '#core/backend/busy';
import { openLink } from '#core/screen/device';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { IntegrationService } from '#backend/integrations';
import { linkedProvider } from '#blocks/integrations/linked-provider';
import '../icons';

/** Connects the garage's accounts with Xero. The address of its consent page is loaded first, then the user opens it. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonCardContent, IonCheckbox, IonContent, IonIcon, IonItem],
  template: `
    <app-header headerTitle="Xero" />
    <ion-content>
      @if (connection.provider() === 'XERO') {
        <div class="vm-state" role="status" style="--c: var(--vm-green)">
          <ion-icon name="plugs" />
          <b>{{ t('Connected') }}</b>
          {{ t('Velmora and {{service}} exchange the data of this garage.', { service: 'Xero' }) }}
        </div>
      } @else {
        <ion-card>
          <div class="vm-head">
            <h2>{{ t('Connect your books with Xero') }}</h2>
          </div>
          <ion-card-content>{{ t('Invoices, payments and expenses are then also in Xero.') }}</ion-card-content>
          <ion-item>
            <ion-checkbox labelPlacement="end" justify="start" [(ngModel)]="agrees">
              {{ t('I want Velmora to exchange data with Xero') }}
            </ion-checkbox>
          </ion-item>
          <ion-card-content>
            @if (connection.other(); as service) {
              <p role="status">{{ t('{{service}} is connected. A garage can use one accounting service.', { service }) }}</p>
            }
            @if (consentUrl()) {
              <ion-button expand="block" fill="outline" (click)="open()" [disabled]="!agrees()">
                <ion-icon slot="start" name="share" />{{ t('Open Xero') }}
              </ion-button>
            } @else {
              <ion-button expand="block" (click)="connect()" [disabled]="!agrees() || !!connection.other() || connect.busy()">{{
                t('Connect Xero')
              }}</ion-button>
            }
          </ion-card-content>
        </ion-card>
      }
    </ion-content>
  `,
  styles: `
    p {
      margin-bottom: 12px;
    }
  `,
})
export default class XeroPage {
  private readonly backend = inject(IntegrationService);
  private readonly garage = inject(StorageService).garage;
  readonly connection = linkedProvider('XERO');
  readonly agrees = signal(false);
  /** The address of the consent page. Emptied when the page is opened, since it can be used only once. */
  readonly consentUrl = signal('');
  readonly t = t;

  ionViewWillEnter(): void {
    void this.connection.lookUp();
  }

  connect = userAction(async () => this.consentUrl.set(await this.backend.connectXeroWithVM(this.garage.garage_id)));

  open(): void {
    const address = this.consentUrl();
    // the second click of a double click
    if (!address) return;
    openLink(address);
    this.consentUrl.set('');
    this.agrees.set(false);
  }
}
