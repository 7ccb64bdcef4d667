import { Component, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { dayStart } from '../core/dates';

/** Picks a day, held as the time at which it begins in the garage. Another time of an unchanged day stays. */
@Component({
  selector: 'app-day-field',
  imports: [FormsModule, IonInput],
  styles: ':host { display: block }',
  template: `
    <ion-input
      type="date"
      labelPlacement="stacked"
      clearInput
      clearInputIcon="close"
      [label]="label()"
      [ngModel]="time()?.slice(0, 10)"
      (ngModelChange)="time.set($event ? dayStart($event) : null)"
    />
  `,
})
export class DayFieldComponent {
  readonly label = input.required<string>();
  readonly time = model<string | null | undefined>();
  readonly dayStart = dayStart;
}
