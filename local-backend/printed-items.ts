import type { InvoiceType } from '#backend/value-types';
import { lineAmounts } from '#rules/money/line';
import { roundToSum, type Amount, formatAmount, formatExact, formatPercent, printedRate } from '#rules/money/rounding';
import { costOf, customerPercentage, splitTotals } from '#rules/money/split';
import { type Sums, totalsOf } from '#rules/money/totals';
import type { Call } from './engine/call';
import { languageOf } from './language';
import type { Section } from './pdf/table';
import { columns } from './printed';
import type { Line } from './records/orders';

const isPart = (line: Line) => 'part_id' in line || 'part_name' in line;
export const nameOf = (line: Line) => ('part_name' in line ? line.part_name : 'service_name' in line ? line.service_name : '') ?? '';
const codeOf = (line: Line) => ('hsn' in line ? line.hsn : 'sac' in line ? line.sac : '') ?? '';
export const percent = (value: Amount) => (Number(value) ? `${formatPercent(value)} %` : '');

/**
 * Tables of services and parts with their cost before tax, which add up to the subtotal. If the bill is split, they also show the payer's
 * share of each line.
 */
export function itemTables(call: Call, lines: Line[], side?: InvoiceType): Section[] {
  const { t } = languageOf(call);
  const [services, parts] = [lines.filter((line) => !isPart(line)), lines.filter(isPart)];
  const sums = side ? splitTotals(services, parts)[side] : totalsOf(services.map(lineAmounts), parts.map(lineAmounts));
  const shareOf = (line: Line) => (side === 'INSURANCE' ? line.insurance_percentage : customerPercentage(line));
  // empty columns are omitted
  const rateOf = (line: Line) => line.tax_category?.total_value ?? 0;
  const [hasDiscount, hasTax] = [lines.some(({ discount }) => discount), lines.some(rateOf)];
  const tableOf = (name: string, code: string, tableLines: Line[], { cost }: Sums): Section[] => {
    const amounts = roundToSum(
      cost,
      tableLines.map((line) => costOf(line, side)),
    );
    const hasCode = tableLines.some(codeOf);
    const figures = [t('Qty'), t('Rate'), ...(hasDiscount ? [t('Discount')] : []), ...(hasTax ? [t('Tax')] : []), ...(side ? ['%'] : [])];
    const rows = tableLines.map((line, index) => [
      nameOf(line),
      ...(hasCode ? [codeOf(line)] : []),
      `${formatExact(line.quantity)} ${line.unit ?? ''}`.trim(),
      printedRate(line.unit_price ?? 0),
      ...(hasDiscount ? [percent(line.discount)] : []),
      ...(hasTax ? [`${formatExact(rateOf(line))} %`] : []),
      ...(side ? [formatPercent(shareOf(line))] : []),
      formatAmount(amounts[index]),
    ]);
    return tableLines.length ? [{ name, columns: columns([t('Item'), ...(hasCode ? [code] : [])], [...figures, t('Amount')]), rows }] : [];
  };
  return [...tableOf(t('Services'), 'SAC', services, sums.services), ...tableOf(t('Parts'), 'HSN', parts, sums.parts)];
}
