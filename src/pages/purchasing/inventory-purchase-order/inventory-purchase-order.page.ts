import { Component } from '@angular/core';
import { SUPPORTS_TAXES, PurchaseForm } from '../purchase-form/purchase-form';
import { PurchaseFormComponent } from '../purchase-form/purchase-form.component';

/** Creates a purchase order in the older inventory. Prices are used as the user types them, without regard to tax. */
@Component({
  imports: [PurchaseFormComponent],
  providers: [PurchaseForm, { provide: SUPPORTS_TAXES, useValue: false }],
  template: '<app-purchase-form />',
})
export default class InventoryPurchaseOrderPage {}
