import { round } from '#rules/money/rounding';
import type { StockAuditEntry, StockAuditPart } from '#backend/audits';

export interface Entry {
  /** The count as it was typed; "" takes back a stored one. */
  actual_stock?: string;
  comment?: string;
}
/** What was entered for a line and isn't known to be stored. What nobody touched is missing: somebody else may have entered it. */
export interface Count extends Entry, Pick<StockAuditPart, 'stock_audit_part_map_id' | 'part_id' | 'purchase_price'> {
  /** What the books said when it was counted, as far as this device knew. */
  current_stock: number;
  /** Of the part. */
  name?: string;
  /** When it was counted, in milliseconds of this device's clock. */
  counted_at?: number;
  /** The count was sent, and may be stored though no answer came. */
  wasSent?: true;
}
/** By part. */
export type Counts = Readonly<Record<number, Count>>;

/** Null for nothing, and for what isn't a number yet ("-"). */
export function counted(typed = ''): number | null {
  const number = Number(typed);
  return typed === '' || Number.isNaN(number) ? null : number;
}

/**
 * Holds what was entered, also a count that reads as the former one: the stock may have moved since. Whoever takes it back before it was
 * sent has entered nothing: somebody else may have counted the line meanwhile.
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
    if (counted(count.actual_stock) === null && line.actual_stock === null) delete count.actual_stock;
    if ((count.comment ?? '') === (line.comment ?? '')) delete count.comment;
  }
  const { [part_id]: _former, ...others } = counts;
  return count.actual_stock === undefined && count.comment === undefined ? others : { ...others, [part_id]: count };
}

export const markSent = (counts: Counts): Counts =>
  Object.fromEntries(Object.entries(counts).map(([part, count]) => [part, { ...count, wasSent: true }]));

/** Lets go of what was stored. What was entered while it was on its way stays. */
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
      actual_stock: counted(actual_stock),
      counted_ago: Math.max(0, Math.round((now - counted_at) / 1000)),
    }),
    stock_audit_id,
    stock_master: null,
  }));

/** The counts as a text, for whoever has to enter them elsewhere. */
export const listed = (counts: Counts): string =>
  Object.values(counts)
    .map(({ name = '', actual_stock, comment }) => `${name}: ${[actual_stock, comment].filter(Boolean).join(', ')}`)
    .join('\n');

/** One more or one less, never below nothing. What was typed below nothing is for its user to put right. */
export function step(typed: string, by: 1 | -1): string {
  const number = counted(typed);
  if (by < 0 && !number) return typed;
  return (number ?? 0) < 0 ? typed : String(round(Math.max(0, (number ?? 0) + by), 4));
}

/** What the shelf holds more (above 0) or less than the books, and what that is worth. */
export function difference({ current_stock, purchase_price }: Pick<StockAuditPart, 'current_stock' | 'purchase_price'>, actual: number) {
  const stock = round(actual - current_stock, 4);
  return { stock, amount: round((actual - current_stock) * purchase_price) };
}
