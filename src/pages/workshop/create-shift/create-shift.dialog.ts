import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { BayService, type ShiftMaster } from '#backend/bays';
import { WEEKDAYS } from '#rules/appointments/working-days';
import { shortWeekday } from '#blocks/appointments/short-weekday';
import { type ShiftForm, shiftError, toggleDay, toShiftForm, toShiftMaster } from './shift-form';

/** Creates or edits a working shift. Times are the garage's local time. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonInput],
  templateUrl: './create-shift.dialog.html',
  styleUrl: './create-shift.dialog.css',
})
export default class CreateShiftDialog {
  private readonly backend = inject(BayService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<{ shiftinfo?: ShiftMaster }, true>();
  readonly WEEKDAYS = WEEKDAYS;
  readonly shortWeekday = shortWeekday;
  readonly toggleDay = toggleDay;
  readonly t = t;

  readonly stored = this.page.params.shiftinfo;
  readonly form = signal(toShiftForm(this.stored));

  constructor() {
    // sorted, because deselecting a day and selecting it again only changes the order of the days
    askBeforeLosing(() => ({ ...this.form(), days: this.form().days.toSorted() }));
  }

  set(changes: Partial<ShiftForm>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }

  save = userAction(async () => {
    const error = shiftError(this.form());
    if (error) return this.util.presentToast(error);
    const master = toShiftMaster(this.form(), this.garageId);
    await (this.stored
      ? this.backend.updateShiftMaster({ ...master, updated_at: this.stored.updated_at }, this.stored.shift_master_id)
      : this.backend.createShiftMaster(master));
    this.page.close(true);
    await this.util.presentToast(this.stored ? 'Shift updated successfully' : 'Shift created successfully', 'done');
  });
}
