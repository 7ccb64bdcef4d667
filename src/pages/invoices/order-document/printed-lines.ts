import type { PartBreakupItem, ServiceBreakupItem } from '../../../backend/orders';
import { lineAmounts } from '../../../domain/money/line';
import { formatAmount } from '../../../domain/money/rounding';
import { componentRateInfo } from '../../../domain/money/tax-components';

export type PrintedItem = PartBreakupItem | ServiceBreakupItem;

/** A line of an order as its customer reads it. The rate has no tax yet. */
export function printedLine(item: PrintedItem) {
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
    rate: formatAmount(item.unit_price || 0),
    discount: `${formatAmount(item.discount || 0)}%`,
    amount: formatAmount(lineAmounts(item).cost),
  };
}
