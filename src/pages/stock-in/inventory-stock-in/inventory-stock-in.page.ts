import { ChangeDetectionStrategy, Component, inject, Injectable } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { AmountComponent } from '#blocks/money/amount.component';
import type { DiscountKind } from '#rules/stock-in/discount';
import { partPicker } from '#pages/pickers/dialogs';
import type { PurchaseDraft } from '../purchase';
import { PurchaseExpensesComponent } from '../expenses/expenses.component';
import { SavePurchaseService } from '../save-purchase.service';
import { PaymentAndCommentsComponent } from '../inventory-stock-in-new/payment-and-comments.component';
import '../inventory-stock-in-new/icons';
import { InvoiceStepComponent } from '../inventory-stock-in-new/invoice-step.component';
import { PartsCardComponent } from '../inventory-stock-in-new/parts-card.component';
import { StockInState } from '../inventory-stock-in-new/stock-in.state';
import { PurchaseTotalComponent } from '../inventory-stock-in-new/total.component';
import { DiscountedRowComponent } from './discounted-row.component';

/** In the older form, a new purchase is paid and has no taxes by default. Selling prices aren't calculated from margins. */
@Injectable()
class OlderStockInState extends StockInState {
  protected override adapt(draft: PurchaseDraft) {
    return { ...draft, hasMargins: false };
  }
  override get isTaxedByDefault() {
    return false;
  }
  protected override emptyDraft() {
    return { ...super.emptyDraft(), isTaxed: this.isTaxedByDefault, isPaid: true };
  }
}

/** The older form, which shows the whole purchase on one page and has the vendor's discounts. */
@Component({
  imports: [
    AmountComponent,
    DiscountedRowComponent,
    HeaderComponent,
    InvoiceStepComponent,
    PartsCardComponent,
    PaymentAndCommentsComponent,
    FormsModule,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonItem,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
    IonToggle,
    PurchaseExpensesComponent,
    PurchaseTotalComponent,
  ],
  providers: [{ provide: StockInState, useClass: OlderStockInState }],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    ion-segment {
      margin: 0;
    }
  `,
  templateUrl: './inventory-stock-in.page.html',
})
export default class OlderStockInPage {
  private readonly navigation = inject(NavigationService);
  private readonly saving = inject(SavePurchaseService);
  private readonly util = inject(UtilService);
  readonly state = inject(StockInState);
  readonly purchase = this.state.purchase;
  readonly form = this.purchase.form;
  readonly partPicker = partPicker;
  readonly t = t;

  setTaxed = userAction(async (isTaxed: boolean) => {
    this.purchase.setTaxed(isTaxed);
    if (!isTaxed || (await this.state.taxes.get()).length) return;
    await this.util.alert('', 'Please define tax component.');
    this.purchase.setTaxed(false);
  });

  /** If the user switches discounts off, the prices stay reduced. */
  setDiscounts(discounts: DiscountKind | undefined): void {
    if (discounts === this.form().discounts) return;
    this.purchase.set({ discounts });
    for (const row of this.purchase.rows()) {
      if (!discounts) row.purchased.update(({ priceBefore: _before, discount: _discount, ...line }) => line);
      else if (row.purchased().discount) {
        const objection = row.setDiscount(discounts);
        if (objection) void this.util.presentToast(objection);
      }
    }
  }

  save = userAction(async () => {
    const { storedId, page } = this.state;
    const openExisting = ({ purchase_order_id: purchaseOrderId }: { purchase_order_id: number }) =>
      this.navigation.push('InventoryStockInPage', { purchaseOrderId, showWarning: true });
    if (!(await this.saving.store({ state: this.state, openExisting }))) return;
    this.state.finish();
    if (!storedId) return page.close();
    await this.navigation.setRoot(this.navigation.canAccess('Finance') ? 'Finance' : 'StokinListPage');
  });
}
