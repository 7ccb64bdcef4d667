import type { BreakupItem } from '#backend/orders';
import type { ServicePackage } from '#backend/packages';
import type { Amounts, RateTerms } from '#rules/money/line';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf } from '#rules/money/tax';
import { sumAmounts } from '#rules/money/totals';
import { orderFromCart, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';

/** A package has either the discounts of its lines, or its own discount, which is taken off their total. */
export function packagePrice(lines: readonly Amounts[], typedDiscount: Amount) {
  const { discount: lineDiscounts, total } = sumAmounts(lines);
  const discount = lineDiscounts || toNumber(typedDiscount);
  return { discount, mrp: lineDiscounts ? total : round(total - discount) };
}

/** The lines of a package as they are stored. */
export function packageLines(services: readonly ServiceLineItem[], parts: readonly PartLineItem[], terms: RateTerms) {
  // without tax, it makes no difference whether the rate includes it
  const toStoredLine = <L extends BreakupItem>(line: L): L => ({
    ...line,
    tax_inclusive: (line.tax_inclusive && taxRateOf(line.tax_category) > 0) || undefined,
  });
  const { services_break_up, parts_break_up } = orderFromCart(services, parts, terms);
  return {
    services_json: services_break_up.map(toStoredLine),
    parts_json: parts_break_up.map((line) => ({ ...toStoredLine(line), done: false })),
  };
}

/** If one line was entered with its tax included, all lines of its type were. Lines without tax don't show it. */
export function packageTerms({ services_json, parts_json }: Partial<ServicePackage>, isGstActive: boolean): RateTerms {
  const isInclusive = (lines: readonly BreakupItem[] = [], byDefault: boolean) =>
    isGstActive && (lines.some(({ unit_price }) => unit_price) ? lines.some(({ tax_inclusive }) => tax_inclusive) : byDefault);
  return { isGstActive, serviceTaxInclusive: isInclusive(services_json, false), partTaxInclusive: isInclusive(parts_json, true) };
}
