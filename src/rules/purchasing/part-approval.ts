import { text } from '#core/words/text';
import type { PartRecord } from '#backend/catalogue';
import type { Order, PartApproval, PartBreakupItem, PartIssuer } from '#backend/orders';
import type { StockMaster } from '#backend/stock';
import type { PartStockStatus } from '#backend/value-types';
import { withQuantity } from '#rules/money/line';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { linesWithReturns } from '#rules/orders/returned';
import { mergeSameParts } from './purchase-line';

export const PART_STATUSES: Record<PartStockStatus, { label: string; color: string }> = {
  // not "REQUESTED", because some languages use another word for requested appointments
  REQUESTED: { label: text('Requested'), color: 'var(--vm-red)' },
  RESERVED: { label: text('Reserved'), color: 'var(--vm-muted)' },
  IN_PROCESS: { label: text('IN_PROCESS'), color: 'var(--vm-blue)' },
  PROCURED: { label: text('Procured'), color: 'var(--vm-orange)' },
  ISSUED: { label: text('Issued'), color: 'var(--vm-green)' },
  RETURNED: { label: text('Returned'), color: 'var(--vm-ink)' },
};

/** The unsaved changes of a part line. */
export interface LineChange {
  quantity?: Amount;
  /** The status that the user has chosen, which is always one of the next ones. */
  status?: PartStockStatus;
  /** Issue the part when the order is saved. */
  isTicked?: boolean;
  /** Ticked together with all others. The user can still choose the status of a procured part. */
  isOpen?: boolean;
  /** Who received the part, or why it was returned. */
  reason?: PartIssuer;
}
/** By the index of the line in its order. A change is ignored if the stored line has changed since. */
export type LineChanges = Record<number, LineChange & { of: string }>;

/** A part line as it is shown at the parts desk. */
export interface ApprovalLine extends LineChange {
  index: number;
  part: PartBreakupItem;
  quantity: Amount;
  /** The customer has returned some of it after it was billed, so the line stays on the order. */
  isBilled?: boolean;
}

const fingerprint = ({ part_id, quantity, part_stock_status }: PartBreakupItem) => [part_id, quantity, part_stock_status].join();

export function approvalLines(
  parts: readonly PartBreakupItem[],
  changes: LineChanges = {},
  billed: Order['billed_lines'] = [],
): ApprovalLine[] {
  const billedParts = linesWithReturns(parts, billed);
  return parts.map((part, index) => {
    const { of, ...change } = changes[index] ?? {};
    const line = { quantity: part.quantity, status: part.part_stock_status, ...(of === fingerprint(part) && change), part, index };
    return billedParts.includes(part) ? { ...line, isBilled: true } : line;
  });
}

export const withChange = (changes: LineChanges, { part, index, isBilled: _, ...line }: ApprovalLine, change: LineChange): LineChanges => ({
  ...changes,
  [index]: { ...line, ...change, of: fingerprint(part) },
});

export const isIssuable = ({ status }: ApprovalLine) => status === 'RESERVED' || status === 'PROCURED';
export const hasNewStatus = ({ status, part }: ApprovalLine) => status !== part.part_stock_status;
/** The status of the line after the order is saved. */
export const targetOf = ({ status, isTicked }: ApprovalLine) => (isTicked ? 'ISSUED' : status);
export const mayChoose = (line: ApprovalLine) => !hasNewStatus(line) && (!line.isTicked || (!!line.isOpen && line.status === 'PROCURED'));

/** Ticks all parts that can be issued. If all are ticked already, removes the ticks. */
export function tickedAll(changes: LineChanges, lines: readonly ApprovalLine[]): LineChanges {
  const ready = lines.filter(isIssuable);
  const isTicked = !ready.every((line) => line.isTicked);
  return ready.reduce((all, line) => withChange(all, line, { isTicked, isOpen: isTicked }), changes);
}

type Stock = Pick<StockMaster, 'running_stock'>;
type Stocks = ReadonlyMap<number, StockMaster>;

/** The quantity that the line takes from the stock. Parts that were already issued aren't in the stock any more. */
const takenBy = ({ status, quantity, part }: ApprovalLine) =>
  status === 'RETURNED' ? 0 : Math.max(0, toNumber(quantity) - (part.part_stock_status === 'ISSUED' ? part.quantity : 0));
const isOnlyRequested = ({ part }: ApprovalLine) => part.part_stock_status === 'REQUESTED' || part.part_stock_status === 'IN_PROCESS';

/**
 * The available stock for each line, by its index. Lines with the same part share its stock. Lines for which parts are reserved or procured
 * come first.
 */
export function stocksFor(lines: readonly ApprovalLine[], stocks: Stocks): Stocks {
  const remaining = new Map(stocks);
  const shares = new Map<number, StockMaster>();
  for (const line of [...lines.filter((approvalLine) => !isOnlyRequested(approvalLine)), ...lines.filter(isOnlyRequested)]) {
    const stock = remaining.get(line.part.part_id);
    if (!stock) continue;
    shares.set(line.index, stock);
    const { running_stock = 0 } = stock;
    const rest = Math.max(Math.min(0, running_stock), round(running_stock - takenBy(line), 3));
    remaining.set(line.part.part_id, { ...stock, running_stock: rest });
  }
  return shares;
}

const STEPS: Partial<Record<PartStockStatus, PartStockStatus[]>> = {
  REQUESTED: ['IN_PROCESS', 'PROCURED'],
  IN_PROCESS: ['PROCURED'],
  PROCURED: ['ISSUED'],
  RESERVED: ['ISSUED'],
  ISSUED: ['RETURNED'],
};

/**
 * The possible next statuses. A requested part can only be procured immediately if the stock exceeds the quantity. A returned part can only
 * be issued again if it is on a bill, because otherwise the line can be removed.
 */
export function stepsOf({ status, quantity, isBilled }: ApprovalLine, stock?: Stock): PartStockStatus[] {
  if (status === 'RETURNED' && isBilled) return ['ISSUED'];
  const isAvailable = (stock?.running_stock ?? 0) > Math.max(0, toNumber(quantity));
  return (STEPS[status ?? 'RETURNED'] ?? []).filter((next) => status !== 'REQUESTED' || next !== 'PROCURED' || isAvailable);
}

export const isCovered = ({ quantity }: ApprovalLine, stock?: Stock) =>
  (stock?.running_stock ?? 0) > 0 && toNumber(quantity) <= (stock?.running_stock ?? 0);

/** Why the quantity can't be saved, if so. Only the increase over the stored quantity has to be in stock. */
export function quantityError({ quantity, status, part }: ApprovalLine, stock?: Stock): string | undefined {
  if (Number.isNaN(Number.parseFloat(String(quantity)))) return text('Requested quantity cannot be empty.');
  if (toNumber(quantity) < 0) return text('Requested quantity cannot be negative.');
  const isMissing = !!stock && (stock.running_stock ?? 0) < round(toNumber(quantity) - part.quantity, 3);
  if (isMissing && status === 'PROCURED') return text("You can't procure more parts than are available.");
  if (isMissing && status === 'ISSUED') return text("You can't issue more parts than are available.");
  return undefined;
}

type Issuer = Extract<PartIssuer, { issuer_id: number }>;
/** Who received the part of this line. The backend stores one user for each part, so all lines of the part share it. */
export const issuerOf = (lines: readonly ApprovalLine[], { part }: ApprovalLine): Issuer | undefined =>
  lines.flatMap((line) => (line.part.part_id === part.part_id && line.reason && 'issuer_id' in line.reason ? line.reason : []))[0];

export function withIssuer(changes: LineChanges, lines: readonly ApprovalLine[], { part }: ApprovalLine, reason: Issuer): LineChanges {
  const issued = lines.filter((line) => line.part.part_id === part.part_id && hasNewStatus(line) && line.status === 'ISSUED');
  return issued.reduce((all, line) => withChange(all, line, { reason }), changes);
}

/** Who received each part, and why it was returned. Some lines of a part may be issued while others are returned. */
function issuerDetail(lines: readonly ApprovalLine[]): Record<string, PartIssuer> {
  const details: Record<string, PartIssuer> = {};
  for (const { part, reason } of lines) {
    if (!reason) continue;
    const previous = details[part.part_id];
    const comments = [previous, reason].flatMap((detail) => (detail && 'comment' in detail && detail.comment) || []);
    details[part.part_id] = { ...previous, ...reason, ...(comments.length && { comment: [...new Set(comments)].join(', ') }) };
  }
  return details;
}

/** The request that saves the part lines of an order. */
export const approvalOf = (lines: readonly ApprovalLine[]): Required<Pick<PartApproval, 'parts_break_up' | 'issuer_detail'>> => ({
  parts_break_up: lines.map((line) => ({ ...withQuantity(line.part, toNumber(line.quantity)), part_stock_status: targetOf(line) })),
  issuer_detail: issuerDetail(lines),
});

/** A part for a new purchase order. */
export type PartToBuy = PartRecord & { quantity: number };

/** Creates the part from an order line, for when its catalogue record isn't available. */
export const partToBuy = ({ part_id, part_name, quantity }: PartBreakupItem, garage_id: number): PartToBuy => ({
  type: 'PART',
  part_id,
  part_name,
  part_display_name: part_name,
  garage_id,
  is_generic: true,
  vehicles: [],
  quantity,
});

/** The parts that have to be purchased for an order. Those that were already issued aren't needed. */
export function partsToBuy(lines: readonly ApprovalLine[], stocks: Stocks, garage_id: number): PartToBuy[] {
  const shares = stocksFor(lines, stocks);
  const missing = lines
    .filter(({ status }) => status !== 'ISSUED' && status !== 'RETURNED')
    .map(({ part, index, quantity }) => {
      const { running_stock = 0, part: master = partToBuy(part, garage_id) } = shares.get(index) ?? {};
      return { ...master, quantity: round(toNumber(quantity) - Math.max(0, running_stock), 3) };
    });
  return mergeSameParts(missing.filter(({ quantity }) => quantity > 0));
}
