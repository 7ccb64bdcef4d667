import { Component, inject } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { type PartToOrder, StockAlertsComponent } from '../stock-alerts.component';

/** Lists parts that are running out, and orders them with the older purchase order page. */
@Component({
  imports: [StockAlertsComponent],
  template: '<app-stock-alerts [isOrdering]="order.busy()" (order)="order($event)" />',
})
export default class InventoryAlertsPage {
  private readonly navigation = inject(NavigationService);
  order = userAction((purchase_data: PartToOrder[]) => this.navigation.push('InventoryPurchaseOrderPage', { purchase_data }));
}
