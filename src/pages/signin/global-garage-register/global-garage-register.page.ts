import { Component, inject } from '@angular/core';
import { EditGarageComponent } from './edit-garage.component';
import { GarageForm } from './garage-form';
import './icons';
import { NewGarageComponent } from './new-garage.component';

@Component({
  imports: [EditGarageComponent, NewGarageComponent],
  providers: [GarageForm],
  template: `
    @if (form.garage) {
      <app-edit-garage />
    } @else {
      <app-new-garage />
    }
  `,
})
export default class GlobalGarageRegisterPage {
  readonly form = inject(GarageForm);
}
