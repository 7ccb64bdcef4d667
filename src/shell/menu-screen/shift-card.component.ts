/*
 * Shows the user's name and one button that depends on the shift status: stop if a shift is
 * active, otherwise start. The card changes no status itself. Its three actions push the same page
 * and tell it by `ShiftPageType` what to do. The status comes in as an input, so whoever uses the
 * card has to load it again after a shift was started or stopped.
 */
import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ShiftStatus } from '#backend/bays';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { NavigationService } from '#core/pages/navigation';
import { GARAGE_OWNER, mayOpen, SHIFT_SUPERVISOR } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';

/** Starts and stops the user's own cash shift. */
@Component({
  selector: 'app-shift-card',
  imports: [IonButton, IonCard, IonCardContent, IonIcon],
  template: `
    <ion-card>
      <ion-card-content>
        <div class="vm-bar">
          <span class="vm-pair"
            >{{ t('Welcome') }}
            <b
              ><bdi>{{ user?.display_name }}</bdi></b
            ></span
          >
          @if (seesHistory) {
            <ion-button class="vm-end" fill="clear" [attr.aria-label]="t('Shift history')" (click)="showHistory()">
              <ion-icon slot="icon-only" name="hourglass" />
            </ion-button>
          }
        </div>
        <div class="vm-bar">
          @if (status().active_shift) {
            @if (status().shift_master_name; as name) {
              <span class="vm-fact">
                <small>{{ name }} {{ t('starts on') }}</small>
                <span dir="ltr">{{ localTime(status().shift_start_timestamp, zone) }}</span>
              </span>
            }
            <ion-button class="vm-end" size="small" color="danger" (click)="stop()" [disabled]="isLoading() || stop.busy()">{{
              t('Stop shift')
            }}</ion-button>
          } @else {
            <ion-button class="vm-end" size="small" (click)="start()" [disabled]="isLoading() || start.busy()">{{
              t('Start shift')
            }}</ion-button>
          }
        </div>
      </ion-card-content>
    </ion-card>
  `,
})
export class ShiftCardComponent {
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  /**
   * A required input can't be read before Angular has set it, so `stop` reads it when it is tapped
   * and not in a field initializer. The start time is shown only if there is also a
   * `shift_master_name`.
   */
  readonly status = input.required<ShiftStatus>();
  /** The status is being loaded, so the one that is shown may be outdated. */
  readonly isLoading = input(false);
  readonly t = t;
  readonly localTime = localTime;

  /**
   * Read once when the card is created. These are plain values, so a later change in the storage
   * doesn't reach the card.
   */
  readonly user = this.storage.get('GARAGE_USER_INFO');
  /**
   * The start of the shift is shown in the time zone of the garage, not in that of the device.
   */
  readonly zone = this.storage.get('GARAGE_INFO')?.time_zone;
  /**
   * Narrower than the check for the card in `MenuScreenPage`: a user with only `SHIFT_USER` gets
   * the card but no history button.
   */
  readonly seesHistory = mayOpen(this.user, [SHIFT_SUPERVISOR, GARAGE_OWNER]);

  start = userAction(() => this.navigation.push('ShiftGenericPagePage', { ShiftPageType: 'startShift' }));
  /**
   * Passes the details of the running shift along. Some names differ from those of the status,
   * such as `shiftId` for `shift_id` and `initial_declaration` for `initial_cash_amount`.
   */
  stop = userAction(() => {
    const { shift_id, shift_start_timestamp, initial_cash_amount } = this.status();
    return this.navigation.push('ShiftGenericPagePage', {
      ShiftPageType: 'stopShift',
      shiftId: shift_id,
      shift_start_timestamp,
      initial_declaration: initial_cash_amount,
    });
  });
  showHistory = userAction(() => this.navigation.push('ShiftGenericPagePage', { ShiftPageType: 'shiftHistory' }));
}
