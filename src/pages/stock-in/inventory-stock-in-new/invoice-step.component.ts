import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { garageToday } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { DayFieldComponent } from '#shared/day-field.component';
import { PicturesCardComponent } from '#blocks/files/pictures-card.component';
import { inverseRate } from '#rules/stock-in/pricing';
import { currencyPicker } from '#pages/finance/dialogs';
import { purchaseOrderPicker } from '#pages/purchasing/dialogs';
import { vendorPicker } from '#blocks/vendors/dialogs';
import { StockInState } from './stock-in.state';
import { UnfinishedInputComponent } from '#shared/unfinished-input.component';

/** Edits the vendor of a delivery and the data of the invoice, except its parts. */
@Component({
  selector: 'app-invoice-step',
  imports: [
    UnfinishedInputComponent,
    DayFieldComponent,
    FormsModule,
    IonButton,
    IonCard,
    IonIcon,
    IonInput,
    IonItem,
    IonToggle,
    PicturesCardComponent,
  ],
  templateUrl: './invoice-step.component.html',
})
export class InvoiceStepComponent {
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  readonly state = inject(StockInState);
  readonly purchase = this.state.purchase;
  readonly ownCurrency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly t = t;
  readonly inverseRate = inverseRate;

  /** Set by the older form, where a click on a purchase order chooses it. */
  readonly choosesAtOnce = input(false, { transform: booleanAttribute });
  readonly form = this.purchase.form;
  /** Whether the page was opened for a purchase order. */
  readonly isForOrder = !!this.state.page.params.purchaseOrder;
  get latest(): string {
    return `${garageToday(this.state.garage.time_zone)}T23:59`;
  }
  readonly hasPictures = computed(() => !!this.state.pictures.pictures().length);

  chooseVendor = userAction(async () => {
    const { vendor } = this.form();
    const loss = 'If you change the vendor, all parts entered are removed. Do you want to continue?';
    const hasLines = !!vendor && !!this.purchase.rows().length;
    if (hasLines && !(await this.util.confirm('Change vendor?', loss, 'Change vendor', 'Cancel', true))) return;
    const chosen = await this.dialogs.open(vendorPicker, { selectedVendor: vendor });
    if (chosen) this.purchase.setVendor(chosen);
  });

  chooseOrder = userAction(async () => {
    const order = await this.dialogs.open(purchaseOrderPicker, { atOnce: this.choosesAtOnce() });
    if (!order || (this.purchase.rows().length && !(await this.util.confirmLoss()))) return;
    const { lines, ...ordered } = await this.loader.during(this.state.purchaseFrom(order));
    this.purchase.set(ordered);
    this.purchase.setLines(lines);
  });

  dropOrder = userAction(async () => {
    const { purchase_order_id } = this.form().order!;
    this.purchase.dropOrder(await this.loader.during(this.state.linesOfOrder(purchase_order_id)), this.state.isTaxedByDefault);
  });

  setForeign(isForeign: boolean): void {
    if (isForeign === this.form().isForeign) return;
    this.purchase.set({ isForeign });
    if (isForeign && !this.form().conversionRate) void this.chooseCurrency();
  }
  chooseCurrency = userAction(async () => {
    const chosen = await this.dialogs.open(currencyPicker, { selectedCurrencyId: this.form().currency?.currency_id });
    if (chosen) this.purchase.set({ currency: chosen.selectedCurrency, conversionRate: chosen.currencyConversionRate });
    // without an exchange rate, no price could be entered
    else if (!this.form().conversionRate) this.purchase.set({ isForeign: false });
  });
}
