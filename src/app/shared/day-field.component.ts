import { Component, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { dayStart, localDay } from '../core/dates';

/** Picks a day, held as the time at which it begins in the garage. Another time of an unchanged day stays. */
@Component({
  selector: 'app-day-field',
  imports: [IonIcon],
  styles: ':host { display: block }',
  template: `
    <label class="vm-pick vm-day">
      <span class="vm-fact"
        ><small>{{ label() }}</small
        ><span dir="ltr">{{ localDay(time()) }}</span></span
      >
      <ion-icon name="date" />
      <input
        #day
        type="date"
        [value]="time()?.slice(0, 10) ?? ''"
        (change)="time.set(day.value ? dayStart(day.value) : null)"
        (click)="day.showPicker()"
      />
    </label>
  `,
})
export class DayFieldComponent {
  readonly label = input.required<string>();
  readonly time = model<string | null | undefined>();
  readonly dayStart = dayStart;
  readonly localDay = localDay;
}
