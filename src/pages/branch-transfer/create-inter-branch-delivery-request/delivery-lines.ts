import { text } from '#core/words/text';
import type { PartRecord } from '#backend/catalogue';
import type { StockOutRequest, StoredStockOutRequest } from '#backend/transfers';
import { type Amount, toNumber } from '#rules/money/rounding';
import { dispatched, mayStep, reserved } from '#rules/transfers/steps';
import type { Place } from '../places';

/** What this branch holds, by part. Parts whose stock couldn't be read are missing. */
export type OwnStock = ReadonlyMap<number, number>;

const isMore = (released: Amount, limit: number | undefined) => limit !== undefined && toNumber(released) > limit;
export const EXCEEDS_STOCK = text('Part released is greater than available quantity in stock');

/** A part that is sent without having been asked for. */
export interface GivenLine {
  part: PartRecord;
  released: Amount;
}

export const lacksQuantity = (lines: readonly GivenLine[]) => !lines.length || lines.some(({ released }) => toNumber(released) <= 0);
export const exceedsStock = (lines: readonly GivenLine[], stock: OwnStock) =>
  lines.some(({ part, released }) => isMore(released, stock.get(part.part_id)));

export function givenDelivery(garage_id: number, lines: readonly GivenLine[]): StockOutRequest {
  const parts_list = lines.map(({ part: { part_id }, released }) => {
    const quantity = toNumber(released);
    return { part_id, requested_quantity: quantity, dispatched_quantity: quantity };
  });
  return { garage_id, status: 'RESERVED', comment: '', parts_list };
}

/** What somebody entered for a line that was asked for. */
export interface Answer {
  released?: Amount;
  isTicked?: boolean;
}
/** By the ids of the lines. */
export type Answers = Readonly<Record<number, Answer>>;

export interface AskedLine extends GivenLine {
  id: number;
  requested: number;
  isTicked: boolean;
  place: Place;
  /** This branch may decide about the line now. */
  isOpen: boolean;
}

function placeOf(status: StoredStockOutRequest['status'], line: StoredStockOutRequest['parts_list'][number]): Place {
  if (line.status === 'DONE') return 'done';
  if (line.status !== 'CHECKED') return 'asked';
  return status.endsWith('TRANSIT') ? 'sent' : 'ready';
}

export function askedLines({ status, parts_list }: StoredStockOutRequest, answers: Answers): AskedLine[] {
  const isAnswered = parts_list.some(({ dispatched_quantity }) => typeof dispatched_quantity === 'number');
  const mayDecide = mayStep('gives', 'reserve', status) || mayStep('gives', 'dispatch', status);
  return parts_list.map((line) => {
    const { part, parts_stock_out_request_map_id: id = 0, requested_quantity: requested } = line;
    const place = placeOf(status, line);
    const isOpen = mayDecide && (place === 'asked' || place === 'ready');
    const isGone = place === 'sent' || place === 'done';
    const stored = isOpen || isGone ? (isAnswered ? line.dispatched_quantity : requested) : 0;
    const { released = stored, isTicked = place !== 'asked' } = isOpen ? (answers[id] ?? {}) : {};
    return { id, part, requested, released, isTicked, place, isOpen };
  });
}

export const exceedsRequest = (lines: readonly AskedLine[]) => lines.some(({ released, requested }) => isMore(released, requested));

/** Why the ticked parts can't be put aside or sent. The service itself looks whether what is sent is still there. */
export function answerError(step: 'reserve' | 'dispatch', lines: readonly AskedLine[], stock: OwnStock): string | undefined {
  const waiting = lines.filter(({ place }) => place === 'asked' || place === 'ready');
  const ticked = waiting.filter(({ isTicked }) => isTicked);
  if (exceedsRequest(waiting)) return text("You can't release more than was requested.");
  if (ticked.some(({ released }) => toNumber(released) <= 0)) return text('Please enter quantity');
  if (!ticked.length) return text('Please select at least one item');
  return step === 'reserve' && exceedsStock(ticked, stock) ? EXCEEDS_STOCK : undefined;
}

export function answeredDelivery(step: 'reserve' | 'dispatch' | 'reject', lines: readonly AskedLine[]): StockOutRequest {
  const isWhole = lines.every(({ isTicked }) => isTicked);
  const status = step === 'reject' ? 'CANCELLED' : step === 'reserve' ? reserved(isWhole) : dispatched(isWhole);
  const parts_list = lines.map(({ id, part: { part_id }, requested, released, isTicked, place }) => ({
    part_id,
    parts_stock_out_request_map_id: id,
    requested_quantity: requested,
    dispatched_quantity: released === '' || released === null || released === undefined ? null : toNumber(released),
    status: place === 'done' ? ('DONE' as const) : isTicked ? ('CHECKED' as const) : ('UNCHECKED' as const),
  }));
  return { status, comment: '', parts_list };
}
