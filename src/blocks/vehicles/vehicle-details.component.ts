import { Component, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import type { GarageProperties } from '#backend/garage-properties';
import type { VehicleForm } from '#rules/vehicles/vehicle-form';
import { CYLINDERS, MODEL_YEARS } from '#rules/vehicles/vehicle-rules';
import { labelOf } from './field-label';

/** The year, engine and colour of a vehicle. Projected content comes first. */
@Component({
  selector: 'app-vehicle-details',
  imports: [FormsModule, IonInput, IonSelect, IonSelectOption],
  host: { class: 'vm-fields' },
  template: `
    <ng-content />
    @for (list of lists; track list.name) {
      <ion-select
        labelPlacement="stacked"
        interface="popover"
        toggleIcon="chevron-down"
        [attr.data-field]="list.name"
        [label]="labelOf(list.name, switches())"
        [ngModel]="form()[list.name]"
        (ngModelChange)="set(list.name, $event)"
      >
        @for (value of list.values; track value) {
          <ion-select-option [value]="value">{{ value }}</ion-select-option>
        }
      </ion-select>
    }
    @for (name of texts; track name) {
      <ion-input
        labelPlacement="stacked"
        [attr.data-field]="name"
        [label]="labelOf(name, switches())"
        [ngModel]="form()[name]"
        (ngModelChange)="set(name, $event)"
      />
    }
  `,
})
export class VehicleDetailsComponent {
  readonly form = model.required<VehicleForm>();
  readonly switches = input.required<GarageProperties>();

  readonly labelOf = labelOf;
  readonly lists = [
    { name: 'manufacture_year', values: MODEL_YEARS },
    { name: 'number_of_cylinder', values: CYLINDERS },
  ] as const;
  readonly texts = ['engine_capacity', 'vehicle_color', 'engine_number'] as const;

  set<K extends keyof VehicleForm>(name: K, value: VehicleForm[K]): void {
    this.form.update((form) => ({ ...form, [name]: value }));
  }
}
