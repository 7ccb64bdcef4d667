import { round } from '#rules/money/rounding';
import type { StockAuditEntry, StockAuditPart } from '#backend/audits';

export interface Entry {
  /** The count as the user typed it. An empty string removes a stored count. */
  actual_stock?: string;
  comment?: string;
}
/**
 * What the user has entered for a line and may not be saved yet. Members that the user hasn't changed are missing, because a colleague may
 * have entered them.
 */
export interface Count extends Entry, Pick<StockAuditPart, 'stock_audit_part_map_id' | 'part_id' | 'purchase_price'> {
  /** The recorded stock at the time of the count, as far as this device knew it. */
  current_stock: number;
  /** The name of the part. */
  name?: string;
  /** The time of the count in ms, by the clock of this device. */
  counted_at?: number;
  /** The count was sent. It may be stored even if there was no response. */
  wasSent?: true;
}
/** By part id. */
export type Counts = Readonly<Record<number, Count>>;

/** Returns null for an empty text, and for one that isn't a number yet, such as "-". */
export function toCount(typed = ''): number | null {
  const number = Number(typed);
  return typed === '' || Number.isNaN(number) ? null : number;
}

/**
 * Adds an entry. A count is also added if it equals the previous one, since the stock may have changed meanwhile. If the user clears an
 * entry before it was sent, it is removed, since a colleague may have counted the line meanwhile.
 */
export function enter(counts: Counts, line: StockAuditPart, entry: Entry, now: number): Counts {
  const { stock_audit_part_map_id, part_id, purchase_price, current_stock, stock_master } = line;
  const isCount = entry.actual_stock !== undefined;
  const count: Count = {
    stock_audit_part_map_id,
    part_id,
    purchase_price,
    current_stock,
    name: stock_master?.part?.part_display_name,
    ...counts[part_id],
    ...entry,
    ...(isCount && { counted_at: now, current_stock: stock_master?.running_stock ?? current_stock }),
  };
  if (!count.wasSent) {
    if (toCount(count.actual_stock) === null && line.actual_stock === null) delete count.actual_stock;
    if ((count.comment ?? '') === (line.comment ?? '')) delete count.comment;
  }
  const { [part_id]: _previous, ...others } = counts;
  return count.actual_stock === undefined && count.comment === undefined ? others : { ...others, [part_id]: count };
}

export const markSent = (counts: Counts): Counts =>
  Object.fromEntries(Object.entries(counts).map(([part, count]) => [part, { ...count, wasSent: true }]));

/** Removes the counts that were saved, except those that the user has changed since they were sent. */
export const withoutStored = (counts: Counts, stored: Counts): Counts =>
  Object.fromEntries(
    Object.entries(counts).filter(([, { part_id, actual_stock, counted_at, comment }]) => {
      const sent = stored[part_id];
      return sent?.actual_stock !== actual_stock || sent?.counted_at !== counted_at || sent?.comment !== comment;
    }),
  );

export const linesToSend = (counts: Counts, stock_audit_id: number, now: number): StockAuditEntry[] =>
  Object.values(counts).map(({ wasSent: _wasSent, name: _name, actual_stock, counted_at = now, ...count }) => ({
    ...count,
    ...(actual_stock !== undefined && {
      actual_stock: toCount(actual_stock),
      counted_ago: Math.max(0, Math.round((now - counted_at) / 1000)),
    }),
    stock_audit_id,
    stock_master: null,
  }));

/** Lists the counts as text, for users who have to enter them again somewhere else. */
export const toText = (counts: Counts): string =>
  Object.values(counts)
    .map(({ name = '', actual_stock, comment }) => `${name}: ${[actual_stock, comment].filter(Boolean).join(', ')}`)
    .join('\n');

/** Adds or subtracts 1. The result is never negative, and a negative number that the user has typed isn't changed. */
export function step(typed: string, by: 1 | -1): string {
  const number = toCount(typed);
  if (by < 0 && !number) return typed;
  return (number ?? 0) < 0 ? typed : String(round(Math.max(0, (number ?? 0) + by), 4));
}

/** The difference between the count and the recorded stock, and its value. Positive if there is more than recorded. */
export function difference({ current_stock, purchase_price }: Pick<StockAuditPart, 'current_stock' | 'purchase_price'>, actual: number) {
  const stock = round(actual - current_stock, 4);
  return { stock, amount: round((actual - current_stock) * purchase_price) };
}
