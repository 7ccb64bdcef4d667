import { Component, inject, viewChild } from '@angular/core';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { EditGarageComponent } from './edit-garage.component';
import { GarageForm } from './garage-form';
import './icons';
import { NewGarageComponent } from './new-garage.component';

@Component({
  imports: [EditGarageComponent, NewGarageComponent],
  providers: [GarageForm],
  template: `
    @if (form.edited) {
      <app-edit-garage />
    } @else {
      <app-new-garage />
    }
  `,
})
export default class GlobalGarageRegisterPage {
  readonly form = inject(GarageForm);
  private readonly editGarage = viewChild(EditGarageComponent);
  private readonly newGarage = viewChild(NewGarageComponent);

  constructor() {
    askBeforeLeaving(async () => (this.editGarage() ?? this.newGarage())?.confirmLeaving() ?? true);
  }

  ionViewWillEnter(): void {
    this.form.edited?.refresh();
  }
}
