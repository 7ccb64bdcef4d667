import { inject, Injectable, signal } from '@angular/core';
import { succeeds } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import type { StockMaster } from '#backend/stock';
import { InterBranchTransferService } from '#backend/transfers';

type Entry = Pick<StockMaster, 'part_id' | 'running_stock'>;

/** This branch's stock of the parts on the page. Parts whose stock couldn't be loaded are missing, and their quantities aren't checked. */
@Injectable()
export class OwnStock {
  private readonly backend = inject(InterBranchTransferService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly entries = signal<ReadonlyMap<number, number>>(new Map());
  readonly quantities = this.entries.asReadonly();

  add(entries: readonly Entry[]): void {
    const quantities = entries.flatMap(({ part_id, running_stock }) =>
      running_stock === undefined ? [] : [[part_id, running_stock] as const],
    );
    this.entries.update((before) => new Map([...before, ...quantities]));
  }

  async read(part_ids: readonly number[]): Promise<void> {
    if (!part_ids.length) return;
    await succeeds(
      this.backend.getStockMasterV2(this.garageId, { part_ids }).then((response) => this.add(response.stock_master_response_list)),
    );
  }
}
