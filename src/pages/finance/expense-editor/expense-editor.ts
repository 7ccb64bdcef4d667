import { computed, effect, inject, Injectable, InjectionToken, untracked } from '@angular/core';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction, succeeds } from '#core/backend/busy';
import { garageNow, garageToday } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { EditedRecord } from '#core/typed/edited-record';
import { mergedChoice } from '#core/typed/joined-choice';
import { LoaderService } from '#core/backend/loader';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { SideList } from '#core/typed/side-list';
import { UtilService } from '#core/messages/util';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { ExpenseEntry } from '#backend/ledgers';
import { totalPaid } from '#rules/expenses/expenses';
import { allStored, PictureQueue } from '#blocks/files/picture-queue';
import { UploadService } from '#blocks/files/upload.service';
import { toNumber } from '#rules/money/rounding';
import { orderPicker } from '#pages/order-list/dialogs';
import { vendorPicker } from '#blocks/vendors/dialogs';
import { expenseHeadPicker } from '../dialogs';
import {
  EXPENSE_NAMES,
  type ExpenseFields,
  type ExpenseSource,
  errorIn,
  fieldsOf,
  linkTo,
  spentAt,
  taxAmount,
  taxOf,
  toExpense,
} from './form';
import { onNewDay } from '#core/screen/on-new-day';
import { latestExpense } from '#blocks/expenses/latest-expense';

/** Parts bought from a vendor: they have no head to choose, and can't do without the vendor. */
export const IS_PURCHASE = new InjectionToken<boolean>('IS_PURCHASE');

/** An expense while it is written or changed. What was typed outlives a reload. */
@Injectable()
export class ExpenseEditor {
  private readonly backend = inject(GarageInventoryService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavigationService);
  private readonly uploads = inject(UploadService);
  private readonly util = inject(UtilService);
  readonly isPurchase = inject(IS_PURCHASE);
  private readonly storage = inject(StorageService);
  private readonly ownGarage = this.storage.garage;
  private readonly page = pageRef<PageParams['AddNewExpanse'] & { typed?: Partial<ExpenseFields>; now?: string }>();

  private readonly taxes = new SideList(async () => (this.ownGarage.is_tax_applicable ? this.backend.getGarageTaxCategories() : []));
  private readonly edited = new EditedRecord<ExpenseSource, ExpenseFields>(this.page, {
    held: {
      expense: this.page.params.mode === 'EDIT' ? this.page.params.expense_data : undefined,
      taxes: [],
      order: this.page.params.order_data,
      now: this.page.params.now ?? garageNow(this.ownGarage.time_zone),
    },
    read: async () => {
      const source = await this.read();
      this.shownPictures = this.pictures.sources();
      this.set({ pictures: this.shownPictures });
      return source;
    },
    toForm: (source) => fieldsOf(source, this.ownGarage.time_zone),
    names: EXPENSE_NAMES,
    lists: { pictures: { join: mergedChoice } },
  });
  readonly fields = this.edited.form;
  readonly source = this.edited.record;
  readonly isChanged = computed(() => !!this.edited.typed());
  /** As it is stored; missing while it is new. */
  readonly expense = computed(() => this.source().expense);
  readonly paid = computed(() => {
    const { payments } = this.source();
    return payments && totalPaid(payments);
  });

  readonly mayHaveTax = !!this.ownGarage.is_tax_applicable;
  readonly isTaxed = computed(() => this.mayHaveTax && this.fields().isTaxed);
  readonly tax = computed(() => taxOf(this.fields(), this.source()));
  readonly taxOptions = computed(() => {
    const [{ taxes }, tax] = [this.source(), this.tax()];
    return tax && !taxes.includes(tax) ? [...taxes, tax] : taxes;
  });
  readonly taxAmount = computed(() => taxAmount(this.fields(), this.source()));
  get today(): string {
    return garageToday(this.ownGarage.time_zone);
  }

  /** Uploaded while the rest is filled in. */
  readonly pictures = new PictureQueue((picture) => this.uploads.upload(picture, { background: true }));
  /** Those that the form had when the expense was last read. */
  private shownPictures: readonly string[] = [];

  constructor() {
    onNewDay(this.ownGarage.time_zone, (previous, day) => {
      const { time } = this.fields();
      if (!this.expense() && time.startsWith(previous)) this.set({ time: day + time.slice(previous.length) });
    });
    askWhileUnsaved(() => this.isChanged());
    this.pictures.load(this.fields().pictures);
    effect(() => {
      const pictures = this.pictures.sources();
      untracked(() => this.set({ pictures }));
    });
  }

  /** At each entry: on the pages above it, the expense may have been paid. */
  async refresh(): Promise<void> {
    await succeeds(this.showPictures(this.edited.load()));
  }

  /** Once the expense was read, somebody else may have changed its pictures. */
  private async showPictures(reading: Promise<ExpenseSource>): Promise<ExpenseSource> {
    const source = await reading;
    this.pictures.follow(this.shownPictures, this.fields().pictures);
    return source;
  }

  private async read(): Promise<ExpenseSource> {
    const source = this.source();
    const held = source.expense;
    if (!held) return { ...source, taxes: await this.taxes.get() };
    const { expense_id, garage_vendor_id } = held;
    // one that isn't found would be refused with its former `updated_at` at every try
    const [taxes, expense = { ...held, updated_at: undefined }, payments, vendor] = await Promise.all([
      this.taxes.get(),
      latestExpense(this.backend, this.ownGarage, held),
      this.backend.getOutgoingPayment(expense_id!, this.storage.get('GARAGE_USER_INFO')!.user_id),
      garage_vendor_id ? this.getVendor(garage_vendor_id) : undefined,
    ]);
    return { ...source, expense, taxes, payments, vendor };
  }

  private async getVendor(id: number) {
    return (await this.backend.getGarageVendorsV2(this.ownGarage.garage_id, undefined, 0, [id])).garage_vendors[0];
  }

  set(changes: Partial<ExpenseFields>): void {
    this.edited.set(changes);
  }

  /** Turns the tax on or off, and forgets the chosen category. */
  turnTax(isTaxed: boolean): void {
    if (isTaxed !== this.fields().isTaxed) this.set({ isTaxed, tax_category_id: undefined });
  }

  /** The expense keeps its time of the day: times are stored in UTC, where another one may lie in the next day. */
  chooseDay(day: string | null): void {
    this.set({ time: day ? day.slice(0, 10) + spentAt(this.source(), this.ownGarage.time_zone).slice(10) : '' });
  }

  chooseHead = userAction(async () => {
    const head = await this.dialogs.open(expenseHeadPicker, { selectedExpenseHeadName: this.fields().head });
    if (head) this.set({ head: head.expense_head_name });
  });

  chooseVendor = userAction(async () => {
    const selectedVendor = this.fields().vendor;
    const vendor = await this.dialogs.open(vendorPicker, { selectedVendor, isAtOnce: true, isAddNewExpense: !this.isPurchase });
    if (vendor === undefined) return;
    this.set({ vendor: vendor ? { garage_vendor_id: vendor.garage_vendor_id, vendor_name: vendor.vendor_name } : undefined });
  });

  chooseOrder = userAction(async () => {
    const order = await this.dialogs.open(orderPicker, { orderData: this.fields().order, isAtOnce: true });
    if (order) this.set({ order: linkTo(order) });
  });

  save = userAction(async (goesOnToPay: boolean) => {
    const stored = await this.store();
    if (!stored) return;
    const { isNew, expense } = stored;
    this.edited.take({ ...this.source(), expense, payments: isNew ? [] : this.source().payments });
    await this.util.presentToast(isNew ? 'Expense added successfully' : 'Expense updated successfully', 'done');
    if (!isNew) return this.navigation.setRoot('Finance');
    if (!goesOnToPay) return this.page.close();
    // whoever comes back without paying, or loads the page again, finds the expense and not an empty form
    this.page.keep({ mode: 'EDIT', expense_data: expense });
    await this.navigation.push('OutgoingPaymentPage', { expenseData: expense });
  });

  /** Undefined when something keeps it from being stored: the user knows. */
  private async store(): Promise<{ isNew: boolean; expense: ExpenseEntry } | undefined> {
    if (!(await this.loader.during(allStored(this.pictures))))
      return void this.util.presentToast('A picture could not be uploaded. Try again, or take it out.');
    const source = await this.showPictures(this.edited.latest());
    const fields = { ...this.fields(), isTaxed: this.isTaxed(), pictures: this.pictures.addresses() };
    const error = errorIn(fields, { isPurchase: this.isPurchase, lacksTax: fields.isTaxed && !taxOf(fields, source) });
    if (error) return void this.util.presentToast(error);
    // the amount of a delivery is corrected in the stock-in: what was paid too much comes back by "Return Payment"
    if (!source.expense?.purchase_order_id && (this.paid() ?? 0) > toNumber(fields.amount))
      return void this.util.alert('Incorrect amount', 'Amount paid against this expense is more than entered amount', 'OK');
    const request = toExpense(fields, source, this.ownGarage.garage_id);
    const id = source.expense?.expense_id;
    // without an answer it may be sent again after a reload: at another time it would be another expense
    if (!id) this.page.keep({ now: source.now });
    return {
      isNew: !id,
      expense: await (id ? this.edited.sending(this.backend.updateExpence(id, request)) : this.backend.addExpences(request)),
    };
  }

  /** Whether nothing is typed that would be lost on the way to another page, or nobody minds. */
  async mayLeave(): Promise<boolean> {
    if (this.isChanged() && !(await this.util.confirmLoss())) return false;
    this.forget();
    return true;
  }

  /** Gives up what was typed and not stored. */
  forget(): void {
    this.edited.take(this.source());
  }
}
