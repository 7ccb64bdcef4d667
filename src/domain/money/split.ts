import type { InvoiceType } from '../../backend/words';
import { lineAmounts, type Amounts, type PricedLine } from './line';
import { round, toNumber, type Amount } from './rounding';
import { sumAmounts, type Totals } from './totals';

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
export type SplitBill = Record<InvoiceType, SplitSide> & {
  /** False when a charge is negative, or both are more than the insurer bears before tax. */
  chargesFit: boolean;
};

export const customerPercentage = ({ insurance_percentage }: SplitLine) => round(100 - toNumber(insurance_percentage), 4);

/** A line without one belongs to neither side. */
export const hasShare = ({ insurance_percentage: share }: SplitLine) => share !== '' && Number(share ?? -1) >= 0;

const FIGURES = ['price', 'discount', 'cost', 'tax', 'total'] as const;
const each = (figure: (name: keyof Amounts) => number) =>
  Object.fromEntries(FIGURES.map((name) => [name, figure(name)])) as unknown as Amounts;

/** What lines cost each side. The customer pays what the insurer doesn't, so that rounding neither loses nor adds a cent. */
export function splitAmounts(lines: readonly SplitLine[]): Record<InvoiceType, Amounts> {
  const shared = lines.filter(hasShare).map((line) => ({ whole: lineAmounts(line), percent: toNumber(line.insurance_percentage) }));
  const whole = sumAmounts(shared.map((line) => line.whole));
  const insurer = sumAmounts(shared.map((line) => each((name) => (line.whole[name] * line.percent) / 100)));
  return { INSURANCE: insurer, CUSTOMER: each((name) => round(whole[name] - insurer[name])) };
}

export function splitBill(
  services: readonly SplitLine[],
  parts: readonly SplitLine[],
  { salvage, deductibles }: InsuranceCharges,
): SplitBill {
  const charges = round(toNumber(salvage) + toNumber(deductibles));
  const split = { services: splitAmounts(services), parts: splitAmounts(parts), order: splitAmounts([...services, ...parts]) };
  const side = (type: InvoiceType, charged: number): SplitSide => {
    const totals = { services: split.services[type], parts: split.parts[type], order: split.order[type] };
    return { ...totals, payable: round(totals.order.total + charged) };
  };
  return {
    CUSTOMER: side('CUSTOMER', charges),
    INSURANCE: side('INSURANCE', -charges),
    chargesFit: Math.min(toNumber(salvage), toNumber(deductibles)) >= 0 && charges <= split.order.INSURANCE.cost,
  };
}
