import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { MARGIN } from '#blocks/money/parse-number';
import { QuantityCellComponent } from '#blocks/money/quantity-cell.component';
import { formatAmount, formatExact, formatRate, toNumber, type Amount } from '#rules/money/rounding';
import { itemDescription } from '#pages/order-details/dialogs';
import { taxPicker } from '#blocks/tax/dialogs';
import { lineError, reviewError } from '../purchase-errors';
import type { PurchaseRow } from '../purchase-row';
import { StockInState } from './stock-in.state';

/** A part of the delivery, with its purchase price and selling price. There may be a hundred, so the browser draws only those in view. */
@Component({
  selector: 'app-part-row',
  imports: [IonIcon, NumberFieldDirective, QuantityCellComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-item' },
  templateUrl: './part-row.component.html',
  styleUrl: './part-row.component.css',
})
export class PartRowComponent {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly state = inject(StockInState);
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly MARGIN = MARGIN;
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly formatExact = formatExact;
  readonly formatRate = formatRate;

  readonly row = input.required<PurchaseRow>();
  readonly remove = output();

  readonly form = this.state.purchase.form;
  readonly terms = this.state.purchase.terms;
  readonly priceLabel = computed(() => (this.terms().isTaxed ? text('Purchase price (without tax)') : text('Purchase price')));
  readonly error = computed(() => (this.state.isChecked() ? reviewError(this.row().purchased(), this.terms()) : undefined));
  /** Whether the error is about the purchase tax. */
  readonly lacksTax = computed(() => !!this.error() && !lineError(this.row().purchased(), this.terms()));

  step(by: 1 | -1): void {
    const quantity = toNumber(this.row().purchased().quantity);
    if (by === 1) void this.confirmQuantity(quantity < 0 ? 1 : quantity + 1);
    else if (quantity > 1) this.row().setQuantity(quantity - 1);
  }
  type(quantity: Amount): void {
    this.row().setQuantity(quantity);
    if (this.row().isMoreThanOrdered(quantity)) void this.confirmQuantity(quantity, this.row().purchased().ordered);
  }
  /** Sets the quantity. If it is more than was ordered, asks for confirmation, because it may be a typing error. */
  private confirmQuantity = userAction(async (quantity: Amount, fallback: Amount = this.row().purchased().quantity) => {
    const row = this.row();
    if (row.isMoreThanOrdered(quantity)) {
      const isConfirmed = await this.util.confirm('Warning', 'Enter a quantity more than the defined quantity', 'Yes', 'No');
      if (!isConfirmed) return row.setQuantity(fallback);
      row.acceptAnyQuantity();
    }
    row.setQuantity(quantity);
  });

  choosePurchaseTax = userAction(async () => {
    const tax = await this.dialogs.open(taxPicker, { selectedTax: this.row().purchased().purchaseTax });
    if (tax) this.row().setPurchaseTax(tax);
  });
  chooseSellingTax = userAction(async () => {
    const tax = await this.dialogs.open(taxPicker, { selectedTax: this.row().purchased().sellingTax });
    if (tax) this.row().setSellingTax(tax);
  });

  openDescription = userAction(() => {
    const { part_id: partId, description } = this.row().purchased().part;
    return this.dialogs.open(itemDescription, { partId, description, allow_edit: false });
  });
}
