import { text } from '#core/words/text';
import type { StockHistoryEntry } from '#backend/stock';
import type { OrderStatus } from '#backend/value-types';

type Cause = StockHistoryEntry['modified_by_type'];

interface WorkStatus {
  label: string;
  color: string;
  isLight?: true;
}

/** Statuses of orders whose parts may still be returned, or were returned. */
const OPEN: Partial<Record<OrderStatus, WorkStatus>> = {
  CREATED: { label: text('Created'), color: '#4169e1' },
  IN_PROGRESS: { label: text('In progress'), color: '#ffc125', isLight: true },
  VEHICLE_READY: { label: text('Vehicle ready'), color: 'rgb(255 165 0 / 85%)', isLight: true },
  CANCELLED: { label: text('Cancelled'), color: '#f53d3d' },
};

const CAUSES: Record<Cause, string> = {
  MANUAL: text('Manual'),
  SYSTEM: text('System'),
  STOCK_AUDIT: text('Stock audit'),
  INTERBRANCH_STOCK_TRANSFER: 'IBT',
  CSV_UPLOAD: text('CSV upload'),
  CREDIT_NOTE: text('Credit note'),
  ORDER_RETURN: text('Order return'),
};

/** The label of a movement that belongs to an open or cancelled order. Undefined for others. */
export const workStatus = ({ order_status }: StockHistoryEntry) => order_status && OPEN[order_status];

/** Whether parts have left or entered the stock. For a cancelled order, both have happened. */
export function flows({ order_status, stock_flow }: StockHistoryEntry): { out: boolean; in: boolean } {
  const isCancelled = order_status === 'CANCELLED';
  return { out: isCancelled || stock_flow === 'STOCK_OUT', in: isCancelled || stock_flow === 'STOCK_IN' };
}

/** Why the stock changed. The text isn't translated yet. */
export const causeOf = ({ modified_by_type }: StockHistoryEntry) => CAUSES[modified_by_type];
