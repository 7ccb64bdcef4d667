import { Component, inject } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { OptionList } from '#core/typed/option-list';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { type PartToOrder, StockAlertsComponent } from '../stock-alerts.component';

@Component({
  imports: [StockAlertsComponent],
  template: '<app-stock-alerts [ticksAll]="true" [isOrdering]="order.busy()" (order)="order($event)" />',
})
export default class InventoryAlertsNewPage {
  private readonly navigation = inject(NavigationService);
  private readonly backend = inject(GarageInventoryService);
  private readonly taxes = new OptionList(() => this.backend.getGarageTaxCategories());

  order = userAction((purchase_data: PartToOrder[]) =>
    this.navigation.push('CreatePurchaseOrderPage', { purchase_data, allTax: this.taxes.items() }),
  );
}
