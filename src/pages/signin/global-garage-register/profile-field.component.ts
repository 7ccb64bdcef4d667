import { booleanAttribute, Component, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import type { Garage } from '#core/session/records';
import { GarageForm } from './garage-form';

type TextMember = { [K in keyof Garage]-?: Garage[K] extends string | undefined ? K : never }[keyof Garage];

/** A text field of the garage's profile. */
@Component({
  selector: 'app-profile-field',
  imports: [FormsModule, IonInput],
  template: `
    <ion-input
      labelPlacement="stacked"
      [label]="label() + (required() ? ' *' : '')"
      [type]="type()"
      [ngModel]="form.profile()[name()]"
      (ngModelChange)="change($event)"
    />
  `,
  styles: ':host { display: block }',
})
export class ProfileFieldComponent {
  readonly form = inject(GarageForm);

  readonly name = input.required<TextMember>();
  readonly label = input.required<string>();
  readonly required = input(false, { transform: booleanAttribute });
  readonly type = input<'text' | 'url'>('text');

  change(text: string): void {
    this.form.set({ [this.name()]: text });
  }
}
