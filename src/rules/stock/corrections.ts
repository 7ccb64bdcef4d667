import type { StockHistoryEntry } from '#backend/stock';

/** The causes of stock changes where somebody has counted the stock. */
const COUNTS: readonly string[] = ['MANUAL', 'STOCK_AUDIT', 'CSV_UPLOAD'] satisfies StockHistoryEntry['modified_by_type'][];

export const isCorrection = ({ modified_by_type = '' }: { modified_by_type?: string }) => COUNTS.includes(modified_by_type);
