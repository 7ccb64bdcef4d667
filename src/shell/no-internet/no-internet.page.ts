/*
 * Tells the user that the connection is missing and offers a retry. The page doesn't check the
 * connection itself: the retry just goes to `TabsPage`. The header has no back button, so the
 * retry is the one action offered here.
 */
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import './icons';

@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonIcon],
  template: `
    <app-header headerTitle="" [isBackButton]="false" />
    <ion-content>
      <div class="vm-state">
        <ion-icon name="sad" />
        <b>{{ t('No internet connection!') }}</b>
        {{ t('Please check your internet connection and retry.') }}
        <ion-button fill="clear" (click)="retry()" [disabled]="retry.busy()">{{ t('Retry') }}</ion-button>
      </div>
    </ion-content>
  `,
})
export default class NoInternetPage {
  private readonly navigation = inject(NavigationService);
  readonly t = t;

  /**
   * The template disables the button while `busy()` is true, so that a second tap doesn't start
   * the navigation again.
   */
  retry = userAction(() => this.navigation.setRoot('TabsPage'));
}
