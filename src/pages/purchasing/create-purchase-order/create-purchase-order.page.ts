import { Component } from '@angular/core';
import { SUPPORTS_TAXES, PurchaseForm } from '../purchase-form/purchase-form';
import { PurchaseFormComponent } from '../purchase-form/purchase-form.component';

/** Creates a purchase order, or edits one that isn't approved yet. */
@Component({
  imports: [PurchaseFormComponent],
  providers: [PurchaseForm, { provide: SUPPORTS_TAXES, useValue: true }],
  template: '<app-purchase-form />',
})
export default class CreatePurchaseOrderPage {}
