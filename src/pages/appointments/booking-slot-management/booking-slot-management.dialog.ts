import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonItem } from '@ionic/angular/ion-item';
import { userAction } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { mergeChoices } from '#core/typed/merge-choices';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { GarageService } from '#backend/garage.service';
import type { Weekday } from '#backend/value-types';
import { readWorkingDays, WEEKDAYS, WORKING_DAYS, writeWorkingDays } from '#rules/appointments/working-days';

/** Edits the garage's working days and closes with them once they are stored. Slots on other days are kept, but can't be booked. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCheckbox, IonItem],
  template: `
    <app-header [headerTitle]="t('Select working days')" />
    @for (day of WEEKDAYS; track day) {
      <ion-item>
        <ion-checkbox labelPlacement="end" justify="start" [ngModel]="chosen().has(day)" (ngModelChange)="toggle(day)">
          {{ t(day) }}
        </ion-checkbox>
      </ion-item>
    }
    <div class="vm-foot">
      <ion-button expand="block" [disabled]="save.busy()" (click)="save()">{{ t('Save') }}</ion-button>
    </div>
  `,
})
export default class BookingSlotManagementDialog {
  private readonly backend = inject(GarageService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly garage_id = inject(StorageService).garage.garage_id;
  readonly page = pageRef<{ workingDays: readonly Weekday[] }, Weekday[]>();
  readonly WEEKDAYS = WEEKDAYS;
  readonly t = t;

  /** The days of the last request. If it got no response, they may be stored nevertheless. */
  private sent?: Weekday[];
  readonly chosen = signal<ReadonlySet<Weekday>>(new Set(this.page.params.workingDays));

  toggle(day: Weekday): void {
    this.chosen.update((days) => new Set(days.has(day) ? [...days].filter((weekday) => weekday !== day) : [...days, day]));
  }

  save = userAction(async () => {
    const stored = await this.loader.during(this.backend.getGaragePropertyByNames(this.garage_id, [WORKING_DAYS]));
    const chosen = [...this.chosen()];
    const days = mergeChoices(chosen, readWorkingDays(stored) ?? [], this.page.params.workingDays!, this.sent);
    if (!days.length) return this.util.presentToast('At least one working day should be selected');
    const item = { garage_id: this.garage_id, property_name: WORKING_DAYS, property_value: writeWorkingDays(days) };
    this.sent = chosen;
    const response = await this.backend.createAndUpdateGaragePropertyV1(item);
    this.page.close(readWorkingDays([response]) ?? []);
    await this.util.presentToast('Updated successfully', 'done');
  });
}
