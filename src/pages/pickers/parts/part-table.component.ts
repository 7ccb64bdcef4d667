import { afterNextRender, ChangeDetectionStrategy, Component, computed, inject, Injector, input } from '@angular/core';
import { isWide } from '#core/screen/device';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { PartLineItem } from '#rules/orders/cart';
import { PartPicker } from './part-picker';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { AmountComponent } from '#blocks/money/amount.component';

const DEFAULT_HEADINGS = { part: text('Part'), rack: text('Rack ID'), purchase: text('Purchase'), price: text('Price') };
const PURCHASE_HEADINGS = {
  part: text('SKU/part name (stock qty.)'),
  rack: text('Rack ID'),
  purchase: text('Purchase price'),
  price: text('Selling price'),
};

/** The parts to choose from. */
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
  /** For purchases, the purchase price is also shown on a phone. */
  readonly isForBuying = input(false);
  readonly headings = computed(() => (this.isForBuying() ? PURCHASE_HEADINGS : DEFAULT_HEADINGS));
  readonly hasPurchaseColumn = computed(() => this.isWide || (this.isForBuying() && this.picker.hasPurchasePrice()));
  /** The widths of all columns but the first: rack, purchase price, price, quantity, checkbox. */
  readonly columns = computed(() => {
    const prices = this.isWide ? '110px 120px 120px' : this.hasPurchaseColumn() ? '52px 76px 76px' : '62px 80px';
    return [prices, this.hasQuantities() ? '61px' : '', '46px'].join(' ');
  });

  /** Called when the user taps the quantity of a part that isn't selected yet. Selects the part and focuses its quantity field. */
  async enterQuantity(row: PartLineItem, cell: HTMLElement): Promise<void> {
    await this.picker.toggle(row);
    afterNextRender({ read: () => cell.querySelector('input')?.focus() }, { injector: this.injector });
  }
}
