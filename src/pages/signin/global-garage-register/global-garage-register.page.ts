import { Component, inject, viewChild } from '@angular/core';
import { NavigationService } from '../../../app/core/navigation';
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
  private readonly navigation = inject(NavigationService);
  readonly form = inject(GarageForm);
  private readonly profile = viewChild(EditGarageComponent);
  private readonly registered = viewChild(NewGarageComponent);

  ionViewWillEnter(): void {
    this.form.edited?.refresh();
  }

  ionViewDidEnter(): void {
    this.navigation.mayLeave = async () => (this.profile() ?? this.registered())?.mayLeave() ?? true;
  }

  ionViewWillLeave(): void {
    this.navigation.mayLeave = undefined;
  }
}
