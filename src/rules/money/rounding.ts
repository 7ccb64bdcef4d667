/** What a field holds: a number, its text while it is being typed, or nothing. */
export type Amount = number | string | null | undefined;

/** Nothing, and what isn't a number yet ("-"), count as 0. */
export function toNumber(value: Amount): number {
  const number = Number(value ?? 0);
  return Number.isFinite(number) ? number : 0;
}

/** The share of a value that binary fractions may be off by, after hundreds of lines were added up. */
const OFF = 2e-15;
/** The most that is put right for that, in units of the last digit: huge amounts keep their cents. */
const MOST_OFF = 0.01;

/** Halves away from zero, also where binary fractions lie a trifle below them: 1.005 is held as 1.00499… */
export function round(value: number, decimals = 2): number {
  const factor = 10 ** decimals;
  const exact = Math.abs(value) * factor;
  const rounded = Math.round(exact + Math.min(exact * OFF, MOST_OFF)) / factor;
  return value < 0 && rounded ? -rounded : rounded;
}

/** Shares out the cents of a rounded sum in the ratio of its parts. They add up to it again, and what is nothing gets nothing. */
export function apportion(sum: number, parts: readonly number[]): number[] {
  const whole = parts.reduce((all, part) => all + part, 0);
  let [reached, given] = [0, 0];
  return parts.map((part) => {
    const before = given;
    reached += part;
    given = whole && round((sum * reached) / whole);
    return round(given - before);
  });
}

/**
 * Rounds what a sum is made up of. So that a reader who adds it up finds the sum, one takes what rounding leaves: the largest of those that had
 * parts of a cent, since everybody knows what a whole amount should be.
 */
export function addingUp(sum: number, parts: readonly number[]): number[] {
  const rounded = parts.map((part) => round(part));
  const places = [...parts.keys()];
  const uneven = places.filter((index) => round(parts[index]!, 6) !== rounded[index]);
  const [largest = -1] = (uneven.length ? uneven : places).sort((a, b) => rounded[b]! - rounded[a]!);
  const rest = round(sum - rounded.reduce((all, part) => all + part, 0));
  // hundreds of parts below a cent may leave more than the largest one has
  if (rest < 0 && rounded[largest]! + rest < 0) return apportion(sum, parts);
  return rounded.map((part, index) => (index === largest ? round(part + rest) : part));
}

function formatter(minimumFractionDigits: number, maximumFractionDigits: number) {
  // made when first used: making one costs a slow phone what a small page costs
  let numbers: Intl.NumberFormat | undefined;
  return (value: Amount): string => {
    if (value === null || value === undefined || value === '' || Number.isNaN(Number(value))) return '';
    numbers ??= new Intl.NumberFormat('en', { minimumFractionDigits, maximumFractionDigits });
    return numbers.format(round(Number(value), maximumFractionDigits));
  };
}
/** "1,180.00", the same in every language; nothing for what isn't a number. */
export const formatAmount = formatter(2, 2);
/** "₹500.00" within a sentence. The signs around it keep the currency before its amount in Arabic, as everywhere else. */
export function moneyText(currency = '', value: Amount): string {
  const symbol = /[\u0590-\u08ff]/.test(currency) ? `\u2068${currency}\u2069` : currency;
  return `\u2066${symbol}${formatAmount(value)}\u2069`;
}
/** The price of one unit, which may have parts of a cent: "0.125". */
export const formatRate = formatter(2, 4);
/** "0.125" as it was typed. A rate that tax was taken out of has no end, and shows its cents. */
export const printedRate = (rate: Amount) => (round(toNumber(rate), 4) === toNumber(rate) ? formatRate(rate) : formatAmount(rate));
/** As it is known: "1,200.5", "38,450". */
export const formatExact = formatter(0, 4);
/** What one currency is worth in another: "83.333". */
export const formatExchange = formatter(3, 3);
/** "12.5": a discount or a share. A tax is shown with `formatExact`: 8.875 % is a rate of its own. */
export const formatPercent = formatter(0, 2);
