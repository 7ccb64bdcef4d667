import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { to24hrTo12HrsFormat } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { BayService, type ShiftMaster } from '#backend/bays';
import { shortWeekday } from '#blocks/appointments/short-weekday';
import { shiftEditor } from '../dialogs';
import '../icons';

/** Lists the garage's working shifts: hours of the day on certain weekdays. */
@Component({
  imports: [IonButton, IonCard, IonCardContent, IonIcon, ListPageComponent],
  template: `
    <app-list-page [heading]="t('Shift management')" [list]="masters" emptyIcon="hourglass" [emptyText]="t('No shifts yet')">
      <ion-button bar (click)="edit()" [disabled]="edit.busy()"><ion-icon slot="start" name="add" />{{ t('Add') }}</ion-button>
      @for (master of masters.rows(); track master.shift_master_id) {
        <ion-card>
          <div class="vm-head">
            <h2>
              <bdi>{{ master.shift_name }}</bdi>
            </h2>
            <ion-button fill="clear" size="small" (click)="edit(master)" [disabled]="edit.busy()">{{ t('Edit') }}</ion-button>
          </div>
          <ion-card-content>
            <div class="vm-bar">
              <span dir="ltr">{{ to12Hours(master.start_time) }}</span>
              <span class="vm-label">{{ t('To') }}</span>
              <span dir="ltr">{{ to12Hours(master.end_time) }}</span>
            </div>
            <div class="vm-bar">
              @for (day of master.days; track day) {
                <span class="vm-chip">{{ shortWeekday(day).toUpperCase() }}</span>
              }
            </div>
          </ion-card-content>
        </ion-card>
      }
    </app-list-page>
  `,
})
export default class ShiftMasterDialog {
  private readonly backend = inject(BayService);
  private readonly dialogs = inject(DialogService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef();
  readonly t = t;
  readonly to12Hours = to24hrTo12HrsFormat;
  readonly shortWeekday = shortWeekday;

  readonly masters = singlePageList(() => this.backend.getAllShiftMaster(this.garageId));

  constructor() {
    void this.masters.reload();
  }

  edit = userAction(async (shiftinfo?: ShiftMaster) => {
    await this.dialogs.open(shiftEditor, { shiftinfo });
    await this.masters.reload({ keepRows: true });
  });
}
