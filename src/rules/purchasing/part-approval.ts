import { text } from '#core/words/text';
import type { PartRecord } from '#backend/catalogue';
import type { Order, PartApproval, PartBreakupItem, PartIssuer } from '#backend/orders';
import type { StockMaster } from '#backend/stock';
import type { PartStockStatus } from '#backend/words';
import { withQuantity } from '#rules/money/line';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { linesWithReturns } from '#rules/orders/returned';
import { eachOnce } from './purchase-line';

export const PART_STATUSES: Record<PartStockStatus, { label: string; color: string }> = {
  // not just "REQUESTED": other languages have another word for an appointment's
  REQUESTED: { label: text('Requested'), color: 'var(--vm-red)' },
  RESERVED: { label: text('Reserved'), color: 'var(--vm-muted)' },
  IN_PROCESS: { label: text('IN_PROCESS'), color: 'var(--vm-blue)' },
  PROCURED: { label: text('Procured'), color: 'var(--vm-orange)' },
  ISSUED: { label: text('Issued'), color: 'var(--vm-green)' },
  RETURNED: { label: text('Returned'), color: 'var(--vm-ink)' },
};

/** What somebody changed in a part line, until it is stored. */
export interface LineChange {
  quantity?: Amount;
  /** Chosen by hand: one step at a time. */
  status?: PartStockStatus;
  /** To be handed out when the order is saved. */
  isTicked?: boolean;
  /** Ticked together with all others: the status of a procured part may still be chosen by hand. */
  isOpen?: boolean;
  /** Who takes the part, or why it came back. */
  reason?: PartIssuer;
}
/** By the line's place in its order. A change counts as long as the line is what it was then. */
export type LineChanges = Record<number, LineChange & { of: string }>;

/** A part line as the desk shows it. */
export interface ApprovalLine extends LineChange {
  place: number;
  part: PartBreakupItem;
  quantity: Amount;
  /** The customer returned some of it after it was billed: the line stays on the order. */
  isBilled?: boolean;
}

const picture = ({ part_id, quantity, part_stock_status }: PartBreakupItem) => [part_id, quantity, part_stock_status].join();

export function approvalLines(
  parts: readonly PartBreakupItem[],
  changes: LineChanges = {},
  billed: Order['billed_lines'] = [],
): ApprovalLine[] {
  const stay = linesWithReturns(parts, billed);
  return parts.map((part, place) => {
    const { of, ...change } = changes[place] ?? {};
    const line = { quantity: part.quantity, status: part.part_stock_status, ...(of === picture(part) && change), part, place };
    return stay.includes(part) ? { ...line, isBilled: true } : line;
  });
}

export const withChange = (changes: LineChanges, { part, place, isBilled: _, ...line }: ApprovalLine, change: LineChange): LineChanges => ({
  ...changes,
  [place]: { ...line, ...change, of: picture(part) },
});

export const isIssuable = ({ status }: ApprovalLine) => status === 'RESERVED' || status === 'PROCURED';
export const isMoved = ({ status, part }: ApprovalLine) => status !== part.part_stock_status;
/** What the line becomes when the order is saved. */
export const targetOf = ({ status, isTicked }: ApprovalLine) => (isTicked ? 'ISSUED' : status);
export const mayChoose = (line: ApprovalLine) => !isMoved(line) && (!line.isTicked || (!!line.isOpen && line.status === 'PROCURED'));

/** Ticks every part that is ready; once all of them are, takes the ticks away. */
export function tickedAll(changes: LineChanges, lines: readonly ApprovalLine[]): LineChanges {
  const ready = lines.filter(isIssuable);
  const isTicked = !ready.every((line) => line.isTicked);
  return ready.reduce((all, line) => withChange(all, line, { isTicked, isOpen: isTicked }), changes);
}

type Stock = Pick<StockMaster, 'running_stock'>;
type Stocks = ReadonlyMap<number, StockMaster>;

/** How many pieces the line takes from the shelf: what was handed out lies there no more. */
const takenBy = ({ status, quantity, part }: ApprovalLine) =>
  status === 'RETURNED' ? 0 : Math.max(0, toNumber(quantity) - (part.part_stock_status === 'ISSUED' ? part.quantity : 0));
const isOnlyAskedFor = ({ part }: ApprovalLine) => part.part_stock_status === 'REQUESTED' || part.part_stock_status === 'IN_PROCESS';

/** The stock of each line, by its place. Lines of one part share what is on the shelf: those for which it is held come first. */
export function stocksFor(lines: readonly ApprovalLine[], stocks: Stocks): Stocks {
  const left = new Map(stocks);
  const shares = new Map<number, StockMaster>();
  for (const line of [...lines.filter((approvalLine) => !isOnlyAskedFor(approvalLine)), ...lines.filter(isOnlyAskedFor)]) {
    const stock = left.get(line.part.part_id);
    if (!stock) continue;
    shares.set(line.place, stock);
    const { running_stock = 0 } = stock;
    const rest = Math.max(Math.min(0, running_stock), round(running_stock - takenBy(line), 3));
    left.set(line.part.part_id, { ...stock, running_stock: rest });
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
 * The statuses that come next. A requested part can be procured at once only when the shelf holds more than is asked for. One that came back
 * is handed out again only where it can't be taken off the order instead.
 */
export function stepsOf({ status, quantity, isBilled }: ApprovalLine, stock?: Stock): PartStockStatus[] {
  if (status === 'RETURNED' && isBilled) return ['ISSUED'];
  const isAtHand = (stock?.running_stock ?? 0) > Math.max(0, toNumber(quantity));
  return (STEPS[status ?? 'RETURNED'] ?? []).filter((next) => status !== 'REQUESTED' || next !== 'PROCURED' || isAtHand);
}

export const isCovered = ({ quantity }: ApprovalLine, stock?: Stock) =>
  (stock?.running_stock ?? 0) > 0 && toNumber(quantity) <= (stock?.running_stock ?? 0);

/** Why a quantity can't be saved. Only what comes on top of the stored one has to be in stock. */
export function quantityError({ quantity, status, part }: ApprovalLine, stock?: Stock): string | undefined {
  if (Number.isNaN(Number.parseFloat(String(quantity)))) return text('Requested quantity cannot be empty.');
  if (toNumber(quantity) < 0) return text('Requested quantity cannot be negative.');
  const isMissing = !!stock && (stock.running_stock ?? 0) < round(toNumber(quantity) - part.quantity, 3);
  if (isMissing && status === 'PROCURED') return text("You can't procure more parts than are available.");
  if (isMissing && status === 'ISSUED') return text("You can't issue more parts than are available.");
  return undefined;
}

type Issuer = Extract<PartIssuer, { issuer_id: number }>;
/** Who takes the part of this line. The backend stores one user for each part, so lines of the same part share it. */
export const issuerOf = (lines: readonly ApprovalLine[], { part }: ApprovalLine): Issuer | undefined =>
  lines.flatMap((line) => (line.part.part_id === part.part_id && line.reason && 'issuer_id' in line.reason ? line.reason : []))[0];

export function withIssuer(changes: LineChanges, lines: readonly ApprovalLine[], { part }: ApprovalLine, reason: Issuer): LineChanges {
  const issued = lines.filter((line) => line.part.part_id === part.part_id && isMoved(line) && line.status === 'ISSUED');
  return issued.reduce((all, line) => withChange(all, line, { reason }), changes);
}

/** Who takes each part, and why it comes back. One line of a part may be issued while others are returned. */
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

/** What is stored of an order. */
export const approvalOf = (lines: readonly ApprovalLine[]): Required<Pick<PartApproval, 'parts_break_up' | 'issuer_detail'>> => ({
  parts_break_up: lines.map((line) => ({ ...withQuantity(line.part, toNumber(line.quantity)), part_stock_status: targetOf(line) })),
  issuer_detail: issuerDetail(lines),
});

/** A part as a new purchase order begins with it. */
export type WantedPart = PartRecord & { quantity: number };

/** What an order's line tells of its part, where the catalogue isn't at hand. */
export const wantedPart = ({ part_id, part_name, quantity }: PartBreakupItem, garage_id: number): WantedPart => ({
  type: 'PART',
  part_id,
  part_name,
  part_display_name: part_name,
  garage_id,
  is_generic: true,
  vehicles: [],
  quantity,
});

/** What has to be bought for an order. Parts that were handed out for it already are there. */
export function partsToBuy(lines: readonly ApprovalLine[], stocks: Stocks, garage_id: number): WantedPart[] {
  const shares = stocksFor(lines, stocks);
  const missing = lines
    .filter(({ status }) => status !== 'ISSUED' && status !== 'RETURNED')
    .map(({ part, place, quantity }) => {
      const { running_stock = 0, part: master = wantedPart(part, garage_id) } = shares.get(place) ?? {};
      return { ...master, quantity: round(toNumber(quantity) - Math.max(0, running_stock), 3) };
    });
  return eachOnce(missing.filter(({ quantity }) => quantity > 0));
}
