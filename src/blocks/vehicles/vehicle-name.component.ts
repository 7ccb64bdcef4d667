import { Component, input } from '@angular/core';
import type { UserCar } from '#backend/vehicles';
import './icons';

/** The name and plate of a vehicle, as shown in cards. Projected content comes after them. */
@Component({
  selector: 'app-vehicle-name',
  host: { class: 'vm-who' },
  template: `
    <i class="vm-icon" style="--i: var(--i-car)"></i>
    <div>
      <b
        ><bdi>{{ vehicle().display_name }}</bdi></b
      >
      @if (vehicle().reg_number; as plate) {
        <span class="vm-plate">{{ plate }}</span>
      }
      <ng-content />
    </div>
  `,
})
export class VehicleNameComponent {
  readonly vehicle = input.required<Pick<UserCar, 'display_name' | 'reg_number'>>();
}
