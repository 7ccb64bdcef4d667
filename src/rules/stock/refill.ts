import type { StockMaster } from '#backend/stock';
import { round } from '#rules/money/rounding';

/** What is missing to the most that should lie there. Nothing where no most is set, or enough lies there. */
export function refillOf({ capacity, running_stock = 0 }: Pick<StockMaster, 'capacity' | 'running_stock'>): number | undefined {
  const missing = (capacity ?? 0) - running_stock;
  return capacity && missing > 0 ? round(missing) : undefined;
}
