import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { LoaderService } from '#core/backend/loader';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { mayOpen, maySeePurchasePrices, VENDOR_RETURNERS } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { expenseHeadText } from '#blocks/expenses/expense-head';
import { AmountComponent } from '#blocks/money/amount.component';
import { round } from '#rules/money/rounding';
import '../icons';

/** Shows what was received with a purchase order, at the prices of that time. */
@Component({
  imports: [AmountComponent, HeaderComponent, IonButton, IonCard, IonContent, IonIcon, ListEndComponent],
  styles: `
    .sum {
      width: 100%;
      padding-inline-end: 12px;
      background: none;
      text-align: start;
    }
    .vm-table :is(th, td):last-child {
      padding-inline-end: 12px;
    }
  `,
  templateUrl: './stock-purchase-history.page.html',
})
export default class StockPurchaseHistoryPage {
  private readonly backend = inject(GarageInventoryService);
  private readonly navigation = inject(NavigationService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly page = pageRef<PageParams['StockPurchaseHistoryPage']>();
  private readonly storage = inject(StorageService);
  readonly garage = this.storage.garage;
  private readonly user = this.storage.get('GARAGE_USER_INFO');
  readonly canSeePrices = maySeePurchasePrices(this.user);
  /** Memos contain purchase prices, so only users who may see these or write memos can open them. */
  readonly hasMemos = this.canSeePrices || mayOpen(this.user, VENDOR_RETURNERS);
  readonly t = t;
  readonly shownHead = expenseHeadText;
  readonly localTime = localTime;

  private readonly id = this.page.params.purchaseOrderData!.purchase_order_id;
  readonly purchase = singlePageList(async () => {
    const [order, { stock_purchases, expenses }, taxes] = await Promise.all([
      this.backend.getPurchaseOrderById(this.id),
      this.backend.getStockInExpenseByPurchaseOrderId(this.id),
      this.backend.getGarageTaxCategories(),
    ]);
    const masters = stock_purchases.length ? await this.backend.getPartsByIds([...new Set(stock_purchases.map((row) => row.part_id))]) : [];
    const parts = new Map(masters.map((part) => [part.part_id, part]));
    const rates = new Map(taxes.map(({ tax_category_id, total_value }) => [tax_category_id, total_value]));
    const lines = stock_purchases.map(({ stock_purchase_id: id, part_id, purchase_quantity: quantity, purchase_price }) => ({
      id,
      part_id,
      name: parts.get(part_id)?.part_name,
      number: parts.get(part_id)?.part_number,
      quantity,
      amount: round(quantity * purchase_price),
    }));
    return [{ order, lines, expenses: expenses.map((expense) => ({ ...expense, rate: rates.get(expense.tax_category_id ?? 0) })) }];
  });
  readonly shown = computed(() => this.purchase.rows()[0]);
  readonly subTotal = computed(() => round((this.shown()?.lines ?? []).reduce((sum, { amount }) => sum + amount, 0)));
  readonly expenseTotal = computed(() => round((this.shown()?.expenses ?? []).reduce((sum, { amount }) => sum + amount, 0)));
  readonly isExpanded = signal(false);

  ionViewWillEnter(): void {
    void this.purchase.reload({ keepRows: true });
  }

  /** A purchase can't be edited after parts of it were returned to the vendor, because the return refers to the stored lines. */
  edit = userAction(async () => {
    const notes = await this.loader.during(this.backend.getVendorCreditNote(this.garage.garage_id, { purchase_order_id: this.id }));
    const returned = new Set(notes.content.flatMap(({ items }) => items.map(({ part_id }) => part_id)));
    if (this.shown()?.lines.some(({ part_id }) => returned.has(part_id)))
      return this.util.presentToast("A vendor memo already exists for this part, so the stock-in can't be edited");
    await this.navigation.push('InventoryStockInNewPage', { purchaseOrderId: this.id });
  });

  showMemos = userAction(() =>
    this.navigation.push('ExpenseVendorMemoPage', {
      purchase_order_id: this.id,
      expense_data: this.shown()?.expenses ?? [],
      isStockHistory: true,
    }),
  );
}
