import type { InvoiceType } from '#backend/value-types';
import { lineAmounts, type Amounts, type PricedLine } from './line';
import { apportion, round, toNumber, type Amount } from './rounding';
import { sumAmounts, type Sums, sumsByKind, type SumsByKind } from './totals';

export type SplitLine = PricedLine & {
  /** The insurer's share in percent. The customer pays the rest. */
  insurance_percentage?: Amount;
};
/** Both are paid by the customer and reduce the insurer's bill. */
export interface InsuranceCharges {
  salvage: Amount;
  deductibles: Amount;
}
export interface SplitTotals extends SumsByKind {
  order: Sums;
}
export interface SplitSide extends SplitTotals {
  /** What this side pays, including salvage and deductibles. */
  payable: number;
}
export type SplitBill = Record<InvoiceType, SplitSide> & {
  /** False if a charge is negative, or if both together exceed the insurer's share before tax. */
  chargesFit: boolean;
};

export const customerPercentage = ({ insurance_percentage }: SplitLine) => round(100 - toNumber(insurance_percentage), 4);

/** Whether the line states the insurer's share. Without it, the line belongs to neither side. */
export const hasShare = ({ insurance_percentage: share }: SplitLine) => share !== '' && Number(share ?? -1) >= 0;

/** The lines that one side pays for, each with the quantity reduced to its share. */
export const linesPaidBy = (side: InvoiceType, lines: readonly SplitLine[]): SplitLine[] =>
  lines.filter(hasShare).flatMap((line) => {
    const percent = side === 'INSURANCE' ? toNumber(line.insurance_percentage) : customerPercentage(line);
    return percent ? { ...line, quantity: (toNumber(line.quantity) * percent) / 100 } : [];
  });

/** One side's share of each line. */
export const sharesOf = (lines: readonly SplitLine[], side: InvoiceType): Amounts[] => linesPaidBy(side, lines).map(lineAmounts);

/** The unrounded cost of a line before tax: all of it, or one side's share. */
export const costOf = (line: SplitLine, side?: InvoiceType): number =>
  (side ? sharesOf([line], side)[0]?.cost : lineAmounts(line).cost) ?? 0;

/**
 * Splits the cost of lines between customer and insurer. The customer's part is the rest, so that rounding neither loses nor adds a cent.
 */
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
