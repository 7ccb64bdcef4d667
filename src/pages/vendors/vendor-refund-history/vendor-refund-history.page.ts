import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { PagedList } from '#shared/paged-list';
import { VendorService } from '#backend/vendors';
import { CreditNotesComponent } from '../credit-notes.component';

/** Lists the credit notes of a vendor. */
@Component({
  imports: [CreditNotesComponent, HeaderComponent, IonContent],
  template: `
    <app-header [headerTitle]="t('Vendor refund history')" />
    <ion-content><app-credit-notes [list]="notes" /></ion-content>
  `,
})
export default class VendorRefundHistoryPage {
  private readonly vendors = inject(VendorService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly page = pageRef<PageParams['VendorRefundHistoryPage']>();
  readonly t = t;

  readonly notes = new PagedList(async (page_number) => {
    const { vendor_id } = this.page.params;
    const { content: rows, last } = await this.vendors.getVendorCreditNote(this.garageId, { vendor_id, page_number });
    return { rows, last };
  });

  constructor() {
    void this.notes.reload();
  }
}
