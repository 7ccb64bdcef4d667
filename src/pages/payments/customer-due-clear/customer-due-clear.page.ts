import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { userAction } from '#core/backend/busy';
import { wasRefused } from '#core/backend/changed-meanwhile';
import { LoaderService } from '#core/backend/loader';
import { garageNow, garageToday, utcNow } from '#core/words/dates';
import { Leaving } from '#core/pages/leaving';
import { DialogService } from '#core/pages/dialogs';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { DayFieldComponent } from '#shared/day-field.component';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { PagedList, type ListPage } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import type { CustomerCredit } from '#backend/customers';
import { OrderService } from '#backend/order.service';
import { CustomerPaymentService, type Payment } from '#backend/payments';
import { AmountComponent } from '#blocks/money/amount.component';
import { PaymentMethodFieldComponent } from '#blocks/money/payment-method-field.component';
import { type Amount, moneyText } from '#rules/money/rounding';
import { newOrderFilter, periodCaption, type OrderFilterData } from '#blocks/orders/order-filter';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import { orderFilter } from '#pages/order-list/dialogs';
import { serializePayments, parsePayments } from '../sent-payments';
import '../icons';
import { DueRowComponent } from './due-row.component';
import {
  repeatedShares,
  dueOf,
  selectMore,
  isOverdue,
  isPaidBy,
  MAX_ORDERS,
  paymentsOf,
  stillDue,
  sumOf,
  toggleDue,
  withAmount,
  writtenOff,
  type Due,
  type DuesForm,
  type Shares,
  withOwn,
} from './dues';
import { onNewDay } from '#core/screen/on-new-day';

/** Records one payment for several orders of a customer or an insurer. */
@Component({
  imports: [
    AmountComponent,
    DayFieldComponent,
    DueRowComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    PaymentMethodFieldComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
  ],
  templateUrl: './customer-due-clear.page.html',
})
export default class CustomerDueClearPage {
  private readonly orders = inject(OrderService);
  private readonly payments = inject(CustomerPaymentService);
  private readonly latest = inject(LatestOrderService);
  private readonly loader = inject(LoaderService);
  private readonly customers = inject(CustomerService);
  private readonly navigation = inject(NavigationService);
  private readonly leaving = inject(Leaving);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly garage = this.storage.garage;
  private readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol ?? '';
  private readonly page = pageRef<PageParams['CustomerDueClearPage']>();
  readonly t = t;
  readonly newOrderFilter = newOrderFilter;
  readonly periodCaption = periodCaption;

  private readonly customer = this.page.params.customer_data;
  private readonly insurer = this.page.params.insurance_data;
  readonly isInsurer = !!this.page.params.isInsurance;
  readonly partyName = this.isInsurer ? this.insurer?.insurance_company_name : this.customer?.display_name;
  get today(): string {
    return garageToday(this.garage.time_zone);
  }

  readonly filter = signal(newOrderFilter());
  readonly dues = new PagedList((page, filter: OrderFilterData) => this.load(page, filter), { query: this.filter, id: 'order_id' });
  readonly credit = signal<Partial<CustomerCredit>>({});
  readonly overdue = computed(() => {
    const now = utcNow();
    const late = this.dues.rows().filter((due) => isOverdue(due, this.credit(), now, this.garage.time_zone));
    return new Set(late.map(({ order_id }) => order_id));
  });
  readonly onlyOverdue = signal(false);
  readonly shown = computed(() => {
    const dues = this.dues.rows();
    return this.onlyOverdue() ? dues.filter(({ order_id }) => this.overdue().has(order_id)) : dues;
  });

  readonly form = signal<DuesForm>(this.page.params.typed?.form ?? { day: this.today });
  private readonly chosen = signal<Shares>(this.page.params.typed?.shares ?? new Map());
  /** Only orders that are shown are paid, and only while the same amount is due. */
  readonly shares = computed(() => stillDue(this.chosen(), this.shown()));
  readonly isAllSelected = computed(() => this.shares().size > 0 && this.shares().size === Math.min(MAX_ORDERS, this.shown().length));
  readonly total = computed(() => sumOf(this.shown().map(({ due }) => due)));
  readonly amount = computed(() => sumOf([...this.shares().values()].map(({ amount }) => amount)));

  private readonly methodField = viewChild.required(PaymentMethodFieldComponent);
  /** The payments that were sent last, as text. If their response was lost, they may be stored. */
  private sent = this.page.params.sent;
  private isShownAgain = false;

  constructor() {
    onNewDay(this.garage.time_zone, (previous, day) => this.form.update((form) => (form.day === previous ? { ...form, day } : form)));
    keepTyped(this.page, () => ({ form: this.form(), shares: this.chosen() }));
    void this.start();
  }

  /** Loads pages until the selected orders are shown, because after a reload they may be further down. */
  private readonly start = userAction(async () => {
    await this.dues.reload();
    await this.loadUntil(() => this.shares().size === this.chosen().size);
    if (!this.dues.failed()) await this.tellChanges();
  });
  /** The orders are shown after this has loaded, because the button for overdue orders appears above them and would move them. */
  private readonly creditLoaded = userAction(async () => {
    if (this.customer) this.credit.set(await this.customers.customerCredit(this.customer.user_id));
  })();

  /** Loads pages until there is something to show, because all orders of a page may be paid by now, or not overdue. */
  private async loadUntil(isComplete = () => true): Promise<void> {
    const { dues } = this;
    while (dues.hasMore() && !dues.loading() && !dues.failed() && !(this.shown().length && isComplete())) await dues.more();
  }

  private async load(page: number, { range_values: { from, to } }: OrderFilterData): Promise<ListPage<Due>> {
    const { garage_id } = this.garage;
    const { orders, last } = await (this.isInsurer
      ? this.orders.getOrderByInsuranceIdStatus(garage_id, page, { insurance_company_id: this.insurer?.id, date_from: from, date_to: to })
      : this.orders.getOrderByCustomerIdStatus(garage_id, page, { customer_id: this.customer?.user_id, statuses: ['PAYMENT_DUE'] }));
    await this.creditLoaded;
    const sent = parsePayments(this.sent);
    return {
      rows: orders.map((order) => dueOf(order, this.isInsurer ? 'INSURANCE' : 'CUSTOMER', sent)).filter(({ due }) => due > 0),
      last,
    };
  }

  ionViewWillEnter(): void {
    if (this.isShownAgain) void this.refresh();
    this.isShownAgain = true;
  }
  /** The user may have opened an order from here and recorded its payment there. */
  readonly refresh = userAction(() => this.reloadDues());

  /** Loads the orders again. Returns whether everything that is selected is still due. */
  private async reloadDues(): Promise<boolean> {
    return (await this.dues.refresh()) && !(await this.tellChanges());
  }
  /** Deselects orders for which another amount is due by now, and tells the user. Returns whether there were any. */
  private async tellChanges(): Promise<boolean> {
    const [chosen, shares, sent] = [this.chosen(), this.shares(), this.sent];
    if (shares.size === chosen.size) return false;
    this.chosen.set(shares);
    const removed = [...chosen].filter(([order_id]) => !shares.has(order_id));
    if (sent && isPaidBy(parsePayments(sent), removed) && (await this.areStored(sent))) return false;
    void this.util.presentToast('The amount due has changed. Please check it.');
    return true;
  }

  set(changes: Partial<DuesForm>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }

  chooseFilter = userAction(async () => {
    const filter = await this.dialogs.open(orderFilter, { filters: this.filter(), choices: ['period'], pastOnly: true });
    if (filter) this.applyFilter(filter);
  });
  applyFilter(filter: OrderFilterData): void {
    this.filter.set(filter);
    this.chosen.set(new Map());
    void this.dues.reload();
  }

  toggleOverdue = userAction(async () => {
    const question = 'The selected items will be cleared. Do you want to continue?';
    if (!(await this.util.confirm('Confirmation', question, 'Confirm'))) return;
    this.onlyOverdue.update((only) => !only);
    this.chosen.set(new Map());
    await this.loadUntil();
  });

  toggleAll(): void {
    this.chosen.set(this.isAllSelected() ? new Map() : selectMore(this.shares(), this.shown()));
  }

  toggle(due: Due): void {
    const shares = this.shares();
    if (shares.size < MAX_ORDERS || shares.has(due.order_id)) return this.chosen.set(toggleDue(shares, due));
    const message = t('Please select at most {{limit}} orders', {
      limit: MAX_ORDERS,
    });
    void this.util.alert('Excess order selection', message);
  }

  enter(due: Due, amount: Amount): void {
    this.chosen.set(withAmount(this.shares(), due, amount));
  }

  open = userAction(({ order }: Due) => this.navigation.push('OrderDetails', { order }));

  save = userAction(() => this.pay());

  private async pay(): Promise<void> {
    const { day, reference_number } = this.form();
    const method = this.methodField().method();
    const payments = paymentsOf(this.shares(), this.dues.rows(), {
      payment_channel: method?.method_name ?? '',
      transaction_date: `${day}${garageNow(this.garage.time_zone).slice(10)}`,
      reference_number: reference_number || undefined,
      user_id: this.isInsurer ? undefined : this.customer?.user_id,
    });
    if (!payments.length) return this.util.presentToast('Please select at least one valid order to continue');
    if (!(await this.confirm(payments))) return;
    if (!method) return this.util.presentToast('Please provide payment method');
    if (!day) return this.util.presentToast('Please provide payment date');
    const sent = serializePayments(payments);
    const previous = this.sent;
    const isStored = !!previous && (await this.areStored(previous));
    // identical payments are simply sent again, since the backend stores them only once
    if (isStored && previous !== sent) {
      if (await this.leaving.askIfAnotherRecord()) return this.payAgain(previous);
      const stored = parsePayments(previous);
      return this.dues.replace(
        () => true,
        (due) => withOwn(due, stored),
      );
    }
    if (!isStored && !(await this.loader.during(this.reloadDues()))) return;
    this.sent = sent;
    this.page.keep({ sent });
    try {
      await this.payments.customerOrderClearDue(payments);
    } catch (error) {
      if (wasRefused(error)) await this.reloadDues();
      throw error;
    }
    void this.util.presentToast('Saved', 'done');
    this.page.close();
  }

  private confirm(payments: Payment[]): Promise<boolean> {
    const message = t('This pays {{amount}} for {{count}} order(s). Do you want to continue?', {
      amount: moneyText(this.currency, sumOf(payments.map(({ amount }) => amount))),
      count: payments.length,
    });
    // an insurer still owes the last cent
    const unpaidRest = this.isInsurer ? 0 : writtenOff(this.shares(), this.shown());
    const warning = t("{{amount}} stays unpaid and won't be requested again, because less than 1 remains of an order.", {
      amount: moneyText(this.currency, unpaidRest),
    });
    return this.util.confirm('Are you sure?', unpaidRest ? `${message} ${warning}` : message, 'Save payment');
  }

  /** Whether the payments whose response was lost are stored. The backend stores all of them or none, so only the first is checked. */
  private async areStored(sent: string): Promise<boolean> {
    const [{ order_id, uuid }] = parsePayments(sent) as [Payment];
    const order = await this.loader.during(this.latest.getLatest({ garage_id: this.garage.garage_id, order_id }));
    return !!order?.payments?.some((payment) => payment.uuid === uuid);
  }

  /** Pays the same amounts again, in addition to what was sent before, unless less is due by now. */
  private async payAgain(sent: string): Promise<void> {
    this.sent = undefined;
    if (!(await this.dues.refresh())) {
      this.sent = sent;
      return;
    }
    this.page.keep({ sent: undefined });
    this.chosen.update((shares) => repeatedShares(shares, parsePayments(sent), this.dues.rows()));
    if (!(await this.tellChanges())) await this.pay();
  }
}
