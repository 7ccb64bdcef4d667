import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { AmountComponent } from '#blocks/money/amount.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { QuantityCellComponent } from '#blocks/money/quantity-cell.component';
import { formatRate, type Amount } from '#rules/money/rounding';
import {
  enteredPrice,
  enterPrice,
  grossPriceOf,
  hasTaxRate,
  nameOf,
  oneLess,
  oneMore,
  type PurchaseLine,
} from '#rules/purchasing/purchase-line';

/** A part of a purchase order, with quantity, price and tax. */
@Component({
  selector: 'app-purchase-line',
  imports: [AmountComponent, IonIcon, NumberFieldDirective, QuantityCellComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-item' },
  styleUrl: './purchase-line.component.css',
  templateUrl: './purchase-line.component.html',
})
export class PurchaseLineComponent {
  private readonly util = inject(UtilService);
  readonly t = t;
  readonly formatRate = formatRate;
  readonly hasTaxRate = hasTaxRate;
  readonly grossPriceOf = grossPriceOf;
  readonly oneLess = oneLess;
  readonly oneMore = oneMore;

  readonly line = input.required<PurchaseLine>();
  readonly hasTaxes = input(false);
  /** Whether there are buttons next to the quantity. */
  readonly hasSteps = input(false);
  readonly hasHistory = input(true);
  readonly mayChangePicture = input(true);
  readonly changed = output<PurchaseLine>();
  readonly choosePicture = output();
  readonly chooseTax = output();
  readonly showHistory = output();
  readonly remove = output();

  readonly name = computed(() => {
    const { part } = this.line();
    return [part.part_number && `(${part.part_number})`, nameOf(this.line()), part.unit && `(${part.unit})`].filter(Boolean).join(' ');
  });
  readonly price = computed(() => enteredPrice(this.line(), this.hasTaxes()));
  /** Whether the price can't be entered yet, because it is a price without tax and the tax isn't chosen. */
  readonly isLocked = computed(() => this.hasTaxes() && !hasTaxRate(this.line()));

  setQuantity(quantity: Amount): void {
    this.changed.emit({ ...this.line(), quantity });
  }
  setPrice(price: Amount): void {
    this.changed.emit(enterPrice(this.line(), price, this.hasTaxes()));
  }
  explainLock(): void {
    if (this.isLocked()) void this.util.presentToast('Please select tax');
  }
}
