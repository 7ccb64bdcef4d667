import { ChangeDetectionStrategy, Component, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { AmountComponent } from '#blocks/money/amount.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { formatAmount, formatExact, formatRate, round, toNumber, type Amount } from '#rules/money/rounding';
import { type DiscountedPurchase, withForeignPriceBefore } from '#rules/stock-in/discount';
import { itemDescription } from '#pages/order-details/dialogs';
import { taxPicker } from '#blocks/tax/dialogs';
import type { PurchaseRow } from '../purchase-row';
import { StockInState } from '../inventory-stock-in-new/stock-in.state';

/** A part of the delivery, with the same tax for purchase and sale, and with the vendor's discount. */
@Component({
  selector: 'app-discounted-row',
  imports: [AmountComponent, IonIcon, NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-item' },
  templateUrl: './discounted-row.component.html',
  styles: `
    :host {
      display: block;
      content-visibility: auto;
      contain-intrinsic-height: auto 170px;
    }
    h2 > button {
      display: flex;
      flex-wrap: wrap;
      gap: 0 4px;
      text-align: start;
    }
    /* each row of cells is filled, however many there are */
    .vm-cells {
      display: flex;
      flex-wrap: wrap;
    }
    .vm-cells > * {
      flex: 1 1 30%;
    }
  `,
})
export class DiscountedRowComponent {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly purchase = inject(StockInState).purchase;
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly formatExact = formatExact;
  readonly formatRate = formatRate;

  readonly row = input.required<PurchaseRow>();
  readonly form = this.purchase.form;
  readonly terms = this.purchase.terms;

  remove(): void {
    this.purchase.remove(this.row());
  }

  /** The price before the discount in the vendor's currency, while the user is typing it. */
  private readonly typedBefore = signal<{ price: Amount; priceBefore: Amount } | undefined>(undefined);
  foreignBefore(): Amount {
    const [typed, before] = [this.typedBefore(), this.row().purchased().priceBefore ?? this.row().price()];
    return typed?.priceBefore === before ? typed!.price : round(toNumber(before) * (this.terms().conversionRate ?? 0), 4);
  }
  setForeignBefore(price: Amount): void {
    const { priceBefore = this.row().price() } = withForeignPriceBefore(this.row().purchased(), price, this.terms());
    this.typedBefore.set({ price, priceBefore });
    this.discount({ priceBefore });
  }
  discount(typed: Pick<DiscountedPurchase, 'priceBefore' | 'discount'>): void {
    const objection = this.row().setDiscount(this.form().discounts, typed);
    if (objection) void this.util.presentToast(objection);
  }

  chooseTax = userAction(async () => {
    const tax = await this.dialogs.open(taxPicker, { selectedTax: this.row().purchased().purchaseTax });
    if (!tax) return;
    this.row().setPurchaseTax(tax);
    this.row().setSellingTax(tax);
  });

  openDescription = userAction(() => {
    const { part_id: partId, description } = this.row().purchased().part;
    return this.dialogs.open(itemDescription, { partId, description, allow_edit: false });
  });
}
