import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { Leaving } from '#core/pages/leaving';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { wasRefused, wasAlreadyStored } from '#core/backend/changed-meanwhile';
import { garageToday } from '#core/words/dates';
import { localMediumTime } from '#core/words/day-forms';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { changedMembers } from '#core/typed/changed-members';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import { storeAndOpen } from '#core/pages/store-and-open';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { DayFieldComponent } from '#shared/day-field.component';
import { HeaderComponent } from '#shared/header.component';
import { FinanceService, type OutgoingPayment } from '#backend/ledgers';
import { VendorService } from '#backend/vendors';
import { expenseHeadText } from '#blocks/expenses/expense-head';
import { ExpenseFiguresComponent } from '#blocks/expenses/expense-figures.component';
import { isPaidMeanwhile, totalPaid } from '#rules/expenses/expenses';
import { AmountComponent } from '#blocks/money/amount.component';
import { PayingAmountComponent, PaymentCurrencies } from '#blocks/money/paying-amount.component';
import { paymentModeText } from '#blocks/money/payment-mode';
import { latestExpense } from '#blocks/expenses/latest-expense';
import { PaymentMethodFieldComponent } from '#blocks/money/payment-method-field.component';
import { calculatePayment } from '#rules/money/payment-calculation';
import { toNumber } from '#rules/money/rounding';
import { purchaseDue } from '#rules/vendors/due';
import { outgoingPaymentHistory } from '../dialogs';
import '../icons';
import { paymentError, type PaymentForm, paymentLines } from './payment';
import { onNewDay } from '#core/screen/on-new-day';

/** Pays an expense, completely or in part. */
@Component({
  imports: [
    AmountComponent,
    DayFieldComponent,
    ExpenseFiguresComponent,
    FormsModule,
    HeaderComponent,
    PayingAmountComponent,
    PaymentMethodFieldComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
  ],
  providers: [PaymentCurrencies],
  templateUrl: './outgoing-payment.page.html',
})
export default class OutgoingPaymentPage {
  private readonly finance = inject(FinanceService);
  private readonly vendors = inject(VendorService);
  private readonly storage = inject(StorageService);
  private readonly currencies = inject(PaymentCurrencies);
  private readonly navigation = inject(NavigationService);
  private readonly leaving = inject(Leaving);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<PageParams['OutgoingPaymentPage'] & { typed?: PaymentForm }>();
  readonly t = t;
  readonly shownHead = expenseHeadText;

  private readonly garage = this.storage.garage;
  private readonly userId = this.storage.get('GARAGE_USER_INFO')!.user_id;
  get today(): string {
    return garageToday(this.garage.time_zone);
  }
  readonly expense = signal(this.page.params.expenseData!);
  readonly date = computed(() => localMediumTime(this.expense().expense_date, this.garage.time_zone));

  private readonly start: PaymentForm = { day: this.today };
  readonly form = signal(this.page.params.typed ?? this.start);
  private readonly methodField = viewChild.required(PaymentMethodFieldComponent);
  private readonly vendorList = new OptionList(async () => {
    const { garage_vendor_id } = this.expense();
    return garage_vendor_id
      ? (await this.vendors.getGarageVendorsV2(this.garage.garage_id, undefined, 0, [garage_vendor_id])).garage_vendors
      : [];
  });
  readonly vendor = computed(() => this.vendorList.items()[0]);
  /** Undefined until the payments are loaded. */
  readonly payments = signal<readonly OutgoingPayment[] | undefined>(undefined);
  readonly paid = computed(() => this.payments() && totalPaid(this.payments()!));
  /**
   * The paid amount on which the form is based. It doesn't include a payment of this page that was stored although its response was lost,
   * so that the user's input stays the same.
   */
  private readonly paidBefore = signal<number | undefined>(undefined);

  readonly currency = computed(() => this.currencies.find(this.form().currency_code));
  readonly sum = computed(() => {
    const paid = this.paidBefore();
    const due = purchaseDue({ amount: this.expense().amount, paid_amount: paid });
    const terms = { isReturn: false, rate: this.currency().exchange_value, balance: toNumber(this.vendor()?.credit_amount) };
    return paid === undefined ? undefined : calculatePayment({ due, paid }, this.form(), terms);
  });

  constructor() {
    onNewDay(this.garage.time_zone, (previous, day) => this.form.update((form) => (form.day === previous ? { ...form, day } : form)));
    keepTyped(this.page, this.form);
    const isChanged = () => Object.keys(changedMembers(this.form(), this.start)).length > 0;
    askWhileUnsaved(isChanged);
  }

  ionViewWillEnter(): void {
    void this.refresh();
  }
  readonly refresh = userAction(async () => {
    await this.read();
    this.paidBefore.set(this.paid());
  });
  /** Loads the latest amount of the expense and its payments. */
  private async read(): Promise<void> {
    const loaded = this.expense();
    const [payments, latest = loaded] = await Promise.all([
      this.finance.getOutgoingPayment(loaded.expense_id!, this.userId),
      latestExpense(this.finance, this.garage, loaded),
    ]);
    this.expense.set(latest);
    this.payments.set(payments);
  }
  /** Loads the expense again and returns whether its amount or its payments have changed. */
  private async reloadAndCompare(): Promise<boolean> {
    const [existing, { amount }] = [this.payments()!, this.expense()];
    await this.read();
    const isPaid = isPaidMeanwhile(this.payments()!, existing, this.leaving.unanswered.length ? this.userId : undefined);
    const isChanged = isPaid || this.expense().amount !== amount;
    if (isChanged) this.paidBefore.set(this.paid());
    return isChanged;
  }

  set(changes: Partial<PaymentForm>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }
  /**
   * Changes the amount that is due, for example with another currency. An entered amount is cleared, because it belongs to the previous
   * one.
   */
  settle(changes: Partial<PaymentForm>): void {
    this.set({ amount: undefined, ...changes });
  }
  showHistory = userAction(() => this.dialogs.open(outgoingPaymentHistory, { payments: this.payments() ?? [] }));

  save = storeAndOpen('Finance', async () => {
    // the checked values are stored, even if the user changes something in the meantime
    const [form, sum, currency] = [this.form(), this.sum()!, this.currency()];
    const formError = paymentError(sum, form);
    if (formError) return this.util.presentToast(formError);
    const channel = this.methodField().method()?.method_name;
    if (!channel && sum.value) return this.util.presentToast('Select payment method');
    const lines = paymentLines(form, sum, {
      expense_id: this.expense().expense_id!,
      user_id: this.userId,
      channel: channel ?? '',
      foreign: currency === this.currencies.own ? undefined : currency,
    });
    if (await this.loader.during(this.reloadAndCompare())) return this.util.presentToast('The amount due has changed. Please check it.');
    try {
      await this.finance.addOutgoingPayment(lines);
    } catch (error) {
      if (wasAlreadyStored(error)) await this.read();
      if (wasRefused(error)) await this.refresh();
      throw error;
    }
    this.page.forgetKept();
    const { amount, payment_channel } = lines[0]!;
    void this.util.presentToast(
      t('Amount {{amount}} is Paid via {{channel}}', { amount, channel: paymentModeText(payment_channel) }),
      'done',
    );
    return () => this.navigation.setRoot('Finance');
  });
}
