import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import type { InventorySummary } from '#backend/stock';
import { AmountComponent } from '#blocks/money/amount.component';
import { formatExact } from '#rules/money/rounding';

/** Shows the totals of the stock, and how much of it is being used in current orders. */
@Component({
  selector: 'app-stock-totals',
  imports: [AmountComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    .vm-cells {
      --cols: 2;
    }
    /* the value has the longest figures */
    .vm-cells:has(> :nth-child(3)) {
      grid-template-columns: 2fr 3fr 4fr;
    }
  `,
  template: `
    @let total = of();
    <div class="vm-cells">
      <div class="vm-fact">
        <small>{{ t('Total parts') }}</small>
        <b dir="ltr">{{ formatExact(total.total_parts) }}</b>
      </div>
      <div class="vm-fact">
        <small>{{ t('Total stock') }}</small>
        <b dir="ltr">{{ formatExact(total.total_stock_quantity + total.total_non_invoiced_stock_quantity) }}</b>
        @if (isDetailed()) {
          <span class="vm-note"
            >{{ t('In stock') }}: <bdi>{{ formatExact(total.total_stock_quantity) }}</bdi></span
          >
          <span class="vm-note"
            >{{ t('In progress') }}: <bdi>{{ formatExact(total.total_non_invoiced_stock_quantity) }}</bdi></span
          >
        }
      </div>
      @if (canSeePrices) {
        <div class="vm-fact">
          <small>{{ t('Total stock value (with tax)') }}</small>
          <b><app-amount [of]="total.total_stock_value + total.total_non_invoiced_stock_price" /></b>
          @if (isDetailed()) {
            <span class="vm-note">{{ t('In stock') }}: <app-amount [of]="total.total_stock_value" /></span>
            <span class="vm-note">{{ t('In progress') }}: <app-amount [of]="total.total_non_invoiced_stock_price" /></span>
          }
        </div>
      }
    </div>
  `,
})
export class StockTotalsComponent {
  readonly of = input.required<InventorySummary>();
  readonly isDetailed = input(true);
  readonly canSeePrices = maySeePurchasePrices(inject(StorageService).get('GARAGE_USER_INFO'));
  readonly t = t;
  readonly formatExact = formatExact;
}
