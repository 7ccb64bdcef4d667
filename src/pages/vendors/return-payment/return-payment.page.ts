import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { guard, ReportedError } from '#core/backend/busy';
import { garageToday } from '#core/words/dates';
import { changedMembers } from '#core/typed/changed-members';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { FinanceService, type OutgoingPayment } from '#backend/ledgers';
import { ExpenseFiguresComponent } from '#blocks/expenses/expense-figures.component';
import { PaymentMethodFieldComponent } from '#blocks/money/payment-method-field.component';
import { round, toNumber } from '#rules/money/rounding';
import { wayBack } from '#rules/money/way-back';

interface Typed {
  /** Missing while all comes back. */
  amount?: string;
  methodId?: number;
  comment: string;
}

/** Money that comes back from a vendor for an expense that was paid. */
@Component({
  imports: [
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
    <app-header [headerTitle]="t('Return Payment')" [subtitle]="expense.expense_head" />
    <ion-content>
      <app-expense-figures [amount]="expense.amount" [paid]="refundable()" />
      <ion-card>
        <ion-input
          labelPlacement="stacked"
          [label]="t('Return Amount') + ' *'"
          [takes]="{ most: refundable(), limitText: 'Return amount cannot be greater than paid amount' }"
          [appNumber]="amount()"
          (typed)="set({ amount: $event })"
        />
        <app-payment-method-field
          [preferred]="mode()"
          [label]="t('Payment mode') + ' *'"
          [methodId]="form().methodId"
          (methodIdChange)="set({ methodId: $event })"
        />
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
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  readonly page = pageRef<PageParams['ReturnPaymentPage'] & { typed?: Typed }>();
  readonly t = t;

  readonly expense = this.page.params.expenseData!;
  private readonly userId = this.storage.get('GARAGE_USER_INFO')!.user_id;
  readonly refundable = signal(toNumber(this.page.params.totalAmount));
  readonly mode = signal(this.expense.payment_mode ?? '');
  private readonly start: Typed = { comment: '' };
  readonly form = signal(this.page.params.typed ?? this.start);
  readonly amount = computed(() => this.form().amount ?? String(this.refundable()));

  private readonly method = viewChild.required(PaymentMethodFieldComponent);

  constructor() {
    keepTyped(this.page, this.form);
    const isChanged = () => Object.keys(changedMembers(this.form(), this.start)).length > 0;
    askBeforeLeaving(async () => !isChanged() || this.util.confirmLoss());
  }

  /** The expense may have been paid or refunded since it was handed over: by others, or here before the browser's Forward. */
  ionViewWillEnter(): void {
    void this.refresh();
  }
  private readonly refresh = guard(async () => {
    const payments = await this.finance.getOutgoingPayment(this.expense.expense_id!, this.userId);
    this.refundable.set(round(payments.reduce((sum, { amount }) => sum + amount, 0)));
    this.mode.update((mode) => wayBack(payments) ?? mode);
  });

  set(changes: Partial<Typed>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }

  save = guard(async () => {
    const amount = round(toNumber(this.amount()));
    if (!amount) return this.util.presentToast('Please enter amount');
    if (amount > this.refundable()) return this.util.presentToast('Return amount cannot be greater than paid amount');
    const payment_channel = this.method().method()?.method_name;
    if (!payment_channel) return this.util.presentToast('Select Payment Method');
    const { expense_id, reference_number } = this.expense;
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
    try {
      await this.finance.addOutgoingPayment([payment]);
    } catch (error) {
      // somebody else was faster, or the first try was
      if (error instanceof ReportedError && error.status >= 400 && error.status < 500) await this.refresh();
      throw error;
    }
    this.page.forgetKept();
    await this.navigation.setRoot('Finance');
  });
}
