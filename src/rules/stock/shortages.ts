import type { StockMaster } from '#backend/stock';
import { round } from '#rules/money/rounding';

/** A change of a part's stock. `quantity` is negative if parts leave the stock. */
export interface StockChange {
  part_id: number;
  quantity: number;
}

/** Parts whose stock would drop below 0, with the negative quantity that would be left. Parts without a stock entry are ignored. */
export function shortages(changes: readonly StockChange[], entries: readonly StockMaster[]): { name: string; remaining: number }[] {
  return entries.flatMap(({ part_id, part, running_stock = 0 }) => {
    const change = changes.reduce((sum, stockChange) => (stockChange.part_id === part_id ? sum + stockChange.quantity : sum), 0);
    const remaining = round(running_stock + change, 3);
    return round(change, 3) < 0 && remaining < 0 ? [{ name: part.part_display_name, remaining }] : [];
  });
}
