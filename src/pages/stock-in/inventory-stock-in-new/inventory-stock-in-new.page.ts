import { afterNextRender, ChangeDetectionStrategy, Component, ElementRef, inject, Injector, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { userAction } from '#core/backend/busy';
import { Leaving } from '#core/pages/leaving';
import { NavigationService } from '#core/pages/navigation';
import { storeAndOpen } from '#core/pages/store-and-open';
import { ignoreSecondTap } from '#core/screen/second-tap';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import type { StockPurchase } from '#backend/stock-in';
import { expenseError } from '#rules/stock-in/expenses';
import { lineError, reviewError } from '../purchase-errors';
import { SavePurchaseService } from '../save-purchase.service';
import './icons';
import { InvoiceStepComponent } from './invoice-step.component';
import { PartsStepComponent } from './parts-step.component';
import { ReviewStepComponent } from './review-step.component';
import { StockInState, type Step } from './stock-in.state';
import { PurchaseTotalComponent } from './total.component';

const STEPS: readonly { id: Step; title: string }[] = [
  { id: 'invoice', title: text('Vendor invoice') },
  { id: 'parts', title: text('Parts') },
  { id: 'review', title: text('Review (step)') },
];

/** Adds a delivery to the stock, or corrects a stored one. */
@Component({
  imports: [
    HeaderComponent,
    InvoiceStepComponent,
    PartsStepComponent,
    PurchaseTotalComponent,
    ReviewStepComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonSpinner,
  ],
  providers: [StockInState],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    li > button {
      width: 100%;
      min-height: 32px;
      padding: 0;
      background: none;
      font: inherit;
      color: inherit;
      text-align: start;
    }
    /* fits next to a total with seven digits */
    ion-footer ion-button + ion-button {
      min-width: 128px;
    }
    ion-footer .back {
      min-width: 48px;
    }
  `,
  templateUrl: './inventory-stock-in-new.page.html',
})
export default class StockInFormPage {
  private readonly navigation = inject(NavigationService);
  private readonly leaving = inject(Leaving);
  private readonly saving = inject(SavePurchaseService);
  private readonly util = inject(UtilService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly content = viewChild.required(IonContent);
  readonly state = inject(StockInState);
  readonly purchase = this.state.purchase;
  readonly steps = STEPS;
  readonly t = t;

  /** The index of the current step, so that steps can be compared. */
  readonly stepIndex = () => STEPS.findIndex(({ id }) => id === this.state.step());

  go = userAction(async (step: Step) => {
    if (!this.state.isReady()) return;
    if (step === 'review' && !(await this.checkLines())) return;
    // the second click of a double click would hit a button of the next step
    ignoreSecondTap();
    this.state.step.set(step);
    void this.content().scrollToTop();
  });

  /** Expenses can still be completed in the next step. Lines can't, because the totals would be wrong. */
  private async checkLines(): Promise<boolean> {
    const { rows, terms, form } = this.purchase;
    const error = expenseError(form().expenses, terms().isTaxed);
    if (error) void this.util.presentToast(error);
    const lineErrors = rows().map(({ purchased }) => reviewError(purchased(), terms()));
    const first = lineErrors.find(Boolean);
    if (!first) return true;
    this.showErrors();
    await this.util.presentToast(first);
    return false;
  }
  private showErrors(): void {
    this.state.isChecked.set(true);
    this.state.step.set('parts');
    const show = () => this.host.querySelector('.vm-error')?.scrollIntoView({ block: 'center' });
    afterNextRender({ read: show }, { injector: this.injector });
  }

  save = storeAndOpen(this.nextPage(), async () => {
    const { purchase, page } = this.state;
    const openExisting = (row: StockPurchase) => this.openExisting(row);
    if (await this.saving.store({ state: this.state, openExisting })) {
      this.state.finish();
      const next = this.nextPage();
      return async () => (next ? this.navigation.setRoot(next) : page.close());
    }
    if (purchase.rows().some(({ purchased }) => lineError(purchased(), purchase.terms()))) this.showErrors();
    return undefined;
  });

  /** The page to open after saving. Undefined if the user returns to the previous page. */
  private nextPage() {
    const { storedId, page } = this.state;
    if (storedId) return page.params.accountStockinEdit ? 'Finance' : 'StokinListPage';
    return page.params.purchaseOrder && 'InventoryNewPage';
  }

  private openExisting(purchaseOrderData: StockPurchase): void {
    const { purchase_order_id: po_id, purchase_reference_number: ref_no } = purchaseOrderData;
    void this.navigation.push('StockPurchaseHistoryPage', { purchaseOrderData, po_id, ref_no });
  }

  readonly back = userAction(async () => {
    const { storedId, isTouched, page } = this.state;
    // the next visit offers an unsaved delivery again, but not a correction; after a save without a response, the app asks anyway
    const wouldLose = storedId && isTouched() && !this.leaving.question;
    if (!wouldLose || (await this.util.confirmLoss())) page.close();
  });

  more = userAction(() =>
    this.util.showActions(
      'Select option',
      [{ text: text('Stock purchase history'), icon: 'history', run: () => this.navigation.push('StokinListPage') }],
      'Cancel',
    ),
  );
}
