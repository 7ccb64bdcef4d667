import { computed, effect, inject, Injectable, InjectionToken, untracked } from '@angular/core';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction, succeeds } from '#core/backend/busy';
import { garageNow, garageToday } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { EditedRecord } from '#core/typed/edited-record';
import { mergeChoices } from '#core/typed/merge-choices';
import { LoaderService } from '#core/backend/loader';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { UtilService } from '#core/messages/util';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { ExpenseEntry } from '#backend/ledgers';
import { totalPaid } from '#rules/expenses/expenses';
import { uploadAll, PictureQueue } from '#blocks/files/picture-queue';
import { UploadService } from '#blocks/files/upload.service';
import { toNumber } from '#rules/money/rounding';
import { orderPicker } from '#pages/order-list/dialogs';
import { vendorPicker } from '#blocks/vendors/dialogs';
import { expenseHeadPicker } from '../dialogs';
import {
  EXPENSE_NAMES,
  type ExpenseFields,
  type ExpenseSource,
  expenseError,
  fieldsOf,
  linkTo,
  expenseTime,
  taxAmount,
  taxOf,
  toExpense,
} from './form';
import { onNewDay } from '#core/screen/on-new-day';
import { latestExpense } from '#blocks/expenses/latest-expense';

/** Whether the expense is for parts bought from a vendor. Such an expense has a fixed label and needs a vendor. */
export const IS_PURCHASE = new InjectionToken<boolean>('IS_PURCHASE');

/** The state of an expense that the user creates or edits. The user's input is kept across reloads. */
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

  private readonly taxes = new OptionList(async () => (this.ownGarage.is_tax_applicable ? this.backend.getGarageTaxCategories() : []));
  private readonly edited = new EditedRecord<ExpenseSource, ExpenseFields>(this.page, {
    initial: {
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
    lists: { pictures: { merge: mergeChoices } },
  });
  readonly fields = this.edited.form;
  readonly source = this.edited.record;
  readonly isChanged = computed(() => !!this.edited.typed());
  /** The stored expense. Undefined for a new one. */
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

  /** Pictures are uploaded while the user fills in the form. */
  readonly pictures = new PictureQueue((picture) => this.uploads.upload(picture, { background: true }));
  /** The pictures in the form when the expense was last loaded. */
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

  /** Loads the expense each time the page is opened, because the user may have paid it on another page. */
  async refresh(): Promise<void> {
    await succeeds(this.showPictures(this.edited.load()));
  }

  /** Waits until the expense is loaded and shows the pictures that a colleague has added or removed. */
  private async showPictures(reading: Promise<ExpenseSource>): Promise<ExpenseSource> {
    const source = await reading;
    this.pictures.follow(this.shownPictures, this.fields().pictures);
    return source;
  }

  private async read(): Promise<ExpenseSource> {
    const source = this.source();
    const loaded = source.expense;
    if (!loaded) return { ...source, taxes: await this.taxes.get() };
    const { expense_id, garage_vendor_id } = loaded;
    // an expense that isn't found is sent without `updated_at`, because the old value would be refused at every attempt
    const [taxes, expense = { ...loaded, updated_at: undefined }, payments, vendor] = await Promise.all([
      this.taxes.get(),
      latestExpense(this.backend, this.ownGarage, loaded),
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

  /** Switches tax on or off and resets the chosen tax category. */
  switchTax(isTaxed: boolean): void {
    if (isTaxed !== this.fields().isTaxed) this.set({ isTaxed, tax_category_id: undefined });
  }

  /** Changes the day but keeps the time. Times are stored in UTC, where another time could be on the next day. */
  chooseDay(day: string | null): void {
    this.set({ time: day ? day.slice(0, 10) + expenseTime(this.source(), this.ownGarage.time_zone).slice(10) : '' });
  }

  chooseHead = userAction(async () => {
    const head = await this.dialogs.open(expenseHeadPicker, { selectedExpenseHeadName: this.fields().head });
    if (head) this.set({ head: head.expense_head_name });
  });

  chooseVendor = userAction(async () => {
    const selectedVendor = this.fields().vendor;
    const vendor = await this.dialogs.open(vendorPicker, { selectedVendor, closesOnTap: true, isAddNewExpense: !this.isPurchase });
    if (vendor === undefined) return;
    this.set({ vendor: vendor ? { garage_vendor_id: vendor.garage_vendor_id, vendor_name: vendor.vendor_name } : undefined });
  });

  chooseOrder = userAction(async () => {
    const order = await this.dialogs.open(orderPicker, { orderData: this.fields().order, closesOnTap: true });
    if (order) this.set({ order: linkTo(order) });
  });

  save = userAction(async (goesOnToPay: boolean) => {
    const stored = await this.store();
    if (!stored) return;
    const { isNew, expense } = stored;
    this.edited.markSaved({ ...this.source(), expense, payments: isNew ? [] : this.source().payments });
    await this.util.presentToast(isNew ? 'Expense added successfully' : 'Expense updated successfully', 'done');
    if (!isNew) return this.navigation.setRoot('Finance');
    if (!goesOnToPay) return this.page.close();
    // if the user comes back without paying, or reloads the page, it shows the stored expense and not an empty form
    this.page.keep({ mode: 'EDIT', expense_data: expense });
    await this.navigation.push('OutgoingPaymentPage', { expenseData: expense });
  });

  /** Returns undefined if the expense can't be stored. The user has been told why. */
  private async store(): Promise<{ isNew: boolean; expense: ExpenseEntry } | undefined> {
    if (!(await this.loader.during(uploadAll(this.pictures))))
      return void this.util.presentToast('A picture could not be uploaded. Try again, or remove it.');
    const source = await this.showPictures(this.edited.latest());
    const fields = { ...this.fields(), isTaxed: this.isTaxed(), pictures: this.pictures.addresses() };
    const error = expenseError(fields, { isPurchase: this.isPurchase, lacksTax: fields.isTaxed && !taxOf(fields, source) });
    if (error) return void this.util.presentToast(error);
    // the amount of a stock-in is corrected in the stock-in itself, and an overpaid sum is refunded with "Return payment"
    if (!source.expense?.purchase_order_id && (this.paid() ?? 0) > toNumber(fields.amount))
      return void this.util.alert('Incorrect amount', 'Amount paid against this expense is more than entered amount', 'OK');
    const request = toExpense(fields, source, this.ownGarage.garage_id);
    const id = source.expense?.expense_id;
    // if there is no response, the request may be sent again after a reload; it must have the same time, because otherwise it would create
    // a second expense
    if (!id) this.page.keep({ now: source.now });
    return {
      isNew: !id,
      expense: await (id ? this.edited.trackSave(this.backend.updateExpence(id, request)) : this.backend.addExpences(request)),
    };
  }

  /** Whether the user may go to another page, because there are no unsaved changes or the user agrees to lose them. */
  async confirmLeaving(): Promise<boolean> {
    if (this.isChanged() && !(await this.util.confirmLoss())) return false;
    this.discardChanges();
    return true;
  }

  /** Discards the unsaved changes. */
  discardChanges(): void {
    this.edited.markSaved(this.source());
  }
}
