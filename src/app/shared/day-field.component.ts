import { booleanAttribute, Component, computed, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { dayStart, localDay, localTime } from '../core/dates';

/** Picks a day, held as the time at which it begins in the garage, or a time of it. Another time of an unchanged day stays. */
@Component({
  selector: 'app-day-field',
  imports: [IonIcon],
  styles: ':host { display: block }',
  template: `
    <label class="vm-pick vm-day">
      <span class="vm-fact"
        ><small>{{ label() }}</small>
        @if (time()) {
          <span dir="ltr">{{ withTime() ? localTime(time(), 'UTC') : localDay(time()) }}</span>
        } @else {
          {{ hint() }}
        }
      </span>
      <ion-icon name="date" />
      <input
        #day
        [type]="withTime() ? 'datetime-local' : 'date'"
        [min]="earliest()?.slice(0, length())"
        [max]="latest()?.slice(0, length())"
        [value]="time()?.slice(0, length()) ?? ''"
        (change)="time.set(!day.value ? null : withTime() ? day.value : dayStart(day.value))"
        (click)="day.showPicker()"
      />
    </label>
  `,
})
export class DayFieldComponent {
  readonly label = input.required<string>();
  /** Stands there while no day is chosen. */
  readonly hint = input('');
  readonly time = model<string | null | undefined>();
  readonly withTime = input(false, { transform: booleanAttribute });
  readonly earliest = input<string | null>();
  readonly latest = input<string | null>();
  /** Of what the browser's field takes: "2025-12-24T17:30". */
  readonly length = computed(() => (this.withTime() ? 16 : 10));
  readonly dayStart = dayStart;
  readonly localDay = localDay;
  readonly localTime = localTime;
}
