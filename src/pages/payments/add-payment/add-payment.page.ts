import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { Leaving } from '#core/pages/leaving';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { garageNow, garageToday } from '#core/words/dates';
import { LoaderService } from '#core/backend/loader';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { newUuid } from '#core/backend/uuid';
import { DayFieldComponent } from '#shared/day-field.component';
import { EnterSendsDirective } from '#shared/enter-sends.directive';
import { HeaderComponent } from '#shared/header.component';
import { DiscountCodeService } from '#backend/discounts';
import { toGarageProperties } from '#backend/garage-properties';
import { GaragePropertyService } from '#backend/garage-property.service';
import { OrderService } from '#backend/order.service';
import type { StoredPayment } from '#backend/payments';
import { AmountComponent } from '#blocks/money/amount.component';
import {
  discountNameOf,
  dueOfSide,
  isSplit,
  refundableOf,
  refundableOfSide,
  paidAmount,
  splitRefund,
  paymentsOfSide,
} from '#rules/money/due';
import { PayingAmountComponent, PaymentCurrencies } from '#blocks/money/paying-amount.component';
import { PaymentMethodFieldComponent } from '#blocks/money/payment-method-field.component';
import { PointsBackComponent } from '#blocks/money/points-back.component';
import { calculatePayment, type Calculation } from '#rules/money/payment-calculation';
import { formatAmount, round } from '#rules/money/rounding';
import { refundMode } from '#rules/money/refund-mode';
import { isOwnDraft } from '#rules/orders/allowed';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import { serializePayments } from '../sent-payments';
import '../icons';
import {
  firstSide,
  hasTwoPayers,
  isSettled,
  isStored,
  type PaidOrder,
  paidOrder,
  paymentError,
  type PaymentForm,
  paymentLines,
  type PaymentKeys,
} from './payment';
import { onNewDay } from '#core/screen/on-new-day';

const PAYEES = [
  { side: 'CUSTOMER', label: text('Customer') },
  { side: 'INSURANCE', label: text('Insurance') },
] as const;

/** Records a payment for an order, or returns an advance. */
@Component({
  imports: [
    AmountComponent,
    DayFieldComponent,
    EnterSendsDirective,
    FormsModule,
    HeaderComponent,
    PayingAmountComponent,
    PaymentMethodFieldComponent,
    PointsBackComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonToggle,
  ],
  providers: [PaymentCurrencies],
  templateUrl: './add-payment.page.html',
  styleUrl: './add-payment.page.css',
})
export default class AddPaymentPage {
  private readonly backend = inject(OrderService);
  private readonly latest = inject(LatestOrderService);
  private readonly wallets = inject(DiscountCodeService);
  private readonly properties = inject(GaragePropertyService);
  private readonly storage = inject(StorageService);
  private readonly currencies = inject(PaymentCurrencies);
  private readonly navigation = inject(NavigationService);
  private readonly leaving = inject(Leaving);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);
  readonly page = pageRef<PageParams['AddPaymentPage']>();
  readonly t = t;
  readonly payees = PAYEES;
  readonly discountNameOf = discountNameOf;

  private readonly garage = this.storage.garage;
  readonly isReturn = !!this.page.params.isReturnAdvancePayment;
  get today(): string {
    return garageToday(this.garage.time_zone);
  }

  readonly order = signal(paidOrder(this.page.params));
  readonly form = signal<PaymentForm>(
    this.page.params.typed ?? { side: firstSide(this.order(), this.isReturn, this.page.params.payer), day: this.today },
  );
  /** The idempotency keys of the payments. If a response is lost, they may be stored, so the backend must recognize the next attempt. */
  private uuids: PaymentKeys = this.page.params.uuids ?? [newUuid(), newUuid()];
  private sent = this.page.params.sent;
  /**
   * Payments that were sent from here and are stored, although their response was lost. They count as paid, but don't change what the user
   * has typed.
   */
  private readonly ownPayments = signal<readonly StoredPayment[]>([]);

  private readonly methodField = viewChild(PaymentMethodFieldComponent);
  private readonly wallet = new OptionList(async () => {
    const { customer_id } = this.order() ?? {};
    if (this.isReturn || !customer_id) return [];
    return (await this.wallets.getCustomerLoyaltyInformation(this.garage.garage_id, customer_id)).loyalty_response;
  });
  readonly garageSettings = signal(toGarageProperties([]));

  readonly isSplit = computed(() => isSplit(this.order() ?? {}));
  readonly isShared = computed(() => hasTwoPayers(this.order(), this.isReturn));
  readonly hasInvoice = computed(() => !!this.order()?.invoice_id);
  /** The payments and refunds of the selected side. */
  private readonly payments = computed(() => {
    const { payments = [], insurance_invoice_id }: Partial<PaidOrder> = this.order() ?? {};
    return paymentsOfSide(payments, this.form().side, insurance_invoice_id);
  });
  private readonly bill = computed(() => this.billWith([]));
  readonly figures = computed(() => this.billWith(this.ownPayments()));
  /** What can be returned, as money and as points. */
  private readonly returnable = computed(() => refundableOf(this.payments()));
  readonly refundMode = computed(() => (this.isReturn ? refundMode(this.payments()) : undefined));
  /** What was already returned for returned goods. */
  readonly returned = computed(() => (this.isReturn ? round(this.bill().paid - this.returnable().total) : 0));
  readonly currency = computed(() => this.currencies.find(this.form().currency_code));
  /** The customer's loyalty points, if the garage offers them. Insurers have none. */
  readonly balance = computed(() => {
    const { loyalty, coupon_code } = this.garageSettings();
    return this.form().side === 'CUSTOMER' && (loyalty || coupon_code) ? (this.wallet.items()[0]?.point_balance ?? 0) : 0;
  });
  readonly sum = computed(() => {
    const terms = { isReturn: this.isReturn, rate: this.currency().exchange_value, balance: this.balance() };
    return calculatePayment(this.isReturn ? { ...this.bill(), paid: this.returnable().total } : this.bill(), this.form(), terms);
  });
  readonly pointsBack = computed(() => (this.isReturn ? splitRefund(this.sum().value, this.returnable()).points : 0));

  readonly notify = computed(() => this.form().notify ?? this.garageSettings().payment);
  readonly hasGatePass = computed(() => !this.isReturn && !!this.page.params.vehicleInfo && this.order()?.order_status === 'PAYMENT_DUE');
  /** Whether to create a gate pass, too. By default only if everything is paid. */
  readonly gatePass = computed(
    () => this.hasGatePass() && (this.form().gatePass ?? (this.garageSettings().gatepass && !this.sum().remainder)),
  );

  constructor() {
    onNewDay(this.garage.time_zone, (previous, day) => this.form.update((form) => (form.day === previous ? { ...form, day } : form)));
    this.properties.getGarageProperties().then(
      (settings) => this.garageSettings.set(settings),
      () => undefined, // then the switches stay off
    );
  }

  /**
   * The order may have changed since it was passed to this page: by payments of colleagues, by a payment from here before a reload, or on
   * its invoice page.
   */
  ionViewWillEnter(): void {
    if (this.order()) void this.refresh();
  }
  readonly refresh = userAction(async () => {
    const order = await this.getLatest();
    // an amount that the user hasn't typed is updated automatically
    if (this.form().amount === undefined || this.isStillDue(order)) this.order.set(order);
    else await this.tellChange(order);
  });
  /** Loads the order. Payments that were sent from here are kept separately, in `ownPayments`. */
  private async getLatest(): Promise<PaidOrder> {
    const shownOrder = this.order()!;
    const order = paidOrder({ order: (await this.latest.getLatest(shownOrder)) ?? shownOrder })!;
    const isOwn = ({ uuid }: StoredPayment) => this.uuids.includes(uuid);
    this.ownPayments.set(order.payments.filter(isOwn));
    return { ...order, payments: order.payments.filter((payment) => !isOwn(payment)) };
  }

  private isStillDue(order: PaidOrder): boolean {
    const { side } = this.form();
    const isDue = dueOfSide(order, order.payments, side).due === this.bill().due;
    return isDue && refundableOfSide(order, order.payments, side).total === this.returnable().total;
  }
  private tellChange(order: PaidOrder): Promise<void> {
    this.order.set(order);
    return this.util.presentToast('The amount due has changed. Please check it.');
  }

  private billWith(ownPayments: readonly StoredPayment[]) {
    const [order, { side }] = [this.order(), this.form()];
    const payments = [...(order?.payments ?? []), ...ownPayments];
    const bill = dueOfSide(order ?? {}, payments, side);
    // each side gets back what it has paid, even if the order has no invoices
    return this.isReturn ? { ...bill, paid: paidAmount(paymentsOfSide(payments, side, order?.insurance_invoice_id)) } : bill;
  }

  set(changes: Partial<PaymentForm>): void {
    this.form.update((form) => ({ ...form, ...changes }));
    const { amount, currency_code, ...others } = this.form();
    // an amount in a foreign currency isn't kept, because it means nothing until the exchange rates are loaded again
    const isOwn = (currency_code ?? this.currencies.own.currency_code) === this.currencies.own.currency_code;
    this.page.keep({ typed: isOwn ? { ...others, amount } : others });
  }
  /** Makes a change that affects the amount to pay. A typed amount is cleared, because it belonged to the previous total. */
  changeAmountDue(changes: Partial<PaymentForm>): void {
    this.set({ amount: undefined, ...changes });
  }

  openInvoice = userAction(() => {
    const { userInfo, vehicleInfo } = this.page.params;
    const order = this.order()!;
    const isOwn = isOwnDraft(order.invoice, paidAmount(order.payments), this.storage.get('GARAGE_USER_INFO')?.user_id);
    return this.navigation.push('CreateRepairOrder', {
      mode: 'PREPARE_INVOICE',
      order,
      invoice_data: order.invoice,
      userInfo: userInfo!,
      vehicleInfo: vehicleInfo!,
      statusPaymentDue: order.order_status === 'PAYMENT_DUE' && !isOwn,
    });
  });

  save = userAction(() => this.pay());

  private async pay(): Promise<void> {
    this.analytics.trackEvent('Click', 'onAddPaymentClick');
    // these values are checked and stored, even if the user types something else in the meantime
    const [form, sum, { total: paid }, method] = [this.form(), this.sum(), this.returnable(), this.methodField()?.method()];
    if (!form.day) return this.util.presentToast('Please select date');
    if (form.day > this.today) return this.util.presentToast('Future dates are not allowed');
    const error = paymentError(sum, { paid, isReturn: this.isReturn, hasMethod: !!method, split: this.isShared() });
    if (error) return error.header ? this.util.alert(error.header, error.message, 'OK') : this.util.presentToast(error.message);
    if (!this.isReturn && !isSettled(sum) && !(await this.confirmPart(sum.remainder))) return;
    if (!(await this.store(form, sum, method!.method_name))) return;
    await this.util.presentToast(this.isReturn ? 'Amount returned successfully' : 'Payment added successfully', 'done');
    if (this.gatePass()) await this.createGatePass();
    this.page.close();
  }

  private confirmPart(remainder: number): Promise<boolean> {
    const question = t('There will be {{amount}} outstanding remaining after this payment. Are you sure?', {
      amount: formatAmount(remainder),
    });
    return this.util.confirm('Recording partial payment', question, 'Yes');
  }

  /** Stores the payment. If a colleague has changed what is due, shows that instead and returns false. */
  private async store(form: PaymentForm, sum: Calculation, channel: string): Promise<boolean> {
    const currency = this.currency();
    const order = await this.loader.during(this.getLatest());
    const lines = paymentLines(order, form, sum, {
      isReturn: this.isReturn,
      channel,
      currency,
      uuids: this.uuids,
      time: form.day + garageNow(this.garage.time_zone).slice(10),
    });
    const sent = serializePayments(lines);
    if (sent === this.sent && isStored(lines, this.ownPayments())) {
      this.page.forgetKept();
      return true;
    }
    if (!this.isStillDue(order)) {
      await this.tellChange(order);
      return false;
    }
    if (this.ownPayments().length) {
      if (await this.leaving.askIfAnotherRecord()) await this.payAnother(sum.amount);
      return false;
    }
    this.sent = sent;
    this.page.keep({ uuids: this.uuids, sent });
    await this.backend.addPaymentV2(lines, this.notify());
    this.page.forgetKept();
    return true;
  }

  /** Records another payment. The first one now counts like any other, so less may be due than the user has typed. */
  private payAnother(amount: string): Promise<void> {
    this.uuids = [newUuid(), newUuid()];
    this.order.update((order) => order && { ...order, payments: [...order.payments, ...this.ownPayments()] });
    this.ownPayments.set([]);
    this.set({ amount, method_id: this.methodField()?.method()?.method_id });
    return this.pay();
  }

  /** The payment is already stored, so a failure only shows a message. */
  private createGatePass(): Promise<void> {
    return this.backend.createGatepass(this.order()!.order_id).then(
      () => this.util.presentToast('Gatepass created successfully', 'done'),
      () => this.leaving.settle(),
    );
  }
}
