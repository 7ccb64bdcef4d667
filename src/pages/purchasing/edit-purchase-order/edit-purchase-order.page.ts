import { Component } from '@angular/core';
import { isDesktop } from '#core/screen/device';
import { SUPPORTS_TAXES, PurchaseForm } from '../purchase-form/purchase-form';
import { PurchaseFormComponent } from '../purchase-form/purchase-form.component';

/** Edits a purchase order in the older inventory. */
@Component({
  imports: [PurchaseFormComponent],
  providers: [PurchaseForm, { provide: SUPPORTS_TAXES, useValue: false }],
  template: '<app-purchase-form [hasHistory]="false" [mayChangePictures]="mayChangePictures" />',
})
export default class EditPurchaseOrderPage {
  readonly mayChangePictures = isDesktop();
}
