import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { changedMembers } from '#core/typed/changed-members';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import { GarageService } from '#backend/garage.service';

const { first_reminder_day, second_reminder_day } = GARAGE_PROPERTY_NAMES;
const REMINDERS = [
  { member: 'reminder_schedule_one', property: first_reminder_day, label: text('First reminder, days before the service') },
  { member: 'reminder_schedule_two', property: second_reminder_day, label: text('Second reminder, days before the service') },
] as const;

/** Edits how many days before a service customers are reminded. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonSelect, IonSelectOption],
  template: `
    <app-header [headerTitle]="t('Service reminders')" />
    @for (reminder of reminders; track reminder.member) {
      <ion-select
        labelPlacement="stacked"
        interface="popover"
        toggleIcon="chevron-down"
        [label]="t(reminder.label)"
        [disabled]="!stored()"
        [ngModel]="days()[reminder.member]"
        (ngModelChange)="set(reminder.member, $event)"
      >
        @for (day of choices; track day) {
          <ion-select-option [value]="day">{{ day }}</ion-select-option>
        }
      </ion-select>
    }
    <div class="vm-foot">
      @if (stored() || load.busy()) {
        <ion-button expand="block" (click)="save()" [disabled]="load.busy() || save.busy()">{{ t('Save') }}</ion-button>
      } @else {
        <ion-button expand="block" fill="outline" (click)="load()">{{ t('Try again') }}</ion-button>
      }
    </div>
  `,
})
export default class ReminderSettingsDialog {
  private readonly backend = inject(GarageService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef();
  readonly t = t;

  readonly reminders = REMINDERS;
  readonly choices = [...'123456789'];
  readonly days = signal({ reminder_schedule_one: '2', reminder_schedule_two: '1' });

  /** The stored days. Nothing can be saved until they are loaded, because the defaults would overwrite them. */
  readonly stored = signal<ReturnType<typeof this.days> | undefined>(undefined);

  constructor() {
    void this.load();
  }

  readonly load = userAction(async () => {
    const names = REMINDERS.map(({ property }) => property);
    const stored = await this.backend.getGaragePropertyByNames(this.garageId, names);
    for (const { member, property } of REMINDERS) {
      const days = stored.find(({ property_name }) => property_name === property)?.property_value;
      if (days) this.set(member, days);
    }
    this.stored.set(this.days());
  });

  set(member: (typeof REMINDERS)[number]['member'], days: string): void {
    this.days.update((all) => ({ ...all, [member]: days }));
  }

  save = userAction(async () => {
    try {
      const typed = changedMembers(this.days(), this.stored()!);
      if (Object.keys(typed).length) await this.backend.setReminder({ garage_id: this.garageId, ...typed });
    } finally {
      this.page.close();
    }
  });
}
