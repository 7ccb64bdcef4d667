import { Component, inject, signal } from '@angular/core';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { askedList } from '#shared/paged-list';
import { InterBranchTransferService } from '#backend/transfers';
import type { BranchStock } from '#rules/transfers/request-lines';

export interface StockChooserParams {
  heading: string;
  /** The branch whose stock is offered. */
  garageId: number;
  chosen: readonly BranchStock[];
}

/** Parts that a branch has in stock, any number of them. */
@Component({
  imports: [ListPickerComponent],
  template: `
    <app-list-picker
      key="part_id"
      label="part_id"
      multiple
      asked
      [heading]="t(page.params.heading!)"
      [hint]="t('Part name or number')"
      [least]="3"
      [emptyText]="t('No parts found')"
      [list]="stock"
      [isOff]="isOut"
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
  readonly stock = askedList<BranchStock, string>(
    this.query,
    async (page_number, search_string) => {
      const answer = await this.backend.getStockMasterV2(this.page.params.garageId!, { page_number, search_string });
      return { rows: answer.stock_master_response_list, last: answer.last };
    },
    'part_id',
  );
  readonly isOut = ({ running_stock = 0 }: BranchStock) => running_stock <= 0;
}
