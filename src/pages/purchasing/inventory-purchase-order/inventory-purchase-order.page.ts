import { Component } from '@angular/core';
import { KNOWS_TAXES, PurchaseForm } from '../purchase-form/purchase-form';
import { PurchaseFormComponent } from '../purchase-form/purchase-form.component';

/** Orders parts as the older inventory does: at the prices that are typed, whatever their tax. */
@Component({
  imports: [PurchaseFormComponent],
  providers: [PurchaseForm, { provide: KNOWS_TAXES, useValue: false }],
  template: '<app-purchase-form />',
})
export default class InventoryPurchaseOrderPage {}
