import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { trackChanges } from '#core/backend/http';
import { userAction, ReportedError } from '#core/backend/busy';
import { garageToday, localTime } from '#core/words/dates';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { latinDigits, text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { type ColumnOrder, type Columns, sortRows } from '#shared/columns';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { PagedList } from '#shared/paged-list';
import { ANY_DAYS, daysOf, type PeriodChoice } from '#shared/period/period';
import { PeriodComponent } from '#shared/period/period.component';
import { CellDirective, TableComponent } from '#shared/table.component';
import { type Order, type OrderHistoryQuery, OrderSearchService } from '#backend/orders';
import { AmountComponent } from '#blocks/money/amount.component';
import { dueAmounts, isBeforeTax } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { insuranceInvoiceNumber, invoiceNumber } from '#rules/orders/invoice-number';
import { completedAt, statusColor, statusLabel } from '#rules/orders/status';
import { PEOPLE } from '#backend/customers';

/** The same amount as on the invoice and in all lists of orders. */
function costOf(order: Order): number {
  const { total, discount } = dueAmounts(order);
  return round(total - discount);
}

type SearchKey = 'job' | 'invoice' | 'date';

/** Finds any order of the garage by its number or date, no matter how old it is. */
@Component({
  imports: [
    AmountComponent,
    CellDirective,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    PeriodComponent,
    TableComponent,
    IonButton,
    IonCard,
    IonContent,
    IonInput,
    IonItem,
    IonRadio,
    IonRadioGroup,
  ],
  templateUrl: './order-search.page.html',
})
export default class OrderSearchPage {
  private readonly backend = inject(OrderSearchService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly t = t;
  readonly isBeforeTax = isBeforeTax;
  readonly dueAmounts = dueAmounts;
  readonly statusColor = statusColor;
  readonly invoiceNumber = invoiceNumber;
  readonly insuranceInvoiceNumber = insuranceInvoiceNumber;

  readonly keys: { key: SearchKey; label: string }[] = [
    { key: 'job', label: text('By jobcard/repair order number') },
    { key: 'invoice', label: text('By invoice number') },
    { key: 'date', label: text('By date range') },
  ];
  readonly by = signal<SearchKey>('job');
  readonly jobId = signal<string | null | undefined>('');
  readonly invoiceId = signal<string | null | undefined>('');
  readonly day = signal<PeriodChoice | ''>('');
  readonly range = signal(ANY_DAYS);

  readonly submittedQuery = signal<OrderHistoryQuery | undefined>(undefined);
  readonly results = new PagedList<Order, OrderHistoryQuery | undefined>(
    async (page, query) => {
      const { orders, last } = await this.backend.getOrderSearch(query!, page);
      return { rows: orders, last };
    },
    { query: this.submittedQuery },
  );

  private readonly hasChanges = trackChanges('oms/order', PEOPLE);
  ionViewWillEnter(): void {
    if (this.hasChanges()) void this.results.refresh();
  }

  chooseKey(key: SearchKey): void {
    this.by.set(key);
    this.results.clear();
    this.submittedQuery.set(undefined);
  }

  chooseDay(day: PeriodChoice | ''): void {
    this.day.set(day);
    if (day === 'RANGE' && !this.range().to) void this.util.presentToast('Please select date range');
  }

  /** Doesn't wait for the response, so that the user can start another search. */
  search = userAction(() => {
    this.submittedQuery.set(this.query());
    void this.results.reload();
  });

  /** The query from the input fields. If something is missing, tells the user and throws. */
  private query(): OrderHistoryQuery {
    // users may type the number as the app shows it: "#10900"
    const withoutSymbols = (text: string | null | undefined) => latinDigits(text ?? '').replace(/[#\s]/g, '');
    if (this.by() === 'job')
      return { external_order_id: withoutSymbols(this.jobId()) || this.reportMissing(text('Please enter jobcard number')) };
    if (this.by() === 'invoice')
      return { invoice_id: withoutSymbols(this.invoiceId()) || this.reportMissing(text('Please enter invoice number')) };
    const day = this.day();
    const { from, to } = day && day !== 'RANGE' ? daysOf(day, garageToday(this.zone)) : this.range();
    return to ? { date_from: from, date_to: to } : this.reportMissing(text('Please select date range'));
  }

  private reportMissing(what: string): never {
    void this.util.presentToast(what);
    throw new ReportedError(what);
  }

  readonly columns = {
    number: { label: text('Order #'), value: ({ external_order_id }) => external_order_id, sortable: true },
    status: { label: text('Status'), value: ({ order_status }) => t(statusLabel(order_status)) },
    customer: { label: text('Customer'), value: ({ user_info_response }) => user_info_response?.display_name, sortable: true },
    vehicle: { label: text('Vehicle'), value: ({ user_vehicle_info_response }) => user_vehicle_info_response?.display_name },
    completed: { label: text('Completion date'), value: (order) => localTime(completedAt(order), this.zone) },
    createdBy: { label: text('Created by'), value: ({ created_by_name }) => created_by_name },
    invoice: { label: text('Invoice'), value: (order) => invoiceNumber(order) ?? insuranceInvoiceNumber(order) },
    amount: {
      label: text('Amount'),
      value: (order) => costOf(order),
      numeric: true,
      sortable: true,
    },
    due: { label: text('Due'), value: ({ due_amount }) => (due_amount >= 1 ? due_amount : null), numeric: true, sortable: true },
  } satisfies Columns<Order>;
  readonly order = signal<ColumnOrder | undefined>(undefined);
  readonly rows = computed(() => sortRows(this.results.rows(), this.columns, this.order()));

  show = userAction((order: Order) => this.navigation.push('OrderDetails', { order }));
}
