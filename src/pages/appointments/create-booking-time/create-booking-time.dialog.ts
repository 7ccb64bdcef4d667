import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { BookingSlotService, type TimeSlot } from '#backend/appointments';
import type { Weekday } from '#backend/value-types';
import { capacityError, newSlot, overlaps, type SlotForm, slotError, toSlotForm } from './slot-rules';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { type NumberKind, WHOLE } from '#blocks/money/parse-number';

/** Creates or edits a slot for bookings. Closes with true once it is stored. Times are the garage's local time. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonInput, IonItem, IonToggle, NumberFieldDirective],
  template: `
    <app-header [headerTitle]="t(slot ? 'Edit booking slot' : 'Create booking slot')" [subtitle]="t(day)" />
    <div class="vm-cells" [style.--cols]="2">
      <ion-input
        labelPlacement="stacked"
        type="time"
        [label]="t('Start time')"
        [ngModel]="form().start"
        (ngModelChange)="set({ start: $event })"
      />
      <ion-input
        labelPlacement="stacked"
        type="time"
        [label]="t('End time')"
        [ngModel]="form().end"
        (ngModelChange)="set({ end: $event })"
      />
    </div>
    <ion-input
      labelPlacement="stacked"
      [label]="t('Booking capacity') + ' *'"
      [kind]="CAPACITY"
      [appNumber]="form().capacity"
      (typed)="set({ capacity: $event === '' ? null : +$event })"
    />
    <ion-item>
      <ion-toggle [ngModel]="form().isActive" (ngModelChange)="set({ isActive: $event })">
        {{ t(form().isActive ? 'Active' : 'Inactive') }}
      </ion-toggle>
    </ion-item>
    <div class="vm-foot">
      <ion-button expand="block" [disabled]="save.busy()" (click)="save()">{{ t(slot ? 'Update' : 'Save') }}</ion-button>
    </div>
  `,
})
export default class CreateBookingTimeDialog {
  private readonly backend = inject(BookingSlotService);
  private readonly util = inject(UtilService);
  private readonly garage_id = inject(StorageService).garage.garage_id;
  /** `others` are all slots of that day, including the edited one. */
  readonly page = pageRef<{ day: Weekday; slot?: TimeSlot; others: readonly TimeSlot[] }, true>();
  readonly t = t;

  readonly day = this.page.params.day!;
  readonly slot = this.page.params.slot;
  readonly form = signal(this.slot ? toSlotForm(this.slot) : newSlot());

  constructor() {
    askBeforeLosing(this.form);
  }

  set(changes: Partial<SlotForm>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }

  readonly CAPACITY: NumberKind = { ...WHOLE, refuse: capacityError };

  save = userAction(async () => {
    const form = this.form();
    const error = slotError(form);
    if (error) return this.util.presentToast(error);
    const others = this.page.params.others!.filter(({ time_slot_id }) => time_slot_id !== this.slot?.time_slot_id);
    const isWarned = (form.isActive || !this.slot) && overlaps(form, others);
    if (isWarned && !(await this.util.confirm('Warning', 'Your booking slot time is overlapping with existing slot', 'OK'))) return;
    const slot: TimeSlot = {
      garage_id: this.garage_id,
      day_of_week: this.day,
      time_slot_id: this.slot?.time_slot_id,
      start_time: `${form.start}:00`,
      end_time: `${form.end}:00`,
      slot_count: form.capacity!,
      is_active: form.isActive,
      updated_at: this.slot?.updated_at,
    };
    await (this.slot ? this.backend.updateSlotMaster(slot) : this.backend.createSlotMaster([slot]));
    this.page.close(true);
    await this.util.presentToast(this.slot ? 'Booking slot updated successfully' : 'Booking slot created successfully', 'done');
  });
}
