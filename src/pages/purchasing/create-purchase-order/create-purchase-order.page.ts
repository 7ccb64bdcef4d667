import { Component } from '@angular/core';
import { KNOWS_TAXES, PurchaseForm } from '../purchase-form/purchase-form';
import { PurchaseFormComponent } from '../purchase-form/purchase-form.component';

/** Orders parts from a vendor, or changes such an order while it waits for approval. */
@Component({
  imports: [PurchaseFormComponent],
  providers: [PurchaseForm, { provide: KNOWS_TAXES, useValue: true }],
  template: '<app-purchase-form />',
})
export default class CreatePurchaseOrderPage {}
