import { Component, inject } from '@angular/core';
import { guard } from '../../../app/core/busy';
import { NavigationService } from '../../../app/core/navigation';
import { type PartToOrder, StockAlertsComponent } from '../stock-alerts.component';

/** The same parts, for those who order with the older page. */
@Component({
  imports: [StockAlertsComponent],
  template: '<app-stock-alerts [isOrdering]="order.busy()" (order)="order($event)" />',
})
export default class InventoryAlertsPage {
  private readonly navigation = inject(NavigationService);
  order = guard((purchase_data: PartToOrder[]) => this.navigation.push('InventoryPurchaseOrderPage', { purchase_data }));
}
