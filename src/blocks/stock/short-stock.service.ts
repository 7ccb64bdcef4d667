import { inject, Injectable } from '@angular/core';
import { LoaderService } from '#core/backend/loader';
import { UtilService } from '#core/messages/util';
import { StorageService } from '#core/session/session';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { shortages, type StockChange } from '#rules/stock/shortages';

/** Asks the user before the stock of a part drops below 0. */
@Injectable({ providedIn: 'root' })
export class ShortStockService {
  private readonly backend = inject(GarageInventoryService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);

  /** Whether there is enough stock for these changes, or the user wants to continue anyway. */
  async allows(changes: readonly StockChange[]): Promise<boolean> {
    const ids = [...new Set(changes.filter(({ quantity }) => quantity < 0).map(({ part_id }) => part_id))];
    if (!ids.length) return true;
    const { garage_id } = this.storage.garage;
    const entries = await this.loader.during(this.backend.getGarageStockInfo(garage_id, false, ids));
    const short = shortages(changes, entries);
    if (!short.length) return true;
    const shortage = short.map(({ name, remaining }) => `${name}: ${remaining}`).join(', ');
    return this.util.confirm('The stock would go below 0', shortage, 'Continue anyway');
  }
}
