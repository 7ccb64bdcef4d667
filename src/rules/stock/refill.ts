import type { StockMaster } from '#backend/stock';
import { round } from '#rules/money/rounding';

/** How much is missing to the maximum stock. Undefined if no maximum is set or nothing is missing. */
export function refillOf({ capacity, running_stock = 0 }: Pick<StockMaster, 'capacity' | 'running_stock'>): number | undefined {
  const missing = (capacity ?? 0) - running_stock;
  return capacity && missing > 0 ? round(missing) : undefined;
}
