import { Component, input, model } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { DayFieldComponent } from '#shared/day-field.component';
import type { ReminderDate } from './reminder-date';

const AFTER = { 3: text('After 3 months'), 6: text('After 6 months'), 12: text('After 12 months') };

/** Lets the user choose when the next service is due. */
@Component({
  selector: 'app-reminder-date',
  imports: [DayFieldComponent, IonCard],
  template: `
    <ion-card role="radiogroup" [attr.aria-label]="t('Select reminder date')">
      @for (months of intervals(); track months) {
        <button class="vm-pick" role="radio" [attr.aria-checked]="months === date().months" (click)="choose(months)">
          <i class="vm-check"></i>{{ t(AFTER[months]) }}
        </button>
      }
      <button class="vm-pick" role="radio" [attr.aria-checked]="!date().months" (click)="choose()">
        <i class="vm-check"></i>{{ t('Select date manually') }}
      </button>
      @if (!date().months) {
        <app-day-field
          [label]="label()"
          [hint]="t('Click to select a date')"
          [time]="date().day"
          (timeChange)="date.set({ day: $event })"
        />
      }
    </ion-card>
  `,
})
export class ReminderDateComponent {
  readonly date = model.required<ReminderDate>();
  /** In months. */
  readonly intervals = input.required<readonly (keyof typeof AFTER)[]>();
  /** The label of the date field. */
  readonly label = input.required<string>();
  readonly AFTER = AFTER;
  readonly t = t;

  /** Keeps the picked day, in case the user returns to it. */
  choose(months?: number): void {
    this.date.update(({ day }) => ({ months, day }));
  }
}
