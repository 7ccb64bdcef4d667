/** The value of a number field: a number, the text while the user is typing, or nothing. */
export type Amount = number | string | null | undefined;

/** Empty values and incomplete input ("-") count as 0. */
export function toNumber(value: Amount): number {
  const number = Number(value ?? 0);
  return Number.isFinite(number) ? number : 0;
}

/** The largest relative error of a floating-point sum of hundreds of lines. */
const RELATIVE_ERROR = 2e-15;
/** The largest correction for that error, in units of the last digit. Limits the effect on huge amounts, whose cents must stay. */
const MAX_CORRECTION = 0.01;

/** Rounds halves away from zero, even if their floating-point value is slightly lower: 1.005 is stored as 1.00499… */
export function round(value: number, decimals = 2): number {
  const factor = 10 ** decimals;
  const exact = Math.abs(value) * factor;
  const rounded = Math.round(exact + Math.min(exact * RELATIVE_ERROR, MAX_CORRECTION)) / factor;
  return value < 0 && rounded ? -rounded : rounded;
}

/** Distributes a rounded sum in the ratio of `parts`, to the cent, so that the results add up to it. Parts of 0 get 0. */
export function apportion(sum: number, parts: readonly number[]): number[] {
  const total = parts.reduce((all, part) => all + part, 0);
  let [partsSoFar, distributed] = [0, 0];
  return parts.map((part) => {
    const before = distributed;
    partsSoFar += part;
    distributed = total && round((sum * partsSoFar) / total);
    return round(distributed - before);
  });
}

/**
 * Rounds `parts` so that they add up to `sum`. The rounding difference goes to the largest part with a fraction of a cent, since readers
 * notice a change in a whole amount.
 */
export function roundToSum(sum: number, parts: readonly number[]): number[] {
  const rounded = parts.map((part) => round(part));
  const indexes = [...parts.keys()];
  const uneven = indexes.filter((index) => round(parts[index]!, 6) !== rounded[index]);
  const [largest = -1] = (uneven.length ? uneven : indexes).sort((a, b) => rounded[b]! - rounded[a]!);
  const rest = round(sum - rounded.reduce((all, part) => all + part, 0));
  // with hundreds of parts below a cent, the difference can exceed the largest part
  if (rest < 0 && rounded[largest]! + rest < 0) return apportion(sum, parts);
  return rounded.map((part, index) => (index === largest ? round(part + rest) : part));
}

function formatter(minimumFractionDigits: number, maximumFractionDigits: number) {
  // created on first use, since creating a formatter is slow on phones
  let numbers: Intl.NumberFormat | undefined;
  return (value: Amount): string => {
    if (value === null || value === undefined || value === '' || Number.isNaN(Number(value))) return '';
    numbers ??= new Intl.NumberFormat('en', { minimumFractionDigits, maximumFractionDigits });
    return numbers.format(round(Number(value), maximumFractionDigits));
  };
}
/** "1,180.00" in every language; an empty text for values that aren't numbers. */
export const formatAmount = formatter(2, 2);
/** "₹500.00" for use in a sentence. The direction marks keep the symbol in front of the amount in Arabic. */
export function moneyText(currency = '', value: Amount): string {
  const symbol = /[\u0590-\u08ff]/.test(currency) ? `\u2068${currency}\u2069` : currency;
  return `\u2066${symbol}${formatAmount(value)}\u2069`;
}
/** A unit price, which may have fractions of a cent: "0.125". */
export const formatRate = formatter(2, 4);
/** A rate as it was typed: "0.125". A rate calculated by removing tax may have endless decimals and is shown with two. */
export const printedRate = (rate: Amount) => (round(toNumber(rate), 4) === toNumber(rate) ? formatRate(rate) : formatAmount(rate));
/** All decimals that there are, up to four: "1,200.5", "38,450". */
export const formatExact = formatter(0, 4);
/** An exchange rate: "83.333". */
export const formatExchange = formatter(3, 3);
/** A discount or share in percent: "12.5". For tax rates use `formatExact`, since 8.875 % must not be rounded. */
export const formatPercent = formatter(0, 2);
