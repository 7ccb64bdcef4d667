import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { to24hrTo12HrsFormat } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { BookingSlotService, type TimeSlot } from '#backend/appointments';
import { GarageService } from '#backend/garage.service';
import type { Weekday } from '#backend/value-types';
import { readWorkingDays, WORKING_DAYS } from '#rules/appointments/working-days';
import { shortWeekday } from '#blocks/appointments/short-weekday';
import { slotEditor, workingDaysEditor } from '../dialogs';
import '../icons';

/** Lists the booking slots of each working day. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonIcon,
    IonSegment,
    IonSegmentButton,
  ],
  template: `
    <app-header [headerTitle]="t('Booking slots')">
      <ion-button (click)="editWorkingDays()"><ion-icon slot="start" name="date" />{{ t('Working days') }}</ion-button>
    </app-header>
    <ion-content>
      @if (workingDays().length) {
        <ion-segment scrollable [(ngModel)]="day">
          @for (workingDay of workingDays(); track workingDay) {
            <ion-segment-button [value]="workingDay">{{ shortWeekday(workingDay) }}</ion-segment-button>
          }
        </ion-segment>
      }
      @for (slot of slotsOfDay(); track slot.time_slot_id) {
        <ion-card>
          <div class="vm-head">
            <h2 [class.vm-label]="!slot.is_active">
              <span dir="ltr">{{ to12Hours(slot.start_time) }}</span> {{ t('To') }} <span dir="ltr">{{ to12Hours(slot.end_time) }}</span>
            </h2>
            <ion-button fill="clear" (click)="edit(slot)">{{ t('Edit') }}</ion-button>
          </div>
          <ion-card-content class="vm-bar">
            <span class="vm-chip">{{ t('capacity') }} {{ slot.slot_count }}</span>
            <span [class]="slot.is_active ? 'vm-paid' : 'vm-label'">{{ t(slot.is_active ? 'Active' : 'Inactive') }}</span>
          </ion-card-content>
        </ion-card>
      }
      <app-list-end [list]="slots" [shown]="slotsOfDay()" emptyIcon="date" [emptyText]="t('No booking slots on this day')" />
    </ion-content>
    <ion-footer class="vm-foot">
      <ion-button expand="block" (click)="add()"><ion-icon slot="start" name="add" />{{ t('Add slot') }}</ion-button>
    </ion-footer>
  `,
})
export default class BookingSlotDialog {
  private readonly garage = inject(GarageService);
  private readonly backend = inject(BookingSlotService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef();
  readonly shortWeekday = shortWeekday;
  readonly t = t;
  readonly to12Hours = to24hrTo12HrsFormat;

  readonly workingDays = signal<readonly Weekday[]>([]);
  /** Keeps the selected day when the working days change, if it is still one of them. */
  readonly day = linkedSignal<readonly Weekday[], Weekday | undefined>({
    source: this.workingDays,
    computation: (days, previous) => days.find((day) => day === previous?.value) ?? days[0],
  });
  readonly slots = singlePageList(() => this.backend.getAllSlotMaster(this.garageId));
  readonly slotsOfDay = computed(() => this.slots.rows().filter(({ day_of_week }) => day_of_week === this.day()));

  constructor() {
    void this.slots.reload();
    void this.loadWorkingDays();
  }

  private readonly loadWorkingDays = userAction(async () => {
    const days = readWorkingDays(await this.garage.getGaragePropertyByNames(this.garageId, [WORKING_DAYS])) ?? [];
    this.workingDays.set(days);
    if (!days.length) await this.editWorkingDays();
  });

  readonly editWorkingDays = userAction(async () => {
    const chosen = await this.dialogs.open(workingDaysEditor, { workingDays: this.workingDays() });
    if (chosen) this.workingDays.set(chosen);
  });

  readonly add = userAction(async () => {
    const day = this.day();
    if (!day) return this.util.presentToast('Please select working days before creating a slot');
    await this.open({ day });
  });

  readonly edit = userAction((slot: TimeSlot) => this.open({ day: slot.day_of_week, slot }));

  private async open(edited: { day: Weekday; slot?: TimeSlot }): Promise<void> {
    await this.dialogs.open(slotEditor, { ...edited, others: this.slotsOfDay() });
    await this.slots.reload({ keepRows: true });
  }
}
