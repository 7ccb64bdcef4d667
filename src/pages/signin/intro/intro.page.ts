import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { LogoComponent } from '#shared/logo.component';

@Component({
  imports: [IonButton, IonContent, IonFooter, LogoComponent],
  template: `
    <ion-content>
      <app-logo />
      <p class="vm-lead">{{ t('Run your garage from one place') }}</p>
      <p class="vm-lead">{{ t('Customers, repair orders, stock and money, on every phone and desktop') }}</p>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="start()" [disabled]="start.busy()">{{ t('Get started') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class IntroPage {
  private readonly navigation = inject(NavigationService);
  readonly t = t;

  start = userAction(() => this.navigation.push('GlobalSigninPage'));
}
