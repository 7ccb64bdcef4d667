import { round, toNumber, type Amount } from '#rules/money/rounding';

/** What an insurer approved of an invoice, in percent with three decimals. 0 while there is nothing to compare. */
export function approvedPercent(approved: Amount, invoice: Amount): string {
  const [part, whole] = [toNumber(approved), toNumber(invoice)];
  return part > 0 && part <= whole ? round((part / whole) * 100, 3).toFixed(3) : '0';
}
