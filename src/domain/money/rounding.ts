/** What a field holds: a number, its text while it is being typed, or nothing. */
export type Amount = number | string | null | undefined;

/** Nothing, and what isn't a number yet ("-"), count as 0. */
export function toNumber(value: Amount): number {
  const number = Number(value ?? 0);
  return Number.isFinite(number) ? number : 0;
}

/** More than binary fractions are off by after adding up hundreds of lines, and less than a cent in any amount. */
const OFF = 2e-15;

/** Halves away from zero, also where binary fractions lie a trifle below them: 1.005 is held as 1.00499… */
export function round(value: number, decimals = 2): number {
  const factor = 10 ** decimals;
  const rounded = Math.round(Math.abs(value) * factor * (1 + OFF)) / factor;
  return value < 0 && rounded ? -rounded : rounded;
}

const twoDecimals = new Intl.NumberFormat('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** "1,180.00", the same in every language; nothing for what isn't a number. */
export const formatAmount = (value: Amount): string =>
  value === null || value === undefined || value === '' || Number.isNaN(Number(value)) ? '' : twoDecimals.format(round(Number(value)));
