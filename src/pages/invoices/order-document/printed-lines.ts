import type { PartBreakupItem, ServiceBreakupItem } from '#backend/orders';
import type { InvoiceType } from '#backend/value-types';
import { roundToSum, formatAmount, printedRate, toNumber } from '#rules/money/rounding';
import { costOf, customerPercentage } from '#rules/money/split';
import { componentRateInfo } from '#rules/money/tax-components';

export type PrintedItem = PartBreakupItem | ServiceBreakupItem;

/** A line as it is printed, or one side's share of it on a split bill. The rate excludes tax. */
function printedLine(item: PrintedItem, amount: number, side?: InvoiceType) {
  const { name, code, unit } =
    'part_id' in item ? { name: item.part_name, code: item.hsn, unit: item.unit } : { name: item.service_name, code: item.sac, unit: '' };
  return {
    name,
    code,
    taxes: (item.tax_category?.tax_component_list ?? []).map(({ tax_component_name: tax, value }) => ({
      tax,
      rate: componentRateInfo(item, value),
    })),
    quantity: `${formatAmount(item.quantity)} ${unit ?? ''}`.trim(),
    rate: printedRate(toNumber(item.unit_price)),
    discount: `${formatAmount(item.discount || 0)}%`,
    ...(side && { share: formatAmount(side === 'CUSTOMER' ? customerPercentage(item) : item.insurance_percentage) }),
    amount: formatAmount(amount),
  };
}

/** The printed lines of a table. Their amounts exclude tax and are rounded so that they add up to `cost`. */
export function printedLines(items: readonly PrintedItem[], cost: number, side?: InvoiceType) {
  const amounts = roundToSum(
    cost,
    items.map((item) => costOf(item, side)),
  );
  return items.map((item, index) => printedLine(item, amounts[index]!, side));
}
