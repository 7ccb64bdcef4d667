import { Component, inject, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { guard } from '../../../app/core/busy';
import { garageToday } from '../../../app/core/dates';
import { keepTyped } from '../../../app/core/keep-typed';
import { NavigationService, pageRef } from '../../../app/core/navigation';
import type { PageParams } from '../../../app/core/page-table';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { CheckDirective } from '../../../app/shared/check.directive';
import { HeaderComponent } from '../../../app/shared/header.component';
import { RewriteDirective } from '../../../app/shared/rewrite.directive';
import { FinanceService } from '../../../backend/ledgers';
import { AmountComponent } from '../../../domain/money/amount.component';
import { PaymentMethodFieldComponent } from '../../../domain/money/payment-method-field.component';
import { round, toNumber, typedNumber } from '../../../domain/money/rounding';

interface Typed {
  amount: string;
  methodId?: number;
  comment: string;
}

/** Money that comes back from a vendor for an expense that was paid. */
@Component({
  imports: [
    ...[AmountComponent, CheckDirective, FormsModule, HeaderComponent, PaymentMethodFieldComponent, RewriteDirective],
    ...[IonButton, IonCard, IonContent, IonFooter, IonInput],
  ],
  template: `
    <app-header [headerTitle]="t('Return Payment')" [subtitle]="expense.expense_head" />
    <ion-content>
      <ion-card>
        <div class="vm-cells" style="--cols: 3">
          <span class="vm-fact"
            ><small>{{ t('Amount') }}</small
            ><app-amount class="vm-sum" [of]="expense.amount"
          /></span>
          <span class="vm-fact"
            ><small>{{ t('Paid') }}</small
            ><app-amount class="vm-sum vm-paid" [of]="page.params.totalAmount"
          /></span>
          <span class="vm-fact"
            ><small>{{ t('Refundable') }}</small
            ><app-amount class="vm-sum vm-due" [of]="refundable"
          /></span>
        </div>
      </ion-card>
      <ion-card>
        <ion-input
          labelPlacement="stacked"
          inputmode="decimal"
          autocomplete="off"
          [label]="t('Return Amount') + ' *'"
          [rewrite]="typedNumber"
          [check]="isPaid"
          [errorText]="'* ' + t('Return amount cannot be greater than paid amount')"
          [ngModel]="form().amount"
          (ngModelChange)="enter($event)"
        />
        <app-payment-method-field
          [preferred]="expense.payment_mode ?? ''"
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
  readonly typedNumber = typedNumber;

  readonly expense = this.page.params.expenseData!;
  readonly refundable = toNumber(this.expense.paid_amount);
  readonly form = signal<Typed>(this.page.params.typed ?? { amount: String(this.refundable), comment: '' });
  readonly isPaid = (amount: string) => toNumber(amount) <= this.refundable;

  private readonly method = viewChild.required(PaymentMethodFieldComponent);

  constructor() {
    keepTyped(this.page, this.form);
  }

  set(changes: Partial<Typed>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }

  enter(amount: string): void {
    const isNegative = toNumber(amount) < 0;
    this.set({ amount: isNegative ? '0' : amount });
    if (isNegative) void this.util.presentToast('Amount Should not be less than 0');
  }

  save = guard(async () => {
    const amount = round(toNumber(this.form().amount));
    if (!amount) return this.util.presentToast('Please enter amount');
    if (!this.isPaid(String(amount))) return this.util.presentToast('Return amount cannot be greater than paid amount');
    const payment_channel = this.method().method()?.method_name;
    if (!payment_channel) return this.util.presentToast('Select Payment Method');
    const { expense_id, reference_number } = this.expense;
    await this.finance.addOutgoingPayment([
      {
        ...{ expense_id: expense_id!, reference_number, payment_channel, transaction_status: 'SUCCESS' },
        ...{ amount: -amount, currency_value: -amount, comment: this.form().comment.trim() || undefined },
        user_id: this.storage.get('GARAGE_USER_INFO')!.user_id,
        transaction_date: garageToday(this.storage.get('GARAGE_INFO')?.time_zone),
      },
    ]);
    this.page.forgetKept();
    // the overview of the garage's money comes with the pages of expenses
    if (this.navigation.isBuilt('AddPartExpensePage')) await this.navigation.setRoot('Finance');
    else this.page.close();
  });
}
