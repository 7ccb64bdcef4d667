import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Columns } from '#shared/columns';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { CellDirective, TableComponent } from '#shared/table.component';
import type { PartRecord } from '#backend/catalogue';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { StockMaster } from '#backend/stock';
import { refillOf } from '#rules/stock/refill';
import './icons';

/** A part to order, with the quantity that refills its stock. */
export type PartToOrder = PartRecord & { quantity?: number };

/** Lists the parts that are running out, so that the user can select and order them. */
@Component({
  selector: 'app-stock-alerts',
  imports: [CellDirective, HeaderComponent, IonButton, IonContent, IonIcon, ListEndComponent, TableComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: ':host { display: contents }',
  template: `
    <app-header [headerTitle]="t('Inventory alerts')">
      @if (list.rows().length) {
        <ion-button fill="outline" (click)="order.emit(parts())" [disabled]="isOrdering()">
          <ion-icon slot="start" name="add" />
          <span class="vm-pair">
            {{ t('Purchase order') }}
            @if (ticked().length) {
              <span class="vm-chip">{{ ticked().length }}</span>
            }
          </span>
        </ion-button>
      }
    </app-header>
    <ion-content>
      @if (ticksAll() && list.rows().length) {
        <button class="vm-pick" role="checkbox" [attr.aria-checked]="isAllTicked()" (click)="toggleAll()">
          <i class="vm-check"></i>{{ t('Select all') }}
        </button>
      }
      <app-table class="vm-close" key="stock_master_id" widths="90px 110px 110px 110px" [rows]="list.rows()" [columns]="columns">
        <ng-template [cell]="columns.name" let-entry>
          <button class="vm-cover" role="checkbox" [attr.aria-checked]="ids().has(entry.stock_master_id)" (click)="toggle(entry)">
            <i class="vm-check"></i><bdi>{{ entry.part.part_display_name }}</bdi>
          </button>
        </ng-template>
      </app-table>
      <app-list-end [list]="list" emptyIcon="bell" [emptyText]="t('No parts are running out')">
        {{ t('Parts are shown here when their stock is below their minimum.') }}
      </app-list-end>
    </ion-content>
  `,
})
export class StockAlertsComponent {
  private readonly backend = inject(GarageInventoryService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly t = t;

  /** Whether the user can select all parts at once. */
  readonly ticksAll = input(false);
  readonly isOrdering = input(false);
  readonly order = output<PartToOrder[]>();

  readonly list = singlePageList(() => this.backend.getGarageStockInfo(this.garageId, true));
  readonly columns = {
    name: { label: text('Part number, name'), value: ({ part }) => part.part_display_name },
    stock: { label: text('Stock'), value: ({ running_stock }) => running_stock, numeric: true },
    least: { label: text('Min stock'), value: ({ alert_threshold }) => alert_threshold, numeric: true },
    most: { label: text('Max stock'), value: ({ capacity }) => capacity, numeric: true },
    refill: { label: text('Order qty'), value: refillOf, numeric: true },
  } satisfies Columns<StockMaster>;

  /** In the order in which the user selected them. The purchase order lists them in the same order. */
  readonly ticked = signal<readonly StockMaster[]>([]);
  readonly ids = computed(() => new Set(this.ticked().map(({ stock_master_id }) => stock_master_id)));
  readonly isAllTicked = computed(() => this.ticked().length === this.list.rows().length);
  readonly parts = computed(() => this.ticked().map((entry): PartToOrder => ({ ...entry.part, quantity: refillOf(entry) })));

  constructor() {
    void this.list.reload();
  }

  toggle(entry: StockMaster): void {
    const others = this.ticked().filter(({ stock_master_id }) => stock_master_id !== entry.stock_master_id);
    this.ticked.set(this.ids().has(entry.stock_master_id) ? others : [...others, entry]);
  }

  toggleAll(): void {
    this.ticked.set(this.isAllTicked() ? [] : this.list.rows());
  }
}
