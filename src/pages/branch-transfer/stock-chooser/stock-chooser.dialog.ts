import { Component, inject, signal } from '@angular/core';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { reloadingList } from '#shared/paged-list';
import { InterBranchTransferService } from '#backend/transfers';
import type { BranchStock } from '#rules/transfers/request-lines';

export interface StockChooserParams {
  heading: string;
  /** The branch whose stock is listed. */
  garageId: number;
  chosen: readonly BranchStock[];
}

/** Chooses parts from a branch's stock. */
@Component({
  imports: [ListPickerComponent],
  template: `
    <app-list-picker
      key="part_id"
      label="part_id"
      multiple
      searchesBackend
      [heading]="t(page.params.heading!)"
      [hint]="t('Part name or number')"
      [minChars]="3"
      [emptyText]="t('No parts found')"
      [list]="stock"
      [isDisabled]="isOut"
      [(query)]="query"
      [(ticked)]="ticked"
      (confirm)="page.close([...ticked()])"
    >
      <ng-template #row let-entry>
        <span class="vm-fact">
          @if (entry.part.part_number; as number) {
            <small
              ><bdi>{{ number }}</bdi></small
            >
          }
          <bdi>{{ entry.part.part_name }}</bdi>
        </span>
        <span class="vm-end">({{ entry.running_stock ?? 0 }})</span>
      </ng-template>
    </app-list-picker>
  `,
})
export default class StockChooserDialog {
  private readonly backend = inject(InterBranchTransferService);
  readonly page = pageRef<StockChooserParams, BranchStock[]>();
  readonly t = t;

  readonly query = signal('');
  readonly ticked = signal<readonly BranchStock[]>(this.page.params.chosen ?? []);
  readonly stock = reloadingList<BranchStock, string>(
    this.query,
    async (page_number, search_string) => {
      const response = await this.backend.getStockMasterV2(this.page.params.garageId!, { page_number, search_string });
      return { rows: response.stock_master_response_list, last: response.last };
    },
    'part_id',
  );
  readonly isOut = ({ running_stock = 0 }: BranchStock) => running_stock <= 0;
}
