import { text } from '#core/words/text';
import type { Order, OrderReturn, OrderReturnRequest, PartBreakupItem, ServiceBreakupItem } from '#backend/orders';
import type { InvoiceType } from '#backend/value-types';
import type { Refund } from '#rules/money/refund';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { returnedQuantities } from '#rules/orders/returned';

/** What the user has entered. Lines are identified by their index in the order, because an item may have several lines. */
export interface ReturnDraft {
  chosen: readonly number[];
  /** Includes lines that were deselected. */
  quantities: Readonly<Record<number, Amount>>;
  /** The payment methods that the user has selected, by side of the bill. */
  methodIds?: Partial<Record<InvoiceType, number>>;
  reference?: string;
}

/** A line of the order, with its returned quantities. */
export interface SoldLine {
  index: number;
  kind: 'part' | 'service';
  name: string;
  line: PartBreakupItem | ServiceBreakupItem;
  returnedBefore: number;
  /** The quantity that can still be returned. */
  returnable: number;
  /** Whether more services, or parts, were returned than the order contains, because it was changed since. */
  isOverdrawn: boolean;
}

export const linesOf = ({ parts_break_up, services_break_up }: Partial<Order | OrderReturn>) => [
  ...(parts_break_up ?? []),
  ...(services_break_up ?? []),
];

const kindOf = (line: ReturnType<typeof linesOf>[number]) => ('part_id' in line ? 'part' : 'service');

export function soldLines(order: Order, returns: readonly OrderReturn[]): SoldLine[] {
  const [lines, returned] = [linesOf(order), returns.flatMap(linesOf)];
  const counts = returnedQuantities(lines, returned);
  const total = (some: typeof lines, kind: SoldLine['kind']) =>
    round(
      some.reduce((sum, line) => (kindOf(line) === kind ? sum + line.quantity : sum), 0),
      4,
    );
  const isOverdrawn = {
    part: total(lines, 'part') < total(returned, 'part'),
    service: total(lines, 'service') < total(returned, 'service'),
  };
  return lines.map((line, index) => {
    const returnedBefore = counts[index]!;
    const kind = kindOf(line);
    const name = 'part_id' in line ? line.part_name : line.service_name;
    return {
      index,
      kind,
      name,
      line,
      returnedBefore,
      returnable: round(line.quantity - returnedBefore, 4),
      isOverdrawn: isOverdrawn[kind],
    };
  });
}

const OVERDRAWN = {
  part: text("Returned parts can't be more than the parts sold"),
  service: text("Returned services can't be more than the services sold"),
};
/** Why this quantity can't be returned. */
export function quantityError({ kind, line, returnedBefore, returnable, isOverdrawn }: SoldLine, typed: Amount): string | undefined {
  if (isOverdrawn) return OVERDRAWN[kind];
  const quantity = toNumber(typed);
  // for services, users are used to this message if they enter more than was sold
  if (quantity < 0 || (kind === 'service' && returnedBefore > 0 && quantity > line.quantity)) return text('Negative quantity not allowed');
  return quantity > returnable ? text('Returned quantity cannot be greater than purchase quantity') : undefined;
}

const NO_QUANTITY = { part: text('Please enter parts quantity'), service: text('Please enter service quantity') };
export const missingQuantity = ({ kind }: SoldLine, typed: Amount) => (toNumber(typed) ? undefined : NO_QUANTITY[kind]);

/** `lines` must be in the same order as `refund.lines`. */
export function returnRequest(
  order: Order,
  lines: readonly ReturnType<typeof linesOf>[number][],
  refund: Refund,
  payment: Pick<OrderReturnRequest, 'payment_method' | 'insurer_payment_method' | 'payment_reference_number'>,
): OrderReturnRequest {
  const { order_id: parent_order_id, external_order_id, garage_id, customer_id, user_car_id, order_type, comments } = order;
  const refundedLines = lines.map((line, index) => ({ line: { ...line, price: refund.lines[index]!.total }, ...refund.lines[index]! }));
  const parts = refundedLines.filter(({ line }) => 'part_id' in line);
  const services = refundedLines.filter(({ line }) => 'service_id' in line);
  const sum = (some: typeof refundedLines, figure: 'cost' | 'tax') => round(some.reduce((total, entry) => total + entry[figure], 0));
  return {
    parent_order_id,
    external_order_id,
    garage_id,
    customer_id,
    user_car_id,
    order_type,
    comments,
    parts_break_up: parts.map(({ line }) => line as PartBreakupItem),
    services_break_up: services.map(({ line }) => line as ServiceBreakupItem),
    parts_amount: sum(parts, 'cost'),
    parts_tax_amount: sum(parts, 'tax'),
    labour_amount: sum(services, 'cost'),
    labour_tax_amount: sum(services, 'tax'),
    total_amount: refund.total,
    ...payment,
  };
}
