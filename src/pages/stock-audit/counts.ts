import { round } from '../../domain/money/rounding';
import type { StockAuditPart } from '../../backend/audits';

/** What was entered for a line and isn't known to be stored. */
export interface Count extends Omit<StockAuditPart, 'stock_master' | 'actual_stock' | 'stock_audit_id'> {
  /** As it was typed. Nothing takes back a stored count. */
  actual_stock: string;
  comment: string | null;
  /** It may be stored all the same: answers get lost. */
  wasSent?: true;
}
/** By part. */
export type Counts = Readonly<Record<number, Count>>;

export type Entry = Partial<Pick<Count, 'actual_stock' | 'comment'>>;

/** Null for nothing, and for what isn't a number yet ("-"). */
export function counted(typed: string | number | null): number | null {
  const number = Number(typed ?? '');
  return typed === null || typed === '' || Number.isNaN(number) ? null : number;
}

const isSame = (one: Pick<StockAuditPart, 'comment'> & { actual_stock: string | number | null }, other: typeof one) =>
  counted(one.actual_stock) === counted(other.actual_stock) && (one.comment || '') === (other.comment || '');

/**
 * Holds what was entered. Whoever takes it back before it was sent has counted nothing: somebody else may have counted the line
 * meanwhile.
 */
export function enter(counts: Counts, line: StockAuditPart, entry: Entry): Counts {
  const { stock_audit_part_map_id, part_id, current_stock, purchase_price, comment } = line;
  const former = counts[part_id] ?? { actual_stock: String(line.actual_stock ?? ''), comment };
  const count: Count = { ...former, ...entry, stock_audit_part_map_id, part_id, current_stock, purchase_price };
  const { [part_id]: _former, ...others } = counts;
  return !count.wasSent && isSame(count, line) ? others : { ...others, [part_id]: count };
}

export const markSent = (counts: Counts): Counts =>
  Object.fromEntries(Object.entries(counts).map(([part, count]) => [part, { ...count, wasSent: true }]));

/** Lets go of what was stored. What was entered while it was on its way stays. */
export const withoutStored = (counts: Counts, stored: readonly StockAuditPart[]): Counts => {
  const known = new Map(stored.map((line) => [line.part_id, line]));
  return Object.fromEntries(
    Object.entries(counts).filter(([, count]) => {
      const line = known.get(count.part_id);
      return !line || !isSame(count, line);
    }),
  );
};

export const linesToSend = (counts: Counts, stock_audit_id: number): StockAuditPart[] =>
  Object.values(counts).map(({ wasSent: _wasSent, actual_stock, ...count }) => ({
    ...count,
    stock_audit_id,
    actual_stock: counted(actual_stock),
    stock_master: null,
  }));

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
