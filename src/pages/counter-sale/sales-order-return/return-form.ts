import { text } from '#core/words/text';
import type { Order, OrderReturn, OrderReturnRequest, PartBreakupItem, ServiceBreakupItem } from '#backend/orders';
import type { InvoiceType } from '#backend/words';
import type { Refund } from '#rules/money/refund';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { returnedOf } from '#rules/orders/returned';

/** What was entered so far. Lines are known by their place in the order: an item may stand on several. */
export interface ReturnDraft {
  chosen: readonly number[];
  /** Also of lines that were taken out again. */
  quantities: Readonly<Record<number, Amount>>;
  /** Chosen by hand for a side of the bill. */
  methodIds?: Partial<Record<InvoiceType, number>>;
  reference?: string;
}

/** A line of the order, and how much of it came back before. */
export interface SoldLine {
  place: number;
  kind: 'part' | 'service';
  name: string;
  line: PartBreakupItem | ServiceBreakupItem;
  before: number;
  /** How much can still come back. */
  left: number;
  /** More services, or more parts, came back than the order holds: it was changed since. */
  isOverdrawn: boolean;
}

export const linesOf = ({ parts_break_up, services_break_up }: Partial<Order | OrderReturn>) => [
  ...(parts_break_up ?? []),
  ...(services_break_up ?? []),
];

const kindOf = (line: ReturnType<typeof linesOf>[number]) => ('part_id' in line ? 'part' : 'service');

export function soldLines(order: Order, returns: readonly OrderReturn[]): SoldLine[] {
  const [lines, returned] = [linesOf(order), returns.flatMap(linesOf)];
  const counts = returnedOf(lines, returned);
  const total = (some: typeof lines, kind: SoldLine['kind']) =>
    round(
      some.reduce((sum, line) => (kindOf(line) === kind ? sum + line.quantity : sum), 0),
      4,
    );
  const isOverdrawn = {
    part: total(lines, 'part') < total(returned, 'part'),
    service: total(lines, 'service') < total(returned, 'service'),
  };
  return lines.map((line, place) => {
    const before = counts[place]!;
    const kind = kindOf(line);
    const name = 'part_id' in line ? line.part_name : line.service_name;
    return { place, kind, name, line, before, left: round(line.quantity - before, 4), isOverdrawn: isOverdrawn[kind] };
  });
}

const OVERDRAWN = {
  part: text("Returned parts can't be more than the parts sold"),
  service: text("Returned services can't be more than the services sold"),
};
/** Why so much can't come back. */
export function quantityError({ kind, line, before, left, isOverdrawn }: SoldLine, typed: Amount): string | undefined {
  if (isOverdrawn) return OVERDRAWN[kind];
  const quantity = toNumber(typed);
  // users know the refusal of a service by this wording
  if (quantity < 0 || (kind === 'service' && before > 0 && quantity > line.quantity)) return text('Negative quantity not allowed');
  return quantity > left ? text('Returned quantity cannot be greater than purchase quantity') : undefined;
}

const NO_QUANTITY = { part: text('Please enter parts quantity'), service: text('Please enter service quantity') };
export const missingQuantity = ({ kind }: SoldLine, typed: Amount) => (toNumber(typed) ? undefined : NO_QUANTITY[kind]);

/** The lines that come back stand in the order in which their refund was worked out. */
export function returnRequest(
  order: Order,
  lines: readonly ReturnType<typeof linesOf>[number][],
  refund: Refund,
  payment: Pick<OrderReturnRequest, 'payment_method' | 'insurer_payment_method' | 'payment_reference_number'>,
): OrderReturnRequest {
  const { order_id: parent_order_id, external_order_id, garage_id, customer_id, user_car_id, order_type, comments } = order;
  const worth = lines.map((line, index) => ({ line: { ...line, price: refund.lines[index]!.total }, ...refund.lines[index]! }));
  const parts = worth.filter(({ line }) => 'part_id' in line);
  const services = worth.filter(({ line }) => 'service_id' in line);
  const sum = (some: typeof worth, figure: 'cost' | 'tax') => round(some.reduce((total, one) => total + one[figure], 0));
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
