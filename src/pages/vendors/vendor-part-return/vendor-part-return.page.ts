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
import { singlePageList } from '#shared/paged-list';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { AmountComponent } from '#blocks/money/amount.component';
import { paymentModeText } from '#blocks/money/payment-mode';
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

/** The parts that the user wants to return, by part id. */
export interface VendorReturnDraft {
  chosen: readonly number[];
  /** Includes parts that the user has removed again. */
  quantities: Readonly<Record<number, TypedQuantity>>;
}

/** Returns parts of a purchase to the vendor, or shows a previous return. */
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
  readonly shownMode = paymentModeText;
  readonly openLink = openLink;
  readonly isWide = isWide();
  readonly dateOf = (time: string) => localTime(time, this.garage.time_zone);

  private readonly purchaseOrderId = this.page.params.purchase_order_id!;
  /** The previous return, if the page was opened to show it. */
  readonly note = this.page.params.mode === 'MODE_VIEW' ? this.page.params.vendor_credit_note : undefined;

  /** The purchase as it is stored now, with everything that was returned. */
  readonly loaded = singlePageList(async () => {
    const [{ expense, vendor }, lines] = await Promise.all([this.readExpense(), this.readLines()]);
    return [{ expense, vendor, lines }];
  });
  readonly expense = computed(() => this.loaded.rows()[0]?.expense);
  readonly vendor = computed(() => this.loaded.rows()[0]?.vendor);
  private readonly lines = computed(() => this.loaded.rows()[0]?.lines ?? []);

  readonly draft = signal<VendorReturnDraft>(this.page.params.typed ?? { chosen: [], quantities: {} });
  private readonly isStored = signal(false);
  readonly returnableLines = computed(() => (this.expense() ? this.lines().filter(({ left }) => left > 0) : []));
  private readonly returned = computed(() => {
    const { chosen, quantities } = this.draft();
    const lines = chosen.flatMap((id) => this.returnableLines().find(({ part_id }) => part_id === id) ?? []);
    return lines.map((line) => ({ line, item: returnedItem(line, quantities[line.part_id]?.quantity ?? 0) }));
  });
  readonly items = computed(() => this.note?.items ?? this.returned().map(({ item }) => item));
  readonly totals = computed(() => this.note ?? returnTotals(this.returned()));

  constructor() {
    void this.loaded.reload();
    if (this.note) return;
    keepTyped(this.page, () => (this.isStored() ? undefined : this.draft()));
    askWhileUnsaved(() => !this.isStored() && this.returned().length);
  }

  private async readExpense() {
    const filter = { purchase_order_id: this.purchaseOrderId, part_purchase: true };
    const { expenses } = await this.backend.getGarageExpensesV3(this.garage.garage_id, filter);
    // a purchase can also have expenses for freight and other costs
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
    const entries = this.returnableLines().map(({ part_id: value, name, left }) => ({ value, displayName: `${name} (${left})` }));
    const { chosen } = this.draft();
    const picked = await this.dialogs.open(itemPicker, {
      screenClass: t('Select parts to refund'),
      displayData: entries,
      selectedValues: entries.filter(({ value }) => chosen.includes(value)),
      multiple: true,
    });
    // if the user selects nothing, the previous selection stays
    if (picked?.selectedEntry.length) this.set({ chosen: picked.selectedEntry.map(({ value }) => Number(value)) });
  });

  lineOf(partId: number) {
    return this.lines().find(({ part_id }) => part_id === partId);
  }
  typedOf(partId: number) {
    return this.draft().quantities[partId]?.typed;
  }
  remainingOf(partId: number): number {
    return round((this.lineOf(partId)?.left ?? 0) - toNumber(this.typedOf(partId)));
  }
  setQuantity(partId: number, typed: string, field: NumberFieldDirective): void {
    const line = this.lineOf(partId)!;
    field.refuse(quantityError(line, typed));
    const { quantities } = this.draft();
    this.set({ quantities: { ...quantities, [partId]: typeQuantity(line, typed, quantities[partId]) } });
  }

  /**
   * Asks for confirmation if the stock is lower than what is returned. Ignores parts with more than can still be returned, because the
   * backend refuses them anyway.
   */
  private async confirmShortStock(): Promise<boolean> {
    const lines = await this.loader.during(this.readLines());
    const returning = this.items().filter((item) =>
      lines.some(({ part_id, left }) => part_id === item.part_id && left >= item.purchase_quantity),
    );
    return this.shortStock.allows(returning.map(({ part_id, purchase_quantity }) => ({ part_id, quantity: -purchase_quantity })));
  }

  private readonly nextPage = this.page.params.screen ? 'InventoryNewPage' : undefined;
  returnParts = storeAndOpen(this.nextPage, async () => {
    const inputError = this.returned().flatMap(({ line }) => returnError(line, this.typedOf(line.part_id)) ?? [])[0];
    if (inputError) return this.util.presentToast(inputError);
    if (!(await this.confirmShortStock())) return;
    const { expense_id, garage_vendor_id } = this.expense()!;
    const details = { garage_id: this.garage.garage_id, purchase_order_id: this.purchaseOrderId };
    const note = { items: this.items(), ...details, vendor_id: garage_vendor_id!, expense_id: expense_id!, ...this.totals() };
    try {
      await this.backend.createReturnVendorMemo(note);
    } catch (error) {
      // a colleague has returned parts meanwhile
      if (wasRefused(error)) await this.loaded.reload({ keepRows: true });
      throw error;
    }
    this.isStored.set(true);
    void this.util.presentToast('Items returned successfully', 'done');
    this.page.forgetKept();
    return async () => (this.nextPage ? this.navigation.setRoot(this.nextPage) : this.page.close());
  });
}
