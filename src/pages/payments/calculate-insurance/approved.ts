import { round, toNumber, type Amount } from '#rules/money/rounding';

/** How much of an invoice an insurer has approved, in percent with three decimals. 0 if an amount is missing or invalid. */
export function approvedPercent(approved: Amount, invoice: Amount): string {
  const [part, whole] = [toNumber(approved), toNumber(invoice)];
  return part > 0 && part <= whole ? round((part / whole) * 100, 3).toFixed(3) : '0';
}
