import { lineAmounts, type Amounts, type PricedLine } from './line';
import { round, toNumber, type Amount } from './rounding';
import { totalsOf, type Totals } from './totals';

export type SplitLine = PricedLine & {
  /** The insurer's share in percent; the customer pays the rest. */
  insurance_percentage?: Amount;
};
/** Both are paid by the customer and come off the insurer's bill. */
export interface InsuranceCharges {
  salvage: Amount;
  deductibles: Amount;
}
export interface SplitSide extends Totals {
  /** What the side pays once salvage and deductibles have changed sides. */
  payable: number;
}
export interface SplitBill {
  customer: SplitSide;
  insurer: SplitSide;
  /** False when the charges are more than the insurer bears before tax. */
  chargesFit: boolean;
}

/** The part of a line that falls on one side. */
export const shareOf = (line: Amounts, percent: number): Amounts => ({
  price: (line.price * percent) / 100,
  discount: (line.discount * percent) / 100,
  cost: (line.cost * percent) / 100,
  tax: (line.tax * percent) / 100,
  total: (line.total * percent) / 100,
});

export const customerPercentage = ({ insurance_percentage }: SplitLine) => 100 - toNumber(insurance_percentage);

/** A line without one belongs to neither side. */
export const hasShare = ({ insurance_percentage: share }: SplitLine) => share !== '' && Number(share ?? -1) >= 0;

export function splitBill(
  services: readonly SplitLine[],
  parts: readonly SplitLine[],
  { salvage, deductibles }: InsuranceCharges,
): SplitBill {
  const charges = toNumber(salvage) + toNumber(deductibles);
  const side = (percentOf: (line: SplitLine) => number, charged: number): SplitSide => {
    const shares = (lines: readonly SplitLine[]) => lines.filter(hasShare).map((line) => shareOf(lineAmounts(line), percentOf(line)));
    const totals = totalsOf(shares(services), shares(parts));
    return { ...totals, payable: round(totals.order.total + charged) };
  };
  const insurer = side((line) => toNumber(line.insurance_percentage), -charges);
  return { customer: side(customerPercentage, charges), insurer, chargesFit: round(charges) <= insurer.order.cost };
}
