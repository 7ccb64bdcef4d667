import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { linkedProvider } from '#blocks/integrations/linked-provider';

const SERVICES = [
  { provider: 'XERO', name: 'Xero', label: text('Connect Xero'), page: 'XeroPage' },
  { provider: 'QUICKBOOK', name: 'QuickBooks', label: text('Connect QuickBooks'), page: 'IntegrationsPage' },
] as const;

/** Links to the accounting services. A garage can connect to one of them. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonCardContent, IonContent],
  template: `
    <app-header [headerTitle]="t('Accounting integrations')" />
    <ion-content>
      @for (service of services; track service) {
        <ion-card>
          <div class="vm-head">
            <h2>{{ service.name }}</h2>
            @if (linked() === service.provider) {
              <span class="vm-tag" style="--c: var(--vm-green)">{{ t('Connected') }}</span>
            } @else {
              <span class="vm-tag" style="--c: var(--vm-danger)">{{ t('Not connected') }}</span>
            }
          </div>
          <ion-card-content>
            <ion-button expand="block" (click)="open(service.page)" [disabled]="linked() && linked() !== service.provider">
              {{ t(service.label) }}
            </ion-button>
          </ion-card-content>
        </ion-card>
      }
    </ion-content>
  `,
  styles: `
    .vm-head {
      padding-inline-end: var(--vm-pad);
    }
  `,
})
export default class IntegrationAppPage {
  private readonly navigation = inject(NavigationService);
  private readonly connection = linkedProvider('XERO');
  readonly linked = this.connection.provider;
  readonly services = SERVICES;
  readonly t = t;

  ionViewWillEnter(): void {
    void this.connection.lookUp();
  }

  open = userAction((page: (typeof SERVICES)[number]['page']) => this.navigation.push(page));
}
