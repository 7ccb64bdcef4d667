import { afterNextRender, ChangeDetectionStrategy, Component, computed, inject, Injector, input } from '@angular/core';
import { isWide } from '#core/screen/device';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { PartLineItem } from '#rules/orders/cart';
import { PartPicker } from './part-picker';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { AmountComponent } from '#blocks/money/amount.component';

const USUAL = { part: text('Part'), rack: text('Rack ID'), purchase: text('Purchase'), price: text('Price') };
const FOR_BUYING = {
  part: text('SKU/part name (stock qty.)'),
  rack: text('Rack ID'),
  purchase: text('Purchase price'),
  price: text('Selling price'),
};

/** The parts that a picker offers. */
@Component({
  selector: 'app-part-table',
  imports: [AmountComponent, NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './part-table.component.html',
  styles: `
    th {
      white-space: normal;
    }
  `,
})
export class PartTableComponent {
  readonly picker = inject(PartPicker);
  private readonly injector = inject(Injector);
  private readonly isWide = isWide();
  readonly t = t;

  /** Each row has a field for its quantity. */
  readonly hasQuantities = input(false);
  /** Buyers see the purchase price on a phone too. */
  readonly isForBuying = input(false);
  readonly headings = computed(() => (this.isForBuying() ? FOR_BUYING : USUAL));
  readonly hasPurchaseColumn = computed(() => this.isWide || (this.isForBuying() && this.picker.hasPurchasePrice()));
  /** Widths of all columns but the first: rack, purchase price, price, quantity, tick. */
  readonly columns = computed(() => {
    const prices = this.isWide ? '110px 120px 120px' : this.hasPurchaseColumn() ? '52px 76px 76px' : '62px 80px';
    return [prices, this.hasQuantities() ? '61px' : '', '46px'].join(' ');
  });

  /** The quantity of a part that isn't chosen yet: a press on it chooses the part and waits for the number. */
  async enterQuantity(row: PartLineItem, cell: HTMLElement): Promise<void> {
    await this.picker.turn(row);
    afterNextRender({ read: () => cell.querySelector('input')?.focus() }, { injector: this.injector });
  }
}
