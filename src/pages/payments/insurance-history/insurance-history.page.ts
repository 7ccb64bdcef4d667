import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { trackChanges } from '#core/backend/http';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList, singlePageList } from '#shared/paged-list';
import { ANY_DAYS } from '#shared/period/period';
import { CustomerService } from '#backend/customer.service';
import { PEOPLE, type InsuranceCompany, type InsurerPayments, type InsurerTotals } from '#backend/customers';
import { OrderService } from '#backend/order.service';
import type { Order } from '#backend/orders';
import { OrderCardComponent } from '#blocks/orders/order-card.component';
import { dueOfSide, sumDues } from '#rules/money/due';
import { newOrderFilter, periodCaption } from '#blocks/orders/order-filter';
import { orderFilter } from '#pages/order-list/dialogs';
import '../icons';
import { InsurerInfoCardComponent } from '../insurer-info-card.component';

/** An insurer, and the orders that were billed to it. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    InsurerInfoCardComponent,
    ListEndComponent,
    OrderCardComponent,
    IonButton,
    IonCard,
    IonContent,
    IonIcon,
    IonItem,
    IonToggle,
  ],
  templateUrl: './insurance-history.page.html',
})
export default class InsuranceHistoryPage {
  private readonly customers = inject(CustomerService);
  private readonly backend = inject(OrderService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly hasChanges = trackChanges('oms/payment', 'oms/invoice', 'oms/order', PEOPLE);
  private readonly page = pageRef<PageParams['InsuranceHistoryPage']>();
  readonly t = t;
  readonly periodCaption = periodCaption;

  readonly insurer = signal(this.page.params.insuranceData!);
  private readonly account = singlePageList(async (): Promise<{ totals?: InsurerTotals; paid: InsurerPayments }[]> => {
    const id = this.insurer().id!;
    const [totals, paid] = await Promise.all([
      this.customers.getInsuranceTotalAmount(this.garageId),
      this.customers.getInsuranceDueAmount(this.garageId, id),
    ]);
    return [{ totals: totals.find(({ insuranceCompanyId }) => insuranceCompanyId === id), paid }];
  });
  readonly totals = computed(() => this.account.rows()[0]?.totals);
  readonly paid = computed(() => this.account.rows()[0]?.paid ?? { amount: 0 });

  /** The last choice in the filter dialog. */
  filter = this.page.params.typed?.filter ?? newOrderFilter();
  readonly query = signal(this.page.params.typed?.question ?? { dueOnly: false, days: ANY_DAYS });
  readonly orders = reloadingList(
    this.query,
    async (page, { dueOnly, days }) => {
      const { orders: rows, last } = await this.backend.getOrderSearchV3(this.garageId, {
        include_customer: true,
        include_invoice: true,
        include_payment: true,
        page,
        insurance_company_id: this.insurer().id,
        date_from: days.from,
        date_to: days.to,
        statuses: dueOnly ? ['PAYMENT_DUE'] : [],
      });
      return { rows, last };
    },
    'order_id',
  );

  constructor() {
    keepTyped(this.page, () => ({ question: this.query(), filter: this.filter }));
    void this.account.reload();
  }

  /** The user may have recorded a payment of the insurer in the meantime. */
  ionViewWillEnter(): void {
    if (!this.hasChanges()) return;
    void this.account.reload({ keepRows: true });
    void this.orders.refresh();
  }

  keepEdited(insuranceData: InsuranceCompany): void {
    this.insurer.set(insuranceData);
    this.page.keep({ insuranceData });
  }

  /** Shows orders with an amount due, or all orders, regardless of their date. */
  showDueOnly(dueOnly: boolean): void {
    this.query.set({ dueOnly, days: ANY_DAYS });
  }

  chooseFilter = userAction(async () => {
    const filter = await this.dialogs.open(orderFilter, { filters: this.filter, choices: ['period'], pastOnly: true });
    if (!filter) return;
    this.filter = filter;
    this.query.update(({ dueOnly }) => ({ dueOnly, days: filter.range_values }));
  });

  /** What the insurer has overpaid for an order. */
  overpaid(order: Order): number {
    return sumDues([dueOfSide(order, order.payments ?? [], 'INSURANCE')]).overpaid;
  }

  open = userAction((order: Order) => this.navigation.push('OrderDetails', { order, payer: 'INSURANCE' }));
}
