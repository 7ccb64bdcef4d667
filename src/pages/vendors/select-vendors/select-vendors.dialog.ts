import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { type GarageVendor, VendorService } from '#backend/vendors';

@Component({
  imports: [IonButton, IonFooter, ListPickerComponent],
  template: `
    <app-list-picker
      key="garage_vendor_id"
      label="vendor_name"
      multiple
      [heading]="t('Select vendor(s)')"
      [emptyText]="t('Vendors not found')"
      [list]="vendors"
      [(ticked)]="ticked"
    >
      <ion-button bar (click)="page.close([])">{{ t('Clear') }}</ion-button>
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" (click)="select()">{{ t('Select') }}</ion-button>
        </div>
      </ion-footer>
    </app-list-picker>
  `,
})
export default class SelectVendorsDialog {
  private readonly backend = inject(VendorService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ selected?: readonly GarageVendor[] }, GarageVendor[]>();
  readonly t = t;

  readonly vendors = singlePageList(() => this.backend.getAllGaragePartVendors());
  /** In the order in which the user ticked them. */
  readonly ticked = signal(this.page.params.selected ?? []);

  constructor() {
    void this.vendors.reload();
  }

  select(): void {
    if (this.ticked().length) this.page.close([...this.ticked()]);
    else void this.util.presentToast('Please select a vendor');
  }
}
