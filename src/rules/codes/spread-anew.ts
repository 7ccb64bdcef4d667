import type { PartBreakupItem, ServiceBreakupItem, WholeDiscount } from '#backend/orders';
import { offWhichCame, onTopOf } from '#rules/money/discount';
import { lineAmounts } from '#rules/money/line';
import { toNumber } from '#rules/money/rounding';
import { codePercent, isCovered } from './spread';

type PartLine = Partial<PartBreakupItem>;
type ServiceLine = Partial<ServiceBreakupItem>;

export interface DiscountedOrder<S extends ServiceLine = ServiceBreakupItem, P extends PartLine = PartBreakupItem> {
  services_break_up?: S[];
  parts_break_up?: P[];
  whole_discount?: WholeDiscount | null;
}

/**
 * The lines of an order of which some were changed, added or removed. An amount off the whole order stays that amount, as long as it isn't
 * more than they cost. Whoever changes lines without asking anew what is given on the order calls this before reckoning its sums.
 */
export function spreadAnew<S extends ServiceLine, P extends PartLine>(order: DiscountedOrder<S, P>): DiscountedOrder<S, P> {
  const { services_break_up, parts_break_up, whole_discount: given } = order;
  // what is got for what was bought is priced by the backend
  if (!given || given.promotion_rule) return { services_break_up, parts_break_up, whole_discount: given };

  const takes = (line: ServiceLine | PartLine) =>
    'part_id' in line ? isCovered(given, 'PART', line.part_id!) : isCovered(given, 'SERVICE', (line as ServiceLine).service_id!);
  const own = <L extends ServiceLine | PartLine>(line: L): L =>
    takes(line) ? { ...line, discount: offWhichCame(line.discount, given.percent) } : line;
  const price = [...(services_break_up ?? []), ...(parts_break_up ?? [])]
    .filter(takes)
    .reduce((sum, line) => sum + lineAmounts(own(line)).cost, 0);
  const percent = codePercent(given, price);
  const spread = <L extends ServiceLine | PartLine>(line: L): L =>
    takes(line) ? { ...line, discount: onTopOf(toNumber(own(line).discount), percent) } : line;
  return {
    services_break_up: services_break_up?.map(spread),
    parts_break_up: parts_break_up?.map(spread),
    whole_discount: { ...given, percent },
  };
}
