import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import './icons';

/** Shown when the user returns from the checkout. */
@Component({
  selector: 'app-payment-result',
  imports: [HeaderComponent, IonButton, IonContent, IonIcon],
  styles: ':host { display: contents }',
  template: `
    <app-header [isBackButton]="false" />
    <ion-content>
      <div class="vm-state">
        <ion-icon [name]="icon()" />
        <b>{{ t(result()) }}</b>
        <ion-button fill="outline" (click)="goHome()" [disabled]="goHome.busy()">
          <ion-icon slot="start" name="home" />{{ t('Home') }}
        </ion-button>
      </div>
    </ion-content>
  `,
})
export class PaymentResultComponent {
  private readonly navigation = inject(NavigationService);
  readonly icon = input.required<string>();
  readonly result = input.required<string>();
  readonly t = t;

  goHome = userAction(() => this.navigation.setRoot('TabsPage'));
}
