import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { wasRefused } from '#core/backend/changed-meanwhile';
import { localTime } from '#core/words/dates';
import { isWide, openLink } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import { storeAndOpen } from '#core/pages/store-and-open';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { wholeList } from '#shared/paged-list';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { AmountComponent } from '#blocks/money/amount.component';
import { shownMode } from '#blocks/money/payment-mode';
import { ShortStockService } from '#blocks/stock/short-stock.service';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { PART_PURCHASE } from '#rules/expenses/expenses';
import { round, toNumber } from '#rules/money/rounding';
import {
  quantityError,
  returnedItem,
  returnError,
  returnLines,
  returnTotals,
  type TypedQuantity,
  typeQuantity,
} from '#rules/purchasing/vendor-return';
import { itemPicker } from '#blocks/pickers/dialogs';
import '../icons';

/** What is being returned, by part. */
export interface VendorReturnDraft {
  chosen: readonly number[];
  /** Also of parts that were taken out again. */
  quantities: Readonly<Record<number, TypedQuantity>>;
}

/** Sends parts of a purchase back to its vendor, or shows what went back. */
@Component({
  imports: [
    AmountComponent,
    HeaderComponent,
    ListEndComponent,
    NumberFieldDirective,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonIcon,
  ],
  templateUrl: './vendor-part-return.page.html',
})
export default class VendorPartReturnPage {
  private readonly backend = inject(GarageInventoryService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly shortStock = inject(ShortStockService);
  private readonly garage = inject(StorageService).garage;
  private readonly page = pageRef<PageParams['VendorPartReturnPage']>();
  readonly t = t;
  readonly shownMode = shownMode;
  readonly openLink = openLink;
  readonly isWide = isWide();
  readonly dateOf = (time: string) => localTime(time, this.garage.time_zone);

  private readonly purchaseOrderId = this.page.params.purchase_order_id!;
  /** What went back before, to look at. */
  readonly note = this.page.params.mode === 'MODE_VIEW' ? this.page.params.vendor_credit_note : undefined;

  /** The purchase as it stands now, with all that went back of it. */
  readonly answer = wholeList(async () => {
    const [{ expense, vendor }, lines] = await Promise.all([this.readExpense(), this.readLines()]);
    return [{ expense, vendor, lines }];
  });
  readonly expense = computed(() => this.answer.rows()[0]?.expense);
  readonly vendor = computed(() => this.answer.rows()[0]?.vendor);
  private readonly lines = computed(() => this.answer.rows()[0]?.lines ?? []);

  readonly draft = signal<VendorReturnDraft>(this.page.params.typed ?? { chosen: [], quantities: {} });
  private readonly isStored = signal(false);
  readonly offered = computed(() => (this.expense() ? this.lines().filter(({ left }) => left > 0) : []));
  private readonly returned = computed(() => {
    const { chosen, quantities } = this.draft();
    const lines = chosen.flatMap((id) => this.offered().find(({ part_id }) => part_id === id) ?? []);
    return lines.map((line) => ({ line, item: returnedItem(line, quantities[line.part_id]?.quantity ?? 0) }));
  });
  readonly items = computed(() => this.note?.items ?? this.returned().map(({ item }) => item));
  readonly totals = computed(() => this.note ?? returnTotals(this.returned()));

  constructor() {
    void this.answer.reload();
    if (this.note) return;
    keepTyped(this.page, () => (this.isStored() ? undefined : this.draft()));
    askWhileUnsaved(() => !this.isStored() && this.returned().length);
  }

  private async readExpense() {
    const filter = { purchase_order_id: this.purchaseOrderId, part_purchase: true };
    const { expenses } = await this.backend.getGarageExpensesV3(this.garage.garage_id, filter);
    // beside the parts, freight and other costs belong to the purchase
    const expense = expenses.find(({ expense_head }) => expense_head === PART_PURCHASE) ?? expenses[0];
    const id = expense?.garage_vendor_id;
    const [vendor] = id ? (await this.backend.getGarageVendorsV2(this.garage.garage_id, undefined, 0, [id])).garage_vendors : [];
    return { expense, vendor };
  }
  private async readLines() {
    const { garage_id } = this.garage;
    const [{ stock_purchases: rows }, { item_count: counts }, taxes] = await Promise.all([
      this.backend.getStockInExpenseByPurchaseOrderId(this.purchaseOrderId),
      this.backend.getVendorPartReturnQuantity(garage_id, this.purchaseOrderId),
      this.backend.getGarageTaxCategories(),
    ]);
    const parts = await this.backend.getPartsByIdsLucene(garage_id, [...new Set(rows.map(({ part_id }) => part_id))]);
    return returnLines(rows, counts, parts, taxes);
  }

  set(changes: Partial<VendorReturnDraft>): void {
    this.draft.update((draft) => ({ ...draft, ...changes }));
  }

  select = userAction(async () => {
    const entries = this.offered().map(({ part_id: value, name, left }) => ({ value, displayName: `${name} (${left})` }));
    const { chosen } = this.draft();
    const picked = await this.dialogs.open(itemPicker, {
      screenClass: t('Select parts to refund'),
      displayData: entries,
      selectedValues: entries.filter(({ value }) => chosen.includes(value)),
      multiple: true,
    });
    // with nothing ticked the choice stays as it was
    if (picked?.selectedEntry.length) this.set({ chosen: picked.selectedEntry.map(({ value }) => Number(value)) });
  });

  lineOf(partId: number) {
    return this.lines().find(({ part_id }) => part_id === partId);
  }
  typedOf(partId: number) {
    return this.draft().quantities[partId]?.typed;
  }
  leftOf(partId: number): number {
    return round((this.lineOf(partId)?.left ?? 0) - toNumber(this.typedOf(partId)));
  }
  setQuantity(partId: number, typed: string, field: NumberFieldDirective): void {
    const line = this.lineOf(partId)!;
    field.refuse(quantityError(line, typed));
    const { quantities } = this.draft();
    this.set({ quantities: { ...quantities, [partId]: typeQuantity(line, typed, quantities[partId]) } });
  }

  /** Whether the shelf holds what goes back, or it may go all the same. More than can still go back is refused anyway. */
  private async confirmShortStock(): Promise<boolean> {
    const lines = await this.loader.during(this.readLines());
    const going = this.items().filter((item) =>
      lines.some(({ part_id, left }) => part_id === item.part_id && left >= item.purchase_quantity),
    );
    return this.shortStock.allows(going.map(({ part_id, purchase_quantity }) => ({ part_id, quantity: -purchase_quantity })));
  }

  private readonly next = this.page.params.screen ? 'InventoryNewPage' : undefined;
  giveBack = storeAndOpen(this.next, async () => {
    const fault = this.returned().flatMap(({ line }) => returnError(line, this.typedOf(line.part_id)) ?? [])[0];
    if (fault) return this.util.presentToast(fault);
    if (!(await this.confirmShortStock())) return;
    const { expense_id, garage_vendor_id } = this.expense()!;
    const details = { garage_id: this.garage.garage_id, purchase_order_id: this.purchaseOrderId };
    const note = { items: this.items(), ...details, vendor_id: garage_vendor_id!, expense_id: expense_id!, ...this.totals() };
    try {
      await this.backend.createReturnVendorMemo(note);
    } catch (error) {
      // somebody else has sent parts back meanwhile
      if (wasRefused(error)) await this.answer.reload({ keepRows: true });
      throw error;
    }
    this.isStored.set(true);
    void this.util.presentToast('Items returned successfully', 'done');
    this.page.forgetKept();
    return async () => (this.next ? this.navigation.setRoot(this.next) : this.page.close());
  });
}
