import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import type { Order, OrderReturn } from '#backend/orders';
import '#blocks/orders/icons';
import { VehicleNameComponent } from '#blocks/vehicles/vehicle-name.component';

/** The order that items are returned from, with its customer and vehicle. */
@Component({
  selector: 'app-returned-order',
  imports: [IonCard, IonCardContent, VehicleNameComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-card>
      <ion-card-content class="vm-cols">
        <div class="vm-who">
          <i class="vm-icon" style="--i: var(--i-customer)"></i>
          <div>
            <b
              ><span dir="ltr">#{{ order().external_order_id }}</span
              >, <bdi>{{ order().user_info_response?.display_name }}</bdi></b
            >
            <span dir="ltr">{{ order().user_info_response?.mobile_number }}</span>
          </div>
        </div>
        @if (order().user_vehicle_info_response; as vehicle) {
          <app-vehicle-name [vehicle]="vehicle" />
        }
      </ion-card-content>
    </ion-card>
  `,
})
export class ReturnedOrderComponent {
  readonly order = input.required<Order | OrderReturn>();
}
