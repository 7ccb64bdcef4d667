import { text } from '#core/words/text';
import type { PartRecord } from '#backend/catalogue';
import type { StockOutRequest, StoredStockOutRequest } from '#backend/transfers';
import { type Amount, toNumber } from '#rules/money/rounding';
import { statusAfterDispatching, mayStep, statusAfterReserving } from '#rules/transfers/steps';
import type { Stage } from '../stages';

/** This branch's stock by part id. Parts whose stock couldn't be loaded are missing. */
export type OwnStock = ReadonlyMap<number, number>;

const isMore = (released: Amount, limit: number | undefined) => limit !== undefined && toNumber(released) > limit;
export const EXCEEDS_STOCK = text('Part released is greater than available quantity in stock');

/** A part in a delivery, and the quantity that this branch sends. */
export interface DeliveryLine {
  part: PartRecord;
  released: Amount;
}

export const lacksQuantity = (lines: readonly DeliveryLine[]) => !lines.length || lines.some(({ released }) => toNumber(released) <= 0);
export const exceedsStock = (lines: readonly DeliveryLine[], stock: OwnStock) =>
  lines.some(({ part, released }) => isMore(released, stock.get(part.part_id)));

export function newDeliveryRequest(garage_id: number, lines: readonly DeliveryLine[]): StockOutRequest {
  const parts_list = lines.map(({ part: { part_id }, released }) => {
    const quantity = toNumber(released);
    return { part_id, requested_quantity: quantity, dispatched_quantity: quantity };
  });
  return { garage_id, status: 'RESERVED', comment: '', parts_list };
}

/** What the user has entered for a requested part. */
export interface Answer {
  released?: Amount;
  isTicked?: boolean;
}
/** By the id of the line. */
export type Answers = Readonly<Record<number, Answer>>;

export interface RequestedLine extends DeliveryLine {
  id: number;
  requested: number;
  isTicked: boolean;
  stage: Stage;
  /** Whether this branch can change the line at this stage. */
  isOpen: boolean;
}

function stageOf(status: StoredStockOutRequest['status'], line: StoredStockOutRequest['parts_list'][number]): Stage {
  if (line.status === 'DONE') return 'done';
  if (line.status !== 'CHECKED') return 'requested';
  return status.endsWith('TRANSIT') ? 'sent' : 'ready';
}

export function requestedLines({ status, parts_list }: StoredStockOutRequest, answers: Answers): RequestedLine[] {
  const isAnswered = parts_list.some(({ dispatched_quantity }) => typeof dispatched_quantity === 'number');
  const mayDecide = mayStep('gives', 'reserve', status) || mayStep('gives', 'dispatch', status);
  return parts_list.map((line) => {
    const { part, parts_stock_out_request_map_id: id = 0, requested_quantity: requested } = line;
    const stage = stageOf(status, line);
    const isOpen = mayDecide && (stage === 'requested' || stage === 'ready');
    const isGone = stage === 'sent' || stage === 'done';
    const stored = isOpen || isGone ? (isAnswered ? line.dispatched_quantity : requested) : 0;
    const { released = stored, isTicked = stage !== 'requested' } = isOpen ? (answers[id] ?? {}) : {};
    return { id, part, requested, released, isTicked, stage, isOpen };
  });
}

export const exceedsRequest = (lines: readonly RequestedLine[]) => lines.some(({ released, requested }) => isMore(released, requested));

/** Why the ticked parts can't be reserved or sent. When parts are sent, the service checks the stock itself. */
export function answerError(step: 'reserve' | 'dispatch', lines: readonly RequestedLine[], stock: OwnStock): string | undefined {
  const waiting = lines.filter(({ stage }) => stage === 'requested' || stage === 'ready');
  const ticked = waiting.filter(({ isTicked }) => isTicked);
  if (exceedsRequest(waiting)) return text("You can't release more than was requested.");
  if (ticked.some(({ released }) => toNumber(released) <= 0)) return text('Please enter quantity');
  if (!ticked.length) return text('Please select at least one item');
  return step === 'reserve' && exceedsStock(ticked, stock) ? EXCEEDS_STOCK : undefined;
}

export function deliveryUpdate(step: 'reserve' | 'dispatch' | 'reject', lines: readonly RequestedLine[]): StockOutRequest {
  const isComplete = lines.every(({ isTicked }) => isTicked);
  const status =
    step === 'reject' ? 'CANCELLED' : step === 'reserve' ? statusAfterReserving(isComplete) : statusAfterDispatching(isComplete);
  const parts_list = lines.map(({ id, part: { part_id }, requested, released, isTicked, stage }) => ({
    part_id,
    parts_stock_out_request_map_id: id,
    requested_quantity: requested,
    dispatched_quantity: released === '' || released === null || released === undefined ? null : toNumber(released),
    status: stage === 'done' ? ('DONE' as const) : isTicked ? ('CHECKED' as const) : ('UNCHECKED' as const),
  }));
  return { status, comment: '', parts_list };
}
