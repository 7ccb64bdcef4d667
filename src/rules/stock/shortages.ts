import type { StockMaster } from '#backend/stock';
import { round } from '#rules/money/rounding';

/** Pieces of a part that come, or go below 0. */
export interface StockChange {
  part_id: number;
  quantity: number;
}

/** Parts of which more goes than lies there, with what would be left: less than 0. What the garage keeps no stock of can't run short. */
export function shortages(changes: readonly StockChange[], entries: readonly StockMaster[]): { name: string; left: number }[] {
  return entries.flatMap(({ part_id, part, running_stock = 0 }) => {
    const change = changes.reduce((sum, stockChange) => (stockChange.part_id === part_id ? sum + stockChange.quantity : sum), 0);
    const left = round(running_stock + change, 3);
    return round(change, 3) < 0 && left < 0 ? [{ name: part.part_display_name, left }] : [];
  });
}
