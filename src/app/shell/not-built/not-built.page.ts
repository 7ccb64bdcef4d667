import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { guard } from '../../core/busy';
import { NavigationService } from '../../core/navigation';
import { doesOnlyTechnicalWork } from '../../core/roles';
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
        @if (hasHome) {
          <ion-button fill="outline" (click)="goHome()" [disabled]="goHome.busy()">{{ t('Home') }}</ion-button>
        } @else {
          <ion-button fill="outline" (click)="signOut()" [disabled]="signOut.busy()">{{ t('Log out') }}</ion-button>
        }
      </div>
    </ion-content>
  `,
})
export default class NotBuiltPage {
  readonly account = inject(AccountService);
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  readonly garageName = this.storage.get('GARAGE_INFO')?.garage_name ?? '';
  /** Who only does technical work has no other page. */
  readonly hasHome = !doesOnlyTechnicalWork(this.storage.get('GARAGE_USER_INFO'));
  readonly t = t;

  changeLanguage = guard(() => this.account.changeLanguage());
  goHome = guard(() => this.navigation.push('Dashboard'));
  signOut = guard(() => this.account.signOut());
}
