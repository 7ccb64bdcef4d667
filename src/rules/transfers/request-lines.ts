import type { Dated } from '#core/backend/changed-meanwhile';
import type { PartRecord } from '#backend/catalogue';
import type { StockMaster } from '#backend/stock';
import type { StockInRequest, StoredStockInRequest } from '#backend/transfers';
import type { TransferStatus } from '#backend/words';
import { type Amount, toNumber } from '#rules/money/rounding';

/** What a branch has of a part. */
export type BranchStock = Pick<StockMaster, 'part_id' | 'part' | 'running_stock'>;

/** A part that is asked for. */
export interface RequestLine {
  /** Its id in the branch that gives it. By it a part is known: names are given twice, and each branch has ids of its own. */
  partId: number;
  /** A stored line names the part as this branch does, a new one as the branch that gives it. */
  part: PartRecord;
  quantity: Amount;
  /** Of a stored line. */
  mapId?: number;
  received?: number | null;
  /** It left the other branch and hasn't been taken in yet. */
  isArriving?: boolean;
  rack?: string;
}

/** For a part of the branch that gives it. */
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

/** The lines after a visit to the chooser, which was shown `before`. What it didn't know of stays, and so does what was typed. */
export function withChosen(lines: readonly RequestLine[], before: readonly BranchStock[], chosen: readonly BranchStock[]): RequestLine[] {
  const kept = lines.filter((line) => !stockFor(line, before) || stockFor(line, chosen));
  const added = chosen.filter(({ part_id }) => !kept.some(({ partId }) => partId === part_id));
  return [...kept, ...added.map(({ part }) => newLine(part, ''))];
}

/** The part joins the lines, or its line gets this quantity. */
export function withPart(lines: readonly RequestLine[], part: PartRecord, quantity: Amount): RequestLine[] {
  const index = lines.findIndex(({ partId }) => partId === part.part_id);
  return index < 0 ? [...lines, newLine(part, quantity)] : lines.with(index, { ...lines[index]!, quantity });
}
export const quantityOf = (lines: readonly RequestLine[], part: PartRecord): Amount =>
  lines.find(({ partId }) => partId === part.part_id)?.quantity;

const lineOf = (lines: readonly RequestLine[], { partId }: RequestLine) => lines.find((line) => line.partId === partId);

/**
 * A draft that began as `before`, was changed here, and is stored as `after` by now. Where both changed a quantity, the one typed here
 * counts.
 */
export function merged(changed: readonly RequestLine[], before: readonly RequestLine[], after: readonly RequestLine[]): RequestLine[] {
  const kept = changed.flatMap((line) => {
    const [was, is] = [lineOf(before, line), lineOf(after, line)];
    const isChanged = !was || toNumber(was.quantity) !== toNumber(line.quantity);
    if (!is) return isChanged ? { partId: line.partId, part: line.part, quantity: line.quantity } : [];
    return isChanged && toNumber(is.quantity) !== toNumber(line.quantity) ? { ...is, quantity: line.quantity } : is;
  });
  return [...kept, ...after.filter((line) => !lineOf(before, line) && !lineOf(changed, line))];
}
export const askForSame = (some: readonly RequestLine[], others: readonly RequestLine[]): boolean =>
  some.length === others.length && some.every((line) => toNumber(line.quantity) === toNumber(lineOf(others, line)?.quantity));

export const isComplete = (lines: readonly RequestLine[]): boolean =>
  lines.length > 0 && lines.every(({ quantity }) => toNumber(quantity) > 0);

/** More is asked for than the branch is known to have. */
export const isMoreThanThere = (lines: readonly RequestLine[], stock: readonly BranchStock[]): boolean =>
  lines.some((line) => toNumber(line.quantity) > (stockFor(line, stock)?.running_stock ?? Infinity));

/** `read`: the stored request, as it was read last. */
export function requestFor(to_garage_id: number, status: TransferStatus, lines: readonly RequestLine[], read?: Dated): StockInRequest {
  const parts_list = lines.map(({ partId, quantity, mapId, received, rack }) => ({
    part_id: partId,
    requested_quantity: toNumber(quantity),
    ...(mapId && { parts_stock_in_request_map_id: mapId }),
    ...(received && { received_quantity: received }),
    ...(rack?.trim() && { rack_id: rack.trim() }),
  }));
  return { to_garage_id, status, comment: '', parts_list, updated_at: read?.updated_at };
}
