import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { OrderRequest } from '#backend/orders';
import type { InvoiceType } from '#backend/value-types';
import { lineAmounts, type PricedLine } from '#rules/money/line';
import { linesPaidBy, splitTotals } from '#rules/money/split';
import { taxComponents } from '#rules/money/tax-components';
import { round } from '#rules/money/rounding';
import { discountRows, type Sums, sumAmounts, totalsOf } from '#rules/money/totals';
import type { PrintedItem } from './printed-lines';
import type { Sum } from './sums.component';

type Items = Pick<OrderRequest, 'services_break_up' | 'parts_break_up'>;

/** The sums of a document's tables and of the whole order. They are rounded so that the printed figures add up to the printed totals. */
export function printedSums({ services_break_up: services, parts_break_up: parts }: Items, side?: InvoiceType) {
  const lines = [...services, ...parts];
  const totals = side ? splitTotals(services, parts)[side] : totalsOf(services.map(lineAmounts), parts.map(lineAmounts));
  const printed = (items: readonly PrintedItem[], sums: Sums) => ({ sums, taxes: taxesOf(side ? linesPaidBy(side, items) : items, sums) });
  return {
    services: printed(services, totals.services),
    parts: printed(parts, totals.parts),
    order: printed(lines, totals.order),
    discounts: side ? [] : translateNames(discountRows(sumAmounts(lines.map(lineAmounts)))),
  };
}

const translateNames = (sums: readonly Sum[]): Sum[] => sums.map(({ name, amount }) => ({ name: t(name), amount }));

/** One amount for each name, whatever its rates. */
function taxesOf(items: readonly PricedLine[], { tax }: Sums): Sum[] {
  const { taxes, rounding } = taxComponents(items, tax);
  const amounts = new Map<string, number>();
  for (const { name, amount } of taxes) amounts.set(name, round((amounts.get(name) ?? 0) + amount));
  if (rounding) amounts.set(text('Rounding'), rounding);
  return translateNames(Array.from(amounts, ([name, amount]) => ({ name, amount })));
}
