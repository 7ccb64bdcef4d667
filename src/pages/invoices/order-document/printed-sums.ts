import { t } from '../../../app/core/translation';
import type { OrderRequest } from '../../../backend/orders';
import type { InvoiceType } from '../../../backend/words';
import { lineAmounts } from '../../../domain/money/line';
import { round } from '../../../domain/money/rounding';
import { splitTotals } from '../../../domain/money/split';
import { taxComponents } from '../../../domain/money/tax-components';
import { type Sums, totalsOf } from '../../../domain/money/totals';
import type { PrintedItem } from './printed-lines';
import type { Sum } from './sums.component';

type Items = Pick<OrderRequest, 'services_break_up' | 'parts_break_up'>;

/** What the tables of a document come to, and the whole order. Whoever adds up the printed figures finds the printed sums. */
export function printedSums({ services_break_up: services, parts_break_up: parts }: Items, side?: InvoiceType) {
  const totals = side ? splitTotals(services, parts)[side] : totalsOf(services.map(lineAmounts), parts.map(lineAmounts));
  const taxesOf = (items: readonly PrintedItem[], { tax }: Sums): Sum[] =>
    side ? [{ name: t('Tax'), amount: tax }] : [...taxComponents(items, tax)].map(([name, amount]) => ({ name, amount }));
  const taxes = { services: taxesOf(services, totals.services), parts: taxesOf(parts, totals.parts) };
  return {
    services: { sums: totals.services, taxes: taxes.services },
    parts: { sums: totals.parts, taxes: taxes.parts },
    order: { sums: totals.order, taxes: addedUp([...taxes.services, ...taxes.parts]) },
  };
}

function addedUp(sums: readonly Sum[]): Sum[] {
  const names = [...new Set(sums.map(({ name }) => name))];
  return names.map((name) => ({
    name,
    amount: round(sums.reduce((all, one) => (one.name === name ? all + one.amount : all), 0)),
  }));
}
