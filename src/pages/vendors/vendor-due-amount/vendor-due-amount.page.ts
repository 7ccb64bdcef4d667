import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListEndComponent } from '#shared/list-end.component';
import { ListPageComponent } from '#shared/list-page.component';
import { PagedList, singlePageList } from '#shared/paged-list';
import { VendorService, type VendorDue } from '#backend/vendors';
import { AmountComponent } from '#blocks/money/amount.component';
import { purchaseDue, vendorDues } from '#rules/vendors/due';
import { VendorPurchasesService } from '../vendor-purchases.service';
import '../icons';
import { PurchaseDueComponent } from '../purchase-due.component';
import { PurchaseRowComponent } from '../purchase-row.component';

/** Lists the vendors to whom the garage owes money or has paid too much. */
@Component({
  imports: [AmountComponent, IonButton, IonCard, ListEndComponent, ListPageComponent, PurchaseDueComponent, PurchaseRowComponent],
  styles: `
    .total {
      padding-inline-start: var(--vm-pad);
      background: color-mix(in srgb, var(--vm-green) 8%, var(--vm-card));
    }
  `,
  templateUrl: './vendor-due-amount.page.html',
})
export default class VendorDueAmountPage {
  private readonly backend = inject(VendorService);
  private readonly purchases = inject(VendorPurchasesService);
  private readonly navigation = inject(NavigationService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly t = t;
  readonly overpaidOf = ({ overpaid_purchases = [] }: VendorDue) => vendorDues(overpaid_purchases).overpaid;

  readonly vendors = new PagedList(
    async (page) => {
      const { vendor_due_responses, last } = await this.backend.getVendorTotalDue(this.garageId, page);
      return { rows: vendor_due_responses.filter((vendor) => vendor.total_due_amount || this.overpaidOf(vendor)), last };
    },
    { id: 'garage_vendor_id' },
  );
  /** The id of the vendor whose purchases are shown. */
  readonly openId = signal<number | undefined>(undefined);
  readonly dues = singlePageList(() => this.purchases.open(this.openId()!));

  private hasBeenShown = false;
  /** Updates the list, since dues can be cleared on the pages that open from here. */
  ionViewWillEnter(): void {
    void (this.hasBeenShown ? this.vendors.refresh() : this.vendors.reload());
    this.hasBeenShown = true;
    if (this.openId()) void this.showDues();
  }

  toggle({ garage_vendor_id }: VendorDue): void {
    this.dues.clear();
    const isOpen = garage_vendor_id === this.openId();
    this.openId.set(isOpen ? undefined : garage_vendor_id);
    if (!isOpen) void this.showDues();
  }

  /** Reads the vendor's purchases and updates the total to match them, since a colleague may have paid one since the list was loaded. */
  private async showDues(): Promise<void> {
    const id = this.openId();
    await this.dues.reload({ keepRows: true });
    if (this.dues.failed() || id !== this.openId()) return;
    const rows = this.dues.rows();
    const totals = { total_due_amount: vendorDues(rows).due, overpaid_purchases: rows.filter((purchase) => purchaseDue(purchase) < 0) };
    this.vendors.replace(
      ({ garage_vendor_id }) => garage_vendor_id === id,
      (vendor) => (rows.length ? { ...vendor, ...totals } : undefined),
    );
  }

  clear = userAction((vendorDetails: VendorDue) => this.navigation.push('ClearDuesPage', { vendorDetails }));
}
