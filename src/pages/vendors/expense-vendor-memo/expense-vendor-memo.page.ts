import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { PagedList } from '#shared/paged-list';
import { VendorService } from '#backend/vendors';
import { CreditNotesComponent } from '../credit-notes.component';

/** Lists the credit notes of a purchase. */
@Component({
  imports: [CreditNotesComponent, HeaderComponent, IonButton, IonContent, IonFooter, IonIcon],
  template: `
    <app-header [headerTitle]="t('Expense vendor memo')">
      <ion-button [attr.aria-label]="t('Refresh')" (click)="refresh()"><ion-icon slot="icon-only" name="refresh" /></ion-button>
    </app-header>
    <ion-content><app-credit-notes [list]="notes" /></ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="create()" [disabled]="create.busy()">{{ t('Create vendor memo') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class ExpenseVendorMemoPage {
  private readonly vendors = inject(VendorService);
  private readonly navigation = inject(NavigationService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly params = pageRef<PageParams['ExpenseVendorMemoPage']>().params;
  private readonly purchaseOrderId = this.params.purchase_order_id ?? [this.params.expense_data].flat()[0]?.purchase_order_id;
  readonly t = t;

  readonly notes = new PagedList(async (page_number) => {
    const filter = { purchase_order_id: this.purchaseOrderId, page_number };
    const { content: rows, last } = await this.vendors.getVendorCreditNote(this.garageId, filter);
    return { rows, last };
  });

  /** Updates the list, since the user may have returned parts on another page. */
  ionViewWillEnter(): void {
    this.refresh();
  }
  refresh(): void {
    void this.notes.reload({ keepRows: true });
  }

  create = userAction(() =>
    this.navigation.push('VendorPartReturnPage', {
      mode: 'CREATE',
      purchase_order_id: this.purchaseOrderId!,
      screen: this.params.isStockHistory,
    }),
  );
}
