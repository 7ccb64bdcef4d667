import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { guard } from '../../core/busy';
import { StorageService } from '../../core/session';
import { t } from '../../core/translation';
import { HeaderComponent } from '../../shared/header.component';
import { AccountService } from '../../../domain/account/account.service';

/** Stands in the place of a first page that isn't built yet, with the ways that its people need. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonIcon],
  template: `
    <app-header [headerTitle]="garageName" [isBackButton]="false">
      <ion-button (click)="changeLanguage()" [disabled]="changeLanguage.busy()">
        {{ t(account.language.language_name) }}
        <ion-icon slot="end" name="chevron-down" />
      </ion-button>
    </app-header>
    <ion-content>
      <div class="vm-state">
        <b>{{ t('This page is not available yet') }}</b>
        <ion-button fill="outline" (click)="signOut()" [disabled]="signOut.busy()">{{ t('Log out') }}</ion-button>
      </div>
    </ion-content>
  `,
})
export default class NotBuiltPage {
  readonly account = inject(AccountService);
  readonly garageName = inject(StorageService).get('GARAGE_INFO')?.garage_name ?? '';
  readonly t = t;

  changeLanguage = guard(() => this.account.changeLanguage());
  signOut = guard(() => this.account.signOut());
}
