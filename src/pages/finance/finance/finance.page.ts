import { Component, computed, inject, resource, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { daysFromTo, garageToday } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { PagedList } from '#shared/paged-list';
import { daysOf } from '#shared/period/period';
import { type ExpenseEntry, FinanceService } from '#backend/ledgers';
import { VendorService } from '#backend/vendors';
import { newOrderFilter } from '#blocks/orders/order-filter';
import { orderFilter } from '#pages/order-list/dialogs';
import { ExpenseListComponent } from '../expense-list.component';
import '../icons';
import { isSame, type FinanceFilter } from './accounts';
import { BalanceComponent } from './balance.component';
import { ExpenseTotalsComponent } from './expense-totals.component';
import { IncomeListComponent } from './income-list.component';
import { SumsService } from './sums.service';

type Tab = 'expenses' | 'parts' | 'income';

/** Shows income, expenses and what is still due, by default for the current month. */
@Component({
  imports: [
    BalanceComponent,
    ExpenseListComponent,
    ExpenseTotalsComponent,
    FormsModule,
    HeaderComponent,
    IncomeListComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
    ListEndComponent,
  ],
  templateUrl: './finance.page.html',
})
export default class FinancePage {
  private readonly finance = inject(FinanceService);
  private readonly totals = inject(SumsService);
  private readonly vendorsOfGarage = inject(VendorService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly garage = inject(StorageService).garage;
  readonly t = t;

  readonly tab = signal<Tab>('expenses');
  readonly filter = signal(this.thisMonth());
  /** The filter dialog's values for `filter`. */
  private dialogFilter = newOrderFilter({ day: 'THIS_MONTH' });

  readonly expenses = this.expenseList(false);
  readonly parts = this.expenseList(true);
  readonly income = new PagedList(
    async (page, { days, type }) => {
      const { orders: rows, last } = await this.finance.getIncomeV3(days.from, days.to, page, type);
      return { rows, last };
    },
    { query: this.filter, id: 'order_id' },
  );
  readonly sums = resource({ params: this.filter, loader: ({ params }) => this.totals.load(params) });

  private readonly vendors = new OptionList(() => this.vendorsOfGarage.getAllGaragePartVendors());
  private readonly vendorNames = computed(
    () => new Map(this.vendors.items().map(({ garage_vendor_id, vendor_name }) => [garage_vendor_id, vendor_name])),
  );
  readonly vendorOf = ({ garage_vendor_id }: ExpenseEntry) => this.vendorNames().get(garage_vendor_id!);

  readonly filterTexts = computed(() => {
    const { days, vendorIds, expenseStatus } = this.filter();
    const period = days.to ? daysFromTo(days.from, days.to) : t('Any time');
    if (this.tab() === 'income') return [period];
    const status = expenseStatus && t(expenseStatus === 'PAID' ? text('Paid') : text('On credit'));
    return [period, ...(status ? [status] : []), ...vendorIds.map((id) => this.vendorNames().get(id) ?? '')];
  });

  /** Expenses may have been added, paid or cancelled on other pages. The filter is reset to the current month. */
  ionViewWillEnter(): void {
    this.dialogFilter = newOrderFilter({ day: 'THIS_MONTH' });
    this.show(this.thisMonth());
    this.vendors.get().catch(() => undefined);
  }

  private thisMonth(): FinanceFilter {
    return { days: daysOf('THIS_MONTH', garageToday(this.garage.time_zone)), vendorIds: [], type: 'PAYMENT' };
  }

  private expenseList(part_purchase: boolean) {
    return new PagedList(
      async (page_number, { days, vendorIds, expenseStatus }) => {
        const { expenses: rows, last } = await this.finance.getGarageExpensesV3(this.garage.garage_id, {
          part_purchase,
          page_number,
          date_from: days.from,
          date_to: days.to,
          vendor_ids: vendorIds,
          expense_status: expenseStatus,
        });
        return { rows, last };
      },
      { query: this.filter, id: 'expense_id' },
    );
  }

  private show(next: FinanceFilter): void {
    const isOther = !isSame(next, this.filter());
    if (isOther) this.filter.set(next);
    else this.sums.reload();
    for (const list of [this.expenses, this.parts, this.income]) void (isOther || !list.rows().length ? list.reload() : list.refresh());
  }

  choose = userAction(async () => {
    const tab = this.tab();
    const filters = { ...this.dialogFilter, type: this.filter().type, vendorIds: tab === 'parts' ? this.dialogFilter.vendorIds : [] };
    const choices = ['period', ...(tab === 'income' ? ['incomeType'] : ['expenseStatus', ...(tab === 'parts' ? ['vendors'] : [])])];
    const filter = await this.dialogs.open(orderFilter, { filters, choices: choices as [] });
    if (!filter) return;
    this.dialogFilter = filter;
    const { range_values: days, vendorIds, selectedExpenseStatus: expenseStatus, type = 'PAYMENT' } = filter;
    this.show({ days, vendorIds, expenseStatus, type });
  });

  openBook = userAction(() => this.navigation.push('AccountBookPage'));
  openVendorDues = userAction(() => this.navigation.push('VendorDueAmountPage'));
  add = userAction(() => this.navigation.push(this.tab() === 'parts' ? 'AddPartExpensePage' : 'AddNewExpanse'));
}
