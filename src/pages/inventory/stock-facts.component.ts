import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { PartRecord } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import { AmountComponent } from '#blocks/money/amount.component';
import { type Amount, formatExact } from '#rules/money/rounding';
import { netPrice } from '#rules/stock/stock-form';

/** The stock of a part, as it is stored or as it is being entered. */
export interface StockFigures {
  rack_id?: string;
  running_stock?: Amount;
  alert_threshold?: Amount;
  capacity?: Amount;
}
interface Fact {
  label: string;
  /** 0 is shown. */
  value?: Amount;
  /** 0 means unknown and isn't shown. */
  price?: number;
  /** Whether an unknown value is left empty instead of showing "-". */
  isBlank?: true;
  /** Whether the value is a name, which can be long and is loaded later. It has a line of its own from the start, so that nothing moves. */
  isName?: true;
}

/** Shows the data of a part in stock. */
@Component({
  selector: 'app-stock-facts',
  imports: [AmountComponent, IonCard],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-card>
      <ng-content />
      <div class="vm-entry vm-cols">
        @for (column of [facts(), prices()]; track $index) {
          <dl>
            @for (fact of column; track $index) {
              <div [class.named]="fact.isName">
                <dt class="vm-label">
                  {{ t(fact.label) }}
                </dt>
                <dd [title]="fact.isName ? (fact.value ?? '') : ''">
                  @if (fact.price) {
                    <app-amount as="rate" [of]="fact.price" />
                  } @else {
                    <bdi>{{
                      fact.value === undefined || fact.value === null || fact.value === '' ? (fact.isBlank ? '' : '-') : fact.value
                    }}</bdi>
                  }
                </dd>
              </div>
            }
          </dl>
        }
      </div>
    </ion-card>
  `,
  styles: `
    dl {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      align-content: start;
      gap: 6px;
      margin: 0;
    }
    /* each line has its own layout, so that a long value doesn't wrap the labels of other lines */
    dl > div {
      display: flex;
      justify-content: space-between;
      gap: 8px;
    }
    dd {
      margin: 0;
      font-weight: 500;
      text-align: end;
      overflow-wrap: anywhere;
    }
    dl > .named {
      display: block;
    }
    .named > dd {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class StockFactsComponent {
  private readonly storage = inject(StorageService);
  readonly t = t;

  readonly part = input.required<PartRecord>();
  readonly stock = input.required<StockFigures>();
  readonly vendor = input<string>();
  /** Undefined until they are loaded. */
  readonly taxes = input.required<readonly TaxCategory[] | undefined>();

  private readonly isTaxed = !!this.storage.get('GARAGE_INFO')?.is_tax_applicable;
  private readonly canSeePrices = maySeePurchasePrices(this.storage.get('GARAGE_USER_INFO'));

  readonly facts = computed((): Fact[] => {
    const { type, part_number, sku, unit, size, pattern } = this.part();
    const { rack_id, running_stock, alert_threshold, capacity } = this.stock();
    return [
      { label: text('Part type'), value: type && t(type), isBlank: true },
      { label: text('Part number'), value: part_number },
      { label: text('Rack ID'), value: rack_id },
      { label: text('Current stock'), value: running_stock },
      { label: text('Minimum stock'), value: alert_threshold },
      { label: text('Maximum stock'), value: capacity },
      { label: text('SKU'), value: sku },
      { label: text('Unit'), value: unit },
      ...(type === 'TYRE'
        ? [
            { label: text('Tyre size'), value: size },
            { label: text('Pattern'), value: pattern },
          ]
        : []),
      { label: text('Preferred vendor'), value: this.vendor(), isName: true },
    ];
  });

  readonly prices = computed((): Fact[] => {
    const { type, purchase_price, average_purchase_price, mrp, manufacturing_year, expire_year } = this.part();
    const [sales, purchase] = [this.rateOf(this.part().tax_category_id), this.rateOf(this.part().purchase_tax_category_id)];
    /** Returns undefined until the taxes are loaded. */
    const net = (price: number | undefined) => (this.taxes() ? netPrice(price, purchase ?? 0) : undefined);
    return [
      ...(this.canSeePrices
        ? [
            { label: text('Purchase price (without tax)'), price: net(purchase_price) },
            { label: text('Purchase tax'), value: purchase && formatExact(purchase) },
            { label: text('Purchase price (with tax)'), price: this.isTaxed ? purchase_price : undefined },
            { label: text('Average purchase price'), price: net(average_purchase_price) },
          ]
        : []),
      { label: text('Selling price'), price: mrp, isBlank: true },
      { label: text('Sales tax'), value: sales && formatExact(sales) },
      ...(type === 'TYRE'
        ? [
            { label: text('Manufacturing year'), value: manufacturing_year },
            { label: text('Expiry year'), value: expire_year },
          ]
        : []),
    ];
  });

  /** Returns undefined without a tax, and for a tax of 0 %. */
  private rateOf(id: number | undefined): number | undefined {
    return this.taxes()?.find(({ tax_category_id }) => tax_category_id === id)?.total_value || undefined;
  }
}
