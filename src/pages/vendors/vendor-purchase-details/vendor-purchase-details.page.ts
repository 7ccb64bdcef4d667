import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { garageToday } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList, singlePageList } from '#shared/paged-list';
import { daysOf } from '#shared/period/period';
import { FinanceService } from '#backend/ledgers';
import { type CreateVendorRequest, VendorService } from '#backend/vendors';
import { AmountComponent } from '#blocks/money/amount.component';
import { round, toNumber } from '#rules/money/rounding';
import { newOrderFilter, periodCaption } from '#blocks/orders/order-filter';
import { vendorDues } from '#rules/vendors/due';
import { orderFilter } from '#pages/order-list/dialogs';
import { VendorPurchasesService } from '../vendor-purchases.service';
import '../icons';
import { PurchaseDueComponent } from '../purchase-due.component';
import { PurchaseRowComponent } from '../purchase-row.component';
import { vendorFormDialog, type VendorFormParams } from '../vendor-form-dialog';

/** Shows the account of a vendor, with dues and payments. */
@Component({
  imports: [
    AmountComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    PurchaseDueComponent,
    PurchaseRowComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
  ],
  templateUrl: './vendor-purchase-details.page.html',
})
export default class VendorPurchaseDetailsPage {
  private readonly backend = inject(VendorService);
  private readonly finance = inject(FinanceService);
  private readonly purchases = inject(VendorPurchasesService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);
  private readonly garage = inject(StorageService).garage;
  private readonly page = pageRef<PageParams['VendorPurchaseDetailsPage'] & VendorFormParams>();
  private readonly openForm = vendorFormDialog(this.page);
  readonly t = t;
  readonly periodCaption = periodCaption;

  private readonly initialVendor = this.page.params.vendor_data!;
  private readonly vendorId = this.initialVendor.garage_vendor_id;
  private readonly stored = singlePageList(async () => {
    const { garage_vendors } = await this.backend.getGarageVendorsV2(this.garage.garage_id, undefined, 0, [this.vendorId]);
    return garage_vendors;
  });
  readonly vendor = computed(() => this.stored.rows()[0] ?? this.initialVendor);

  readonly tab = signal<'DUE' | 'PAID'>('DUE');
  readonly open = singlePageList(() => this.purchases.open(this.vendorId));
  readonly dues = computed(() => vendorDues(this.open.rows()));

  readonly filter = signal(newOrderFilter({ day: 'THIS_MONTH', range_values: daysOf('THIS_MONTH', garageToday(this.garage.time_zone)) }));
  readonly paid = reloadingList(
    this.filter,
    async (page_number, { range_values: { from, to } }) => {
      const { expenses: rows, last } = await this.finance.getGarageExpensesV2(this.garage.garage_id, {
        date_from: from,
        date_to: to,
        vendor_ids: [this.vendorId],
        page_number,
        expense_status: 'PAID',
      });
      return { rows, last };
    },
    'expense_id',
  );
  readonly totalPaid = computed(() => round(this.paid.rows().reduce((sum, { amount }) => sum + toNumber(amount), 0)));

  constructor() {
    void this.open.reload();
    const { editing } = this.page.params;
    if (editing) void this.edit(editing.typed);
  }

  private hasBeenShown = false;
  /** Reads everything again, since pages that open from here record payments, refunds and returns. */
  ionViewWillEnter(): void {
    void this.stored.reload({ keepRows: true });
    if (this.hasBeenShown) void Promise.all([this.open.reload({ keepRows: true }), this.paid.refresh()]);
    this.hasBeenShown = true;
  }

  edit = userAction(async (typed?: Partial<CreateVendorRequest>) => {
    const vendor = await this.openForm(this.vendor(), typed);
    if (vendor) this.stored.addFirst(vendor);
  });

  clearDue = userAction(() => {
    const vendorDetails = { ...this.vendor(), total_due_amount: this.dues().due };
    return this.navigation.push('ClearDuesPage', { vendorDetails });
  });

  openPrices = userAction(() => this.navigation.push('VendorPricingPage', { vendorId: this.vendorId, name: this.vendor().vendor_name }));

  showMenu = userAction(() => {
    const prices = () => {
      this.analytics.trackEvent('Click', 'onCreateOrder');
      return this.openPrices();
    };
    const credit = { icon: 'receipt', text: text('Vendor credit history'), run: () => this.openCreditNotes() };
    return this.util.showActions(this.vendor().vendor_name, [{ icon: 'money', text: text('Vendor pricing list'), run: prices }, credit]);
  });
  private openCreditNotes(): Promise<void> {
    return this.navigation.push('VendorRefundHistoryPage', { vendor_id: this.vendorId });
  }

  choosePeriod = userAction(async () => {
    const filter = await this.dialogs.open(orderFilter, { filters: this.filter(), choices: ['period'] });
    if (filter) this.filter.set(filter);
  });
}
