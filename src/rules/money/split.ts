import type { InvoiceType } from '#backend/words';
import { lineAmounts, type Amounts, type PricedLine } from './line';
import { apportion, round, toNumber, type Amount } from './rounding';
import { sumAmounts, type Sums, sumsByKind, type SumsByKind } from './totals';

export type SplitLine = PricedLine & {
  /** The insurer's share in percent; the customer pays the rest. */
  insurance_percentage?: Amount;
};
/** Both are paid by the customer and come off the insurer's bill. */
export interface InsuranceCharges {
  salvage: Amount;
  deductibles: Amount;
}
export interface SplitTotals extends SumsByKind {
  order: Sums;
}
export interface SplitSide extends SplitTotals {
  /** What the side pays once salvage and deductibles have changed sides. */
  payable: number;
}
export type SplitBill = Record<InvoiceType, SplitSide> & {
  /** False when a charge is negative, or both are more than the insurer bears before tax. */
  chargesFit: boolean;
};

export const customerPercentage = ({ insurance_percentage }: SplitLine) => round(100 - toNumber(insurance_percentage), 4);

/** Whether a line names the insurer's share. A line without one belongs to neither side. */
export const hasShare = ({ insurance_percentage: share }: SplitLine) => share !== '' && Number(share ?? -1) >= 0;

/** The lines of which one side bears something, with so much of each. */
export const borneBy = (side: InvoiceType, lines: readonly SplitLine[]): SplitLine[] =>
  lines.filter(hasShare).flatMap((line) => {
    const percent = side === 'INSURANCE' ? toNumber(line.insurance_percentage) : customerPercentage(line);
    return percent ? { ...line, quantity: (toNumber(line.quantity) * percent) / 100 } : [];
  });

/** What one side bears of each line. */
export const sharesOf = (lines: readonly SplitLine[], side: InvoiceType): Amounts[] => borneBy(side, lines).map(lineAmounts);

/** What a line costs before tax, exactly: all of it, or what one side bears. */
export const costOf = (line: SplitLine, side?: InvoiceType): number =>
  (side ? sharesOf([line], side)[0]?.cost : lineAmounts(line).cost) ?? 0;

/** What lines cost each side. The customer pays what the insurer doesn't, so that rounding neither loses nor adds a cent. */
export function splitAmounts(lines: readonly SplitLine[]): Record<InvoiceType, Sums> {
  const whole = sumAmounts(lines.filter(hasShare).map(lineAmounts));
  const taxOf = (side: InvoiceType) => sharesOf(lines, side).reduce((sum, { tax }) => sum + tax, 0);
  const { total } = sumAmounts(sharesOf(lines, 'INSURANCE'));
  const [tax = 0] = apportion(whole.tax, [taxOf('INSURANCE'), taxOf('CUSTOMER')]);
  const cost = round(total - tax);
  return {
    INSURANCE: { cost, tax, total },
    CUSTOMER: { cost: round(whole.cost - cost), tax: round(whole.tax - tax), total: round(whole.total - total) },
  };
}

export function splitTotals(services: readonly SplitLine[], parts: readonly SplitLine[]): Record<InvoiceType, SplitTotals> {
  const sums = splitAmounts([...services, ...parts]);
  const totals = (side: InvoiceType): SplitTotals => ({
    ...sumsByKind(sums[side], sharesOf(services, side), sharesOf(parts, side)),
    order: sums[side],
  });
  return { CUSTOMER: totals('CUSTOMER'), INSURANCE: totals('INSURANCE') };
}

export function splitBill(
  services: readonly SplitLine[],
  parts: readonly SplitLine[],
  { salvage, deductibles }: InsuranceCharges,
): SplitBill {
  const charges = round(toNumber(salvage) + toNumber(deductibles));
  const { CUSTOMER, INSURANCE } = splitTotals(services, parts);
  return {
    CUSTOMER: { ...CUSTOMER, payable: round(CUSTOMER.order.total + charges) },
    INSURANCE: { ...INSURANCE, payable: round(INSURANCE.order.total - charges) },
    chargesFit: Math.min(toNumber(salvage), toNumber(deductibles)) >= 0 && charges <= INSURANCE.order.cost,
  };
}
