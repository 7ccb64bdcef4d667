import type { StockHistoryEntry } from '#backend/stock';

/** Movements after which the stock is what somebody counted. */
const COUNTS: readonly string[] = ['MANUAL', 'STOCK_AUDIT', 'CSV_UPLOAD'] satisfies StockHistoryEntry['modified_by_type'][];

export const isCorrection = ({ modified_by_type = '' }: { modified_by_type?: string }) => COUNTS.includes(modified_by_type);
