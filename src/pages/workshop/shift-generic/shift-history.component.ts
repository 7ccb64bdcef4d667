import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { NavigationService } from '#core/pages/navigation';
import { GARAGE_OWNER, mayOpen, SHIFT_SUPERVISOR, SHIFT_USER } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { BayService, type ShiftHistoryEntry } from '#backend/bays';
import { GarageService } from '#backend/garage.service';

const EVERYBODY = 0;

/** Lists the shifts. Supervisors see the shifts of all users and can correct their counts. */
@Component({
  selector: 'app-shift-history',
  imports: [FormsModule, IonButton, IonCard, IonCardContent, IonSelect, IonSelectOption, ListPageComponent],
  styles: `
    :host {
      display: contents;
    }
  `,
  template: `
    <app-list-page [heading]="t('Shift history')" [list]="shifts" emptyIcon="hourglass" [emptyText]="t('No shifts yet')">
      @if (isSupervisor && users().length) {
        <ion-card>
          <ion-select
            labelPlacement="stacked"
            interface="popover"
            toggleIcon="chevron-down"
            [label]="t('User')"
            [placeholder]="t('Select user')"
            [(ngModel)]="userId"
          >
            <ion-select-option [value]="EVERYBODY">{{ t('All users') }}</ion-select-option>
            @for (user of users(); track user.user_id) {
              <ion-select-option [value]="user.user_id">{{ user.display_name }}</ion-select-option>
            }
          </ion-select>
        </ion-card>
      }
      @for (shift of shifts.rows(); track shift.shift_id) {
        <ion-card>
          <ion-card-content>
            <div class="vm-bar">
              @if (shift.shift_master_name) {
                <span class="vm-chip">{{ shift.shift_master_name }}</span>
              }
              <b class="vm-end"
                ><bdi>{{ shift.user_name }}</bdi></b
              >
            </div>
            <div class="vm-bar vm-centre">
              <span dir="ltr">{{ localTime(shift.shift_start_timestamp, zone) }}</span>
              @if (shift.shift_end_timestamp; as end) {
                <span class="vm-label">{{ t('To') }}</span>
                <span dir="ltr">{{ localTime(end, zone) }}</span>
              }
            </div>
            <div class="vm-bar">
              @if (shift.pdf_link; as link) {
                <ion-button size="small" fill="outline" (click)="openLink(link)">{{ t('Summary') }}</ion-button>
              }
              @if (!shift.active_shift) {
                <ion-button class="vm-end" size="small" fill="outline" (click)="edit(shift)" [disabled]="edit.busy()">
                  {{ t('Edit') }}
                </ion-button>
              }
            </div>
          </ion-card-content>
        </ion-card>
      }
    </app-list-page>
  `,
})
export class ShiftHistoryComponent {
  private readonly backend = inject(BayService);
  private readonly garages = inject(GarageService);
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  readonly t = t;
  readonly localTime = localTime;
  readonly openLink = openLink;
  readonly EVERYBODY = EVERYBODY;

  private readonly user = this.storage.get('GARAGE_USER_INFO')!;
  private readonly garage = this.storage.garage;
  readonly zone = this.garage.time_zone;
  readonly isSupervisor = mayOpen(this.user, [SHIFT_SUPERVISOR, GARAGE_OWNER]);

  private readonly staff = new OptionList(() => this.garages.getAllGarageUsers());
  readonly users = computed(() => this.staff.items().filter((item) => mayOpen(item, [SHIFT_USER, SHIFT_SUPERVISOR, GARAGE_OWNER])));
  readonly userId = signal(this.isSupervisor ? EVERYBODY : this.user.user_id);
  readonly shifts = reloadingList(
    () => this.userId(),
    async (page, userId) => {
      const { content, last } = await this.backend.getShiftHistory(this.garage.garage_id, page, userId);
      return { rows: content, last };
    },
    'shift_id',
  );

  edit = userAction((shift: ShiftHistoryEntry) =>
    this.navigation.push('ShiftGenericPagePage', {
      ShiftPageType: 'stopShift',
      mode: 'EDIT',
      shiftId: shift.shift_id,
      shiftHistoryData: shift,
      initial_declaration: shift.initial_cash_amount,
    }),
  );
}
