import { Component, inject } from '@angular/core';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { blockedUrl } from '#core/screen/device';
import { LoaderService } from '#core/backend/loader';
import { t } from '#core/words/translation';
import { installBackButton } from '#shell/back-button/back-button';
import { installDialogEntry } from '#shell/back-button/dialog-entry';
import { installEscapeKey } from '#shell/back-button/escape-key';
import { PageTransitionDirective } from './page-transition.directive';
import { PageWidthDirective } from './page-width.directive';

@Component({
  selector: 'app-root',
  imports: [IonApp, IonRouterOutlet, IonSpinner, PageTransitionDirective, PageWidthDirective],
  template: `
    <ion-app>
      <ion-router-outlet />
      @if (loader.shown()) {
        <div class="vm-loader" role="status" [attr.aria-label]="t('Loading...')"><ion-spinner /></div>
      }
      @if (blockedUrl(); as address) {
        <div class="vm-notice vm-bar" role="alert">
          {{ t('Your browser has blocked a new window') }}
          <a class="vm-link vm-end" [href]="address" target="_blank" rel="noopener noreferrer" (click)="blockedUrl.set('')">{{
            t('Open window')
          }}</a>
          <button class="vm-link" (click)="blockedUrl.set('')">{{ t('Close') }}</button>
        </div>
      }
    </ion-app>
  `,
})
export class RootComponent {
  readonly loader = inject(LoaderService);
  readonly blockedUrl = blockedUrl;
  readonly t = t;

  constructor() {
    installBackButton();
    installDialogEntry();
    installEscapeKey();
  }
}
