import { Component, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import type { OwnField } from './own-fields.service';

@Component({
  selector: 'app-own-fields',
  imports: [FormsModule, IonInput, IonSelect, IonSelectOption],
  host: { class: 'vm-fields' },
  template: `
    @for (field of fields(); track field.name) {
      @if (field.options) {
        <ion-select
          labelPlacement="stacked"
          interface="popover"
          toggleIcon="chevron-down"
          [attr.data-field]="field.name"
          [label]="field.name + ' *'"
          [ngModel]="values()[field.name]"
          (ngModelChange)="set(field, $event)"
        >
          @for (option of field.options; track $index) {
            <ion-select-option [value]="option">{{ option }}</ion-select-option>
          }
        </ion-select>
      } @else {
        <ion-input
          labelPlacement="stacked"
          [attr.data-field]="field.name"
          [label]="field.name"
          [ngModel]="values()[field.name]"
          (ngModelChange)="set(field, $event)"
        />
      }
    }
  `,
})
export class OwnFieldsComponent {
  readonly fields = input.required<OwnField[]>();
  /** By the names of the fields. */
  readonly values = model.required<Record<string, string>>();

  set({ name }: OwnField, value: string): void {
    this.values.update((values) => ({ ...values, [name]: value }));
  }
}
