import { Injectable, signal } from '@angular/core';
import type { InventoryFilterData } from '#rules/stock/stock-filter';

/** The filter of the inventory. It is chosen on a separate page and applies until the inventory removes it. */
@Injectable({ providedIn: 'root' })
export class KeptFilterService {
  readonly filter = signal<InventoryFilterData | undefined>(undefined);
}
