import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { userAction } from '#core/backend/busy';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { BayService, type ShiftStatus } from '#backend/bays';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { SHIFT_VISIT } from './visit';

/** Starts the user's shift with the cash in the drawer. */
@Component({
  selector: 'app-start-shift-screen',
  imports: [HeaderComponent, IonButton, IonCard, IonCardContent, IonContent, IonFooter, NumberFieldDirective],
  styles: ':host { display: contents }',
  template: `
    <app-header [headerTitle]="t('Start shift')" />
    <ion-content>
      <ion-card>
        <ion-card-content>
          <span class="vm-pair"
            >{{ t('Dear') }}
            <b
              ><bdi>{{ user.display_name }}</bdi></b
            ></span
          >
        </ion-card-content>
        <label class="vm-cell vm-sum">
          <small>{{ t('Initial cash') }} ({{ currency }})</small>
          <input [kind]="{ limitText: 'Initial cash declaration cannot be negative' }" [appNumber]="cash()" (typed)="cash.set($event)" />
        </label>
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="start()" [disabled]="start.busy()">{{ t('Start shift') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export class StartShiftComponent {
  private readonly backend = inject(BayService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly page = inject(SHIFT_VISIT);
  readonly t = t;

  readonly user = this.storage.get('GARAGE_USER_INFO')!;
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly cash = signal(this.page.params.typed?.initialCash ?? '0');

  constructor() {
    keepTyped(this.page, () => ({ initialCash: this.cash() }));
  }

  /**
   * Returns the open shift if starting one has failed: the response may have been lost, or the shift was started on another device. If
   * there is no open shift, throws the error.
   */
  private async openShift(error: unknown): Promise<ShiftStatus> {
    const status = await this.backend.getShiftStatus(this.storage.garage.garage_id, this.user.user_id);
    if (!status.active_shift) throw error;
    return status;
  }

  start = userAction(async () => {
    const initial_cash_amount = Number(this.cash());
    if (!(await this.util.confirm('Confirm', 'Are you sure?', 'Yes', 'No'))) return;
    if (Number.isNaN(initial_cash_amount)) return this.util.presentToast('Please enter the initial cash as a number');
    const { user_id, display_name: user_name } = this.user;
    const { garage_id } = this.storage.garage;
    const shift = await this.backend
      .startShift({ garage_id, user_id, user_name, initial_cash_amount })
      .catch((error) => this.openShift(error));
    this.page.forgetKept();
    if (shift.initial_cash_amount === initial_cash_amount) await this.util.presentToast('Shift started successfully', 'done');
    else await this.util.presentToast(`${t('Your shift was already open. Its initial cash is')} ${shift.initial_cash_amount ?? 0}`);
    await this.navigation.setRoot('Dashboard');
  });
}
