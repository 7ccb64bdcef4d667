import type { PartRecord } from '../../backend/catalogue';
import type { StockMaster } from '../../backend/stock';
import type { StockInRequest, StoredStockInRequest } from '../../backend/transfers';
import type { TransferStatus } from '../../backend/words';
import { type Amount, toNumber } from '../money/rounding';

/** What a branch has of a part. */
export type BranchStock = Pick<StockMaster, 'part_id' | 'part' | 'running_stock'>;

/** A part that is asked for. A stored line names it as this branch does, a new one as the branch that gives it. */
export interface RequestLine {
  part: PartRecord;
  quantity: Amount;
  /** Of a stored line. */
  mapId?: number;
  received?: number | null;
  rack?: string;
}

const plain = (text: string | undefined) => text?.trim().toLowerCase();

/** Each branch has ids of its own: a part is known by its number, by its name where one side has no number. */
export const isSamePart = (one: PartRecord, other: PartRecord): boolean =>
  one.part_id === other.part_id ||
  (one.part_number && other.part_number
    ? plain(one.part_number) === plain(other.part_number)
    : plain(one.part_name) === plain(other.part_name));

export const stockFor = <T extends BranchStock>({ part }: RequestLine, stock: readonly T[]): T | undefined =>
  stock.find((one) => isSamePart(one.part, part));

export const linesOf = ({ parts_list }: Pick<StoredStockInRequest, 'parts_list'>): RequestLine[] =>
  parts_list.map((line) => ({
    part: line.part,
    quantity: line.requested_quantity,
    mapId: line.parts_stock_in_request_map_id,
    received: line.received_quantity,
    rack: line.rack_id ?? line.part.rack_id,
  }));

/** The lines after a visit to the chooser, which was shown `before`. What it didn't know of stays, and so does what was typed. */
export function withChosen(lines: readonly RequestLine[], before: readonly BranchStock[], chosen: readonly BranchStock[]): RequestLine[] {
  const kept = lines.filter((line) => !stockFor(line, before) || stockFor(line, chosen));
  const added = chosen.filter(({ part }) => !kept.some((line) => isSamePart(line.part, part)));
  return [...kept, ...added.map(({ part }): RequestLine => ({ part, quantity: '' }))];
}

/** The part joins the lines, or its line gets this quantity. */
export function withPart(lines: readonly RequestLine[], part: PartRecord, quantity: Amount): RequestLine[] {
  const index = lines.findIndex((line) => isSamePart(line.part, part));
  return index < 0 ? [...lines, { part, quantity }] : lines.with(index, { ...lines[index]!, quantity });
}
export const quantityOf = (lines: readonly RequestLine[], part: PartRecord): Amount =>
  lines.find((line) => isSamePart(line.part, part))?.quantity;

const lineOf = (lines: readonly RequestLine[], { part }: RequestLine) => lines.find((line) => isSamePart(line.part, part));

/** A draft that began as `before`, was changed here, and is stored as `after` by now. Where both changed a quantity, this one counts. */
export function merged(changed: readonly RequestLine[], before: readonly RequestLine[], after: readonly RequestLine[]): RequestLine[] {
  const kept = changed.flatMap((line) => {
    const [was, is] = [lineOf(before, line), lineOf(after, line)];
    const isChanged = !was || toNumber(was.quantity) !== toNumber(line.quantity);
    if (!is) return isChanged ? { part: line.part, quantity: line.quantity } : [];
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

export function requestFor(to_garage_id: number, status: TransferStatus, lines: readonly RequestLine[]): StockInRequest {
  const parts_list = lines.map(({ part, quantity, mapId, received, rack }) => ({
    part_id: part.part_id,
    requested_quantity: toNumber(quantity),
    ...(mapId && { parts_stock_in_request_map_id: mapId }),
    ...(received && { received_quantity: received }),
    ...(rack?.trim() && { rack_id: rack.trim() }),
  }));
  return { to_garage_id, status, comment: '', parts_list };
}
