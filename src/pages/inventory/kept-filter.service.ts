import { Injectable, signal } from '@angular/core';
import type { InventoryFilterData } from '#rules/stock/stock-filter';

/** What the inventory is narrowed by: chosen on a page of its own, and in force until the inventory drops it. */
@Injectable({ providedIn: 'root' })
export class KeptFilterService {
  readonly filter = signal<InventoryFilterData | undefined>(undefined);
}
