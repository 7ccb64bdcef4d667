import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { userAction, ReportedError } from '#core/backend/busy';
import { wasRefused, wasAlreadyStored } from '#core/backend/changed-meanwhile';
import { garageNow, localTime } from '#core/words/dates';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { DayFieldComponent } from '#shared/day-field.component';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { FinanceService, type ExpenseEntry } from '#backend/ledgers';
import { VendorService } from '#backend/vendors';
import { referenceOf } from '#rules/expenses/expenses';
import { expenseHeadText } from '#blocks/expenses/expense-head';
import { AmountComponent } from '#blocks/money/amount.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { PaymentMethodFieldComponent } from '#blocks/money/payment-method-field.component';
import { formatAmount, toNumber } from '#rules/money/rounding';
import { purchaseDue, vendorDue } from '#rules/vendors/due';
import {
  newestFirst,
  payable,
  pendingOf,
  settledPurchases,
  settlementError,
  settlementOf,
  shareError,
  spread,
  type Shares,
  withLatest,
} from '#rules/vendors/settlement';
import { VendorPurchasesService } from '../vendor-purchases.service';
import '../icons';

interface DuesForm {
  reference: string;
  /** The chosen day with the time of the choice. The time is kept, so that the payment is identical if it is sent again. */
  date?: string;
  methodId?: number;
  /** Whether the whole payment is subtracted from what the vendor owes the garage. */
  usesCredit?: boolean;
  /** The text in the field for the total, even if it is invalid. Without it and `shares`, as much as possible is paid. */
  settlement?: string;
  shares?: Shares;
}

/** Pays several purchases of a vendor at once. */
@Component({
  imports: [
    AmountComponent,
    DayFieldComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    NumberFieldDirective,
    PaymentMethodFieldComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonInput,
  ],
  styles: `
    .vm-cell > .vm-icon {
      align-self: flex-end;
      font-size: 20px;
    }
  `,
  templateUrl: './clear-dues.page.html',
})
export default class ClearDuesPage {
  private readonly finance = inject(FinanceService);
  private readonly vendorPurchases = inject(VendorPurchasesService);
  private readonly util = inject(UtilService);
  private readonly vendors = inject(VendorService);
  private readonly garage = inject(StorageService).garage;
  readonly zone = this.garage.time_zone;
  readonly page = pageRef<PageParams['ClearDuesPage'] & { typed?: DuesForm }>();
  readonly t = t;
  readonly shownHead = expenseHeadText;
  readonly localTime = localTime;
  readonly referenceOf = referenceOf;
  readonly formatAmount = formatAmount;
  readonly purchaseDue = purchaseDue;

  /** What the vendor owes the garage. */
  readonly credit = signal(0);
  readonly purchases = singlePageList(async () => {
    const { garage_vendor_id } = this.page.params.vendorDetails!;
    const [unpaid, { garage_vendors }] = await Promise.all([
      this.readUnpaid(),
      this.vendors.getGarageVendorsV2(this.garage.garage_id, undefined, 0, [garage_vendor_id]),
    ]);
    this.credit.set(toNumber(garage_vendors[0]?.credit_amount));
    this.latestUnpaid.set(undefined);
    return newestFirst(unpaid);
  });
  /**
   * The unpaid purchases, read again after an earlier attempt turned out to be saved. They are only displayed and don't change the user's
   * input.
   */
  private readonly latestUnpaid = signal<readonly ExpenseEntry[] | undefined>(undefined);
  readonly shown = computed(() => withLatest(this.purchases.rows(), this.latestUnpaid()));
  readonly total = computed(() => vendorDue(this.shown()));

  readonly form = signal<DuesForm>(this.page.params.typed ?? { reference: '' });
  readonly shares = computed(() => {
    const { usesCredit, settlement, shares } = this.form();
    const due = vendorDue(this.purchases.rows());
    const all = usesCredit ? Math.min(this.credit(), due) : due;
    return shares ? payable(shares, this.purchases.rows()) : spread(settlement ?? all, this.purchases.rows());
  });
  readonly paying = computed(() => settlementOf(this.shares()));
  readonly settlement = computed(() => this.form().settlement ?? this.paying());
  readonly pending = (purchase: ExpenseEntry) => pendingOf(purchase, this.shares());

  private readonly method = viewChild(PaymentMethodFieldComponent);

  constructor() {
    keepTyped(this.page, this.form);
    void this.purchases.reload();
  }

  private readUnpaid(): Promise<ExpenseEntry[]> {
    return this.vendorPurchases.unpaid(this.page.params.vendorDetails!.garage_vendor_id);
  }

  set(changes: Partial<DuesForm>): void {
    this.form.update((form) => ({ ...form, ...changes }));
  }

  setDay(time: string | null | undefined): void {
    this.set({ date: time ? time.slice(0, 10) + garageNow(this.zone).slice(10) : undefined });
  }

  useCredit(usesCredit: boolean): void {
    this.set({ usesCredit, settlement: undefined, shares: undefined });
  }

  settle(settlement: string, field: NumberFieldDirective): void {
    this.set({ settlement, shares: undefined });
    field.refuse(settlementError(settlement, this.purchases.rows()));
  }

  pay(purchase: ExpenseEntry, amount: string, field: NumberFieldDirective): void {
    const error = shareError(amount, purchase);
    this.set({ settlement: undefined, shares: new Map(this.shares()).set(purchase.expense_id!, error ? 0 : amount) });
    field.refuse(error);
  }

  save = userAction(async () => {
    if (!this.paying())
      return this.util.presentToast(settlementError(this.settlement(), this.purchases.rows()) ?? 'Please enter an amount to pay');
    const { reference, date, usesCredit } = this.form();
    if (usesCredit && this.paying() > this.credit()) return this.util.presentToast("The vendor's credit is lower than this amount");
    const question = text("Are you sure you want to clear the dues you entered? This can't be undone.");
    if (!(await this.util.confirm('Are you sure?', question, 'Clear due'))) return;
    const payment = {
      payment_mode: usesCredit ? 'CREDIT_POINT' : this.method()?.method()?.method_name,
      payment_reference_number: reference.trim() || undefined,
      payment_date: date,
    };
    // the purchases are sent as they were read: after a lost response they are paid only once, and not at all if a colleague was faster
    const purchases = () => settledPurchases(this.purchases.rows(), this.shares(), payment);
    const afterReload = async () => {
      const paying = this.paying();
      await this.purchases.reload({ keepRows: true });
      if (this.paying() === paying) return purchases();
      await this.util.presentToast('The amount due has changed. Please check it.');
      throw new ReportedError('Less is due');
    };
    try {
      await this.finance.updateExpenseInBulk(purchases(), afterReload);
    } catch (error) {
      if (wasAlreadyStored(error)) this.latestUnpaid.set(await this.readUnpaid());
      if (wasRefused(error)) await this.purchases.reload({ keepRows: true });
      throw error;
    }
    this.page.close();
    await this.util.presentToast('Vendor dues are cleared, expenses are updated', 'done');
  });
}
