import type { Versioned } from '#core/backend/changed-meanwhile';
import type { PartRecord } from '#backend/catalogue';
import type { StockMaster } from '#backend/stock';
import type { StockInRequest, StoredStockInRequest } from '#backend/transfers';
import type { TransferStatus } from '#backend/value-types';
import { type Amount, toNumber } from '#rules/money/rounding';

/** A part and its stock in a branch. */
export type BranchStock = Pick<StockMaster, 'part_id' | 'part' | 'running_stock'>;

/** A part that a branch requests from another one. */
export interface RequestLine {
  /** The part's id in the sending branch. Parts are identified by it, because names aren't unique and each branch has its own ids. */
  partId: number;
  /** For stored lines, the part as it is in the requesting branch. For new lines, as it is in the sending branch. */
  part: PartRecord;
  quantity: Amount;
  /** The id of a stored line. */
  mapId?: number;
  received?: number | null;
  /** The part has left the other branch, but isn't in stock here yet. */
  isArriving?: boolean;
  rack?: string;
}

/** `part` must be from the sending branch. */
export const newLine = (part: PartRecord, quantity: Amount): RequestLine => ({ partId: part.part_id, part, quantity });

export const stockFor = <T extends BranchStock>({ partId }: RequestLine, stock: readonly T[]): T | undefined =>
  stock.find(({ part_id }) => part_id === partId);

export const linesOf = ({ parts_list }: Pick<StoredStockInRequest, 'parts_list'>): RequestLine[] =>
  parts_list.map((line) => ({
    partId: line.part_id,
    part: line.part,
    quantity: line.requested_quantity,
    mapId: line.parts_stock_in_request_map_id,
    received: line.received_quantity,
    isArriving: !!line.received_quantity && !line.is_received,
    rack: line.rack_id ?? line.part.rack_id,
  }));

/**
 * Applies the selection from the dialog. `before` contains the parts that the dialog showed as selected. Lines that it didn't show, and
 * typed quantities, stay.
 */
export function withChosen(lines: readonly RequestLine[], before: readonly BranchStock[], chosen: readonly BranchStock[]): RequestLine[] {
  const kept = lines.filter((line) => !stockFor(line, before) || stockFor(line, chosen));
  const added = chosen.filter(({ part_id }) => !kept.some(({ partId }) => partId === part_id));
  return [...kept, ...added.map(({ part }) => newLine(part, ''))];
}

/** Adds a line for the part, or changes the quantity of its existing line. */
export function withPart(lines: readonly RequestLine[], part: PartRecord, quantity: Amount): RequestLine[] {
  const index = lines.findIndex(({ partId }) => partId === part.part_id);
  return index < 0 ? [...lines, newLine(part, quantity)] : lines.with(index, { ...lines[index]!, quantity });
}
export const quantityOf = (lines: readonly RequestLine[], part: PartRecord): Amount =>
  lines.find(({ partId }) => partId === part.part_id)?.quantity;

const lineOf = (lines: readonly RequestLine[], { partId }: RequestLine) => lines.find((line) => line.partId === partId);

/**
 * Merges the user's changes of a draft with those that a colleague has stored. `before` is the version that the user started from, and
 * `after` is stored now. If both have changed a quantity, the user's one counts.
 */
export function mergeLines(changed: readonly RequestLine[], before: readonly RequestLine[], after: readonly RequestLine[]): RequestLine[] {
  const kept = changed.flatMap((line) => {
    const [previous, stored] = [lineOf(before, line), lineOf(after, line)];
    const isChanged = !previous || toNumber(previous.quantity) !== toNumber(line.quantity);
    if (!stored) return isChanged ? { partId: line.partId, part: line.part, quantity: line.quantity } : [];
    return isChanged && toNumber(stored.quantity) !== toNumber(line.quantity) ? { ...stored, quantity: line.quantity } : stored;
  });
  return [...kept, ...after.filter((line) => !lineOf(before, line) && !lineOf(changed, line))];
}
export const isSameRequest = (some: readonly RequestLine[], others: readonly RequestLine[]): boolean =>
  some.length === others.length && some.every((line) => toNumber(line.quantity) === toNumber(lineOf(others, line)?.quantity));

export const isComplete = (lines: readonly RequestLine[]): boolean =>
  lines.length > 0 && lines.every(({ quantity }) => toNumber(quantity) > 0);

/** Whether more is requested than the branch has, as far as its stock is known. */
export const exceedsStock = (lines: readonly RequestLine[], stock: readonly BranchStock[]): boolean =>
  lines.some((line) => toNumber(line.quantity) > (stockFor(line, stock)?.running_stock ?? Infinity));

/** `latest` is the stored version of the request. */
export function requestFor(
  to_garage_id: number,
  status: TransferStatus,
  lines: readonly RequestLine[],
  latest?: Versioned,
): StockInRequest {
  const parts_list = lines.map(({ partId, quantity, mapId, received, rack }) => ({
    part_id: partId,
    requested_quantity: toNumber(quantity),
    ...(mapId && { parts_stock_in_request_map_id: mapId }),
    ...(received && { received_quantity: received }),
    ...(rack?.trim() && { rack_id: rack.trim() }),
  }));
  return { to_garage_id, status, comment: '', parts_list, updated_at: latest?.updated_at };
}
