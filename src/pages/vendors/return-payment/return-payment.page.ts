import { Component, computed, inject, linkedSignal, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { Leaving } from '#core/pages/leaving';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { wasRefused, wasAlreadyStored } from '#core/backend/changed-meanwhile';
import { garageToday } from '#core/words/dates';
import { LoaderService } from '#core/backend/loader';
import { changedMembers } from '#core/typed/changed-members';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import { storeAndOpen } from '#core/pages/store-and-open';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { FinanceService, type OutgoingPayment } from '#backend/ledgers';
import { expenseHeadText } from '#blocks/expenses/expense-head';
import { ExpenseFiguresComponent } from '#blocks/expenses/expense-figures.component';
import { latestExpense } from '#blocks/expenses/latest-expense';
import { isPaidMeanwhile } from '#rules/expenses/expenses';
import { AmountComponent } from '#blocks/money/amount.component';
import type { NumberKind } from '#blocks/money/parse-number';
import { PaymentMethodFieldComponent } from '#blocks/money/payment-method-field.component';
import { refundableOf } from '#rules/money/due';
import { round, toNumber } from '#rules/money/rounding';
import { refundMode } from '#rules/money/refund-mode';
import { vendorDues } from '#rules/vendors/due';

interface RefundForm {
  /** Missing while the suggested amount applies, which is the overpaid amount or, if there is none, the whole amount. */
  amount?: string;
  /** Whether the amount is returned as vendor's credit. Missing while this follows from the payments. */
  usesCredit?: boolean;
  methodId?: number;
  comment: string;
}

/** Records money that a vendor returns for a paid expense. */
@Component({
  imports: [
    AmountComponent,
    ExpenseFiguresComponent,
    FormsModule,
    HeaderComponent,
    PaymentMethodFieldComponent,
    NumberFieldDirective,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonInput,
  ],
  template: `
    <app-header [headerTitle]="t('Return payment')" [subtitle]="shownHead(expense().expense_head)" />
    <ion-content>
      <app-expense-figures [amount]="expense().amount" [paid]="paid()" />
      <ion-card>
        @if (kept().points > 0) {
          <label class="vm-pick">
            <input
              class="vm-check"
              type="checkbox"
              [checked]="usesCredit()"
              (change)="set({ amount: undefined, usesCredit: !usesCredit() })"
            />
            <span class="vm-pair">{{ t("Return it to the vendor's credit") }} <app-amount class="vm-sum" [of]="kept().points" /></span>
          </label>
        }
        <ion-input
          labelPlacement="stacked"
          [label]="t('Return amount') + ' *'"
          [kind]="takes"
          [appNumber]="amount()"
          (typed)="set({ amount: $event })"
        />
        @if (!usesCredit()) {
          <app-payment-method-field
            [preferred]="mode()"
            [label]="t('Payment mode') + ' *'"
            [methodId]="form().methodId"
            (methodIdChange)="set({ methodId: $event })"
          />
        }
        <ion-input labelPlacement="stacked" [label]="t('Comment')" [ngModel]="form().comment" (ngModelChange)="set({ comment: $event })" />
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t('Submit') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class ReturnPaymentPage {
  private readonly finance = inject(FinanceService);
  private readonly navigation = inject(NavigationService);
  private readonly leaving = inject(Leaving);
  private readonly util = inject(UtilService);
  private readonly loader = inject(LoaderService);
  private readonly storage = inject(StorageService);
  readonly page = pageRef<PageParams['ReturnPaymentPage'] & { typed?: RefundForm }>();
  readonly t = t;
  readonly shownHead = expenseHeadText;

  readonly expense = signal(this.page.params.expenseData!);
  private readonly userId = this.storage.get('GARAGE_USER_INFO')!.user_id;
  /** Undefined until they are loaded. Until then, the amount in the page's parameters counts as paid with money. */
  private readonly payments = signal<readonly OutgoingPayment[] | undefined>(undefined);
  private readonly paymentsOrTotal = computed(() => this.payments() ?? [{ amount: this.page.params.totalAmount ?? 0 }]);
  readonly kept = computed(() => refundableOf(this.paymentsOrTotal()));
  readonly refundable = computed(() => this.kept().total);
  /** Also includes a payment from this page that was saved although the response was lost. It doesn't change the user's input. */
  private readonly latest = linkedSignal(this.paymentsOrTotal);
  readonly paid = computed(() => refundableOf(this.latest()).total);
  readonly mode = computed(() => {
    const money = this.payments()?.filter(({ payment_channel }) => payment_channel !== 'CREDIT_POINT') ?? [];
    return refundMode(money) ?? this.expense().payment_mode ?? '';
  });
  private readonly initialForm: RefundForm = { comment: '' };
  readonly form = signal(this.page.params.typed ?? this.initialForm);
  readonly usesCredit = computed(
    () => this.kept().points > 0 && (this.form().usesCredit ?? refundMode(this.payments() ?? []) === 'CREDIT_POINT'),
  );
  /** The amount that can be returned in the chosen way. */
  private readonly returnable = computed(() => {
    const { money, points, total } = this.kept();
    return Math.max(0, Math.min(total, this.usesCredit() ? points : money));
  });
  readonly amount = computed(() => {
    const { overpaid } = vendorDues([{ amount: this.expense().amount, paid_amount: this.refundable() }]);
    return this.form().amount ?? String(Math.min(this.returnable(), overpaid || this.returnable()));
  });
  private readonly errorOf = (amount: number) => {
    if (amount <= this.returnable()) return undefined;
    return amount > this.refundable()
      ? text('Return amount cannot be greater than paid amount')
      : text("You can't refund more than was paid with this payment mode");
  };
  readonly takes: NumberKind = { refuse: this.errorOf };

  private readonly method = viewChild(PaymentMethodFieldComponent);

  constructor() {
    keepTyped(this.page, this.form);
    const isChanged = () => Object.keys(changedMembers(this.form(), this.initialForm)).length > 0;
    askWhileUnsaved(isChanged);
  }

  /**
   * Reads the expense again, since it may have been paid or refunded meanwhile, by colleagues or here before the user clicked the browser's
   * Forward button.
   */
  ionViewWillEnter(): void {
    void this.refresh();
  }
  private readonly refresh = userAction(async () => {
    const previous = this.expense();
    const latest = latestExpense(this.finance, this.storage.garage, previous);
    this.payments.set(await this.readPayments());
    this.expense.set((await latest) ?? previous);
  });
  private readonly readPayments = () => this.finance.getOutgoingPayment(this.expense().expense_id!, this.userId);

  set(changes: Partial<RefundForm>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }

  save = storeAndOpen('Finance', async () => {
    const amount = round(toNumber(this.amount()));
    if (!amount) return this.util.presentToast('Please enter amount');
    const inputError = this.errorOf(amount);
    if (inputError) return this.util.presentToast(inputError);
    const payment_channel = this.usesCredit() ? 'CREDIT_POINT' : this.method()?.method()?.method_name;
    if (!payment_channel) return this.util.presentToast('Select payment method');
    const { expense_id, reference_number } = this.expense();
    const payment: OutgoingPayment = {
      expense_id: expense_id!,
      reference_number,
      payment_channel,
      transaction_status: 'SUCCESS',
      amount: -amount,
      currency_value: -amount,
      comment: this.form().comment.trim() || undefined,
      user_id: this.userId,
      transaction_date: garageToday(this.storage.get('GARAGE_INFO')?.time_zone),
    };
    const latest = await this.loader.during(this.readPayments());
    if (isPaidMeanwhile(latest, this.latest(), this.leaving.unanswered.length ? this.userId : undefined)) {
      this.payments.set(latest);
      return this.util.presentToast('The amount due has changed. Please check it.');
    }
    try {
      await this.finance.addOutgoingPayment([payment]);
    } catch (error) {
      if (wasAlreadyStored(error)) this.latest.set(await this.readPayments());
      if (wasRefused(error)) await this.refresh();
      throw error;
    }
    this.page.forgetKept();
    void this.util.presentToast('Saved', 'done');
    return () => this.navigation.setRoot('Finance');
  });
}
