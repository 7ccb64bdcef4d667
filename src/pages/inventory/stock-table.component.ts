import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import type { ColumnOrder } from '#shared/columns';
import { CellDirective, RowEndDirective, TableComponent } from '#shared/table.component';
import type { StockFilter, StockMaster } from '#backend/stock';
import { AmountComponent } from '#blocks/money/amount.component';
import './icons';
import type { StockOrder } from './inventory-sort/inventory-sort.dialog';
import type { StockColumns } from './stock-columns';

/** Lists the parts in stock. */
@Component({
  selector: 'app-stock-table',
  imports: [AmountComponent, CellDirective, RowEndDirective, TableComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: ':host { display: contents }',
  template: `
    <app-table
      class="vm-close"
      key="stock_master_id"
      [rows]="rows()"
      [columns]="columns()"
      [widths]="widths()"
      [open]="openRow"
      [order]="order()"
      (orderChange)="sort.emit({ inventory_sort_by: 'INVENTORY_COUNT', descending: $event!.descending })"
    >
      <ng-template [cell]="columns().name" let-entry>
        <span class="vm-bar">
          @if (hasSku() && entry.part.sku) {
            <span class="vm-label">({{ entry.part.sku }})</span>
          }
          <bdi>{{ entry.part.part_display_name }}</bdi>
          @if (entry.part.part_manufacturer?.manufacturer_name; as maker) {
            <span class="vm-chip"
              ><bdi>{{ maker }}</bdi></span
            >
          }
        </span>
      </ng-template>
      @if (columns().price; as price) {
        <ng-template [cell]="price" let-entry><app-amount [of]="price.value(entry)" /></ng-template>
      }
      <ng-template [cell]="columns().sales" let-entry><app-amount [of]="entry.part.mrp" /></ng-template>
      @if (showsBranches) {
        <ng-template [rowEnd]="columns()" let-entry>
          <button class="vm-tap" [attr.aria-label]="t('Stock in branches')" (click)="showBranches(entry)">
            <i class="vm-icon" style="--i: var(--i-eye)"></i>
          </button>
        </ng-template>
      }
    </app-table>
  `,
})
export class StockTableComponent {
  private readonly navigation = inject(NavigationService);
  readonly t = t;

  readonly rows = input.required<readonly StockMaster[]>();
  readonly columns = input.required<StockColumns>();
  readonly hasSku = input(false);
  /** The filter with which the rows were requested. */
  readonly filter = input.required<StockFilter>();
  readonly sort = output<StockOrder>();
  readonly order = computed((): ColumnOrder | undefined => {
    const { inventory_sort_by, descending = false } = this.filter();
    return inventory_sort_by === 'INVENTORY_COUNT' ? { by: 'stock', descending } : undefined;
  });
  readonly open = output<StockMaster>();
  readonly openRow = (entry: StockMaster) => this.open.emit(entry);

  readonly showsBranches = !!inject(StorageService).get('GARAGE_INFO')?.group_id;
  readonly widths = computed(() => `90px ${this.columns().price ? '230px ' : ''}130px 110px${this.showsBranches ? ' 64px' : ''}`);
  showBranches = userAction(({ part_id }: StockMaster) => {
    const inventory = this.navigation.isAt('InventoryPage') ? 'InventoryPage' : 'InventoryNewPage';
    return this.navigation.push('ViewBranchStocksPage', { part_id, inventory });
  });
}
