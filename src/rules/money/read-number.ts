import { latinDigits } from '#core/words/text';
import { currencies } from './currency-list';

/** Why a text can't be read as a number: it isn't one, or it could mean two different ones. */
export type Unread = 'NOT_A_NUMBER' | 'UNCLEAR_NUMBER';

interface Reading {
  /** Whether the user's country writes decimals after a comma. Without it, "1.180" and "1,180" could be 1180 or 1.18. */
  hasCommas?: boolean;
  /** Whether a percent sign is allowed at the end. */
  isPercent?: boolean;
  /** An odometer never has three decimals, so "45.200" is 45,200 km. */
  isOdometer?: boolean;
}

const SYMBOLS = currencies
  .flatMap(({ currency_code, currency_symbol }) => [currency_code, currency_symbol.replace(/\.$/, '')])
  .sort((a, b) => b.length - a.length)
  .map((symbol) => symbol.replace(/[.$]/g, '\\$&'))
  .join('|');
/** "₹ 100", "Rs.100", "100 SAR", and "100/-" as on Indian bills. A minus sign is kept. */
const CURRENCY = new RegExp(`^(-?)\\s*(?:${SYMBOLS})\\.?\\s*(?=[-\\d.,])|(?<=\\d)\\s*(?:(?:${SYMBOLS})\\.?|/-)$`, 'i');

const DISTANCE = /(\d)\s*(?:kms?|mi|miles?|كم)\.?$/i;
const PERCENT = /(\d)\s*[%٪]$/;

const commaDecimals = new Map<string, boolean>();
/** Germany, Spain and Brazil write 1.180,50; India, Saudi Arabia and the United States write 1,180.50. */
export function hasCommaDecimals(country = ''): boolean {
  if (!country) return false;
  if (!commaDecimals.has(country)) {
    const { language, region } = new Intl.Locale('und', { region: country === 'USA' ? 'US' : country }).maximize();
    commaDecimals.set(country, new Intl.NumberFormat(`${language}-${region}-u-nu-latn`).format(0.5).includes(','));
  }
  return commaDecimals.get(country)!;
}

/** Replaces digits and separators of other scripts by Latin ones. */
const plain = (typed: string) =>
  latinDigits(typed)
    .replace(/[\u200e\u200f\u2066-\u2069]/g, '')
    .replaceAll('−', '-')
    .replaceAll('،', ',')
    .replaceAll('٬', "'")
    .trim();

/**
 * Reads a number as people type, paste or upload it, in any script: "1,234.50", "1.234,50", "1 234", "1,20,000" and "12,5". Null if the
 * text is empty.
 */
export function readNumber(typed: string, { hasCommas, isPercent, isOdometer }: Reading = {}): number | null | Unread {
  const latin = plain(typed).replace(isPercent ? PERCENT : isOdometer ? DISTANCE : CURRENCY, '$1');
  if (!latin) return null;
  // the Arabic decimal separator, which is never used for thousands
  const isArabic = latin.includes('٫');
  const [, sign = '', digits] = /^(-?)((?=.*\d)[\d.,'’\s]+)$/.exec(latin.replace('٫', '.')) ?? [];
  if (!digits) return 'NOT_A_NUMBER';
  const separators = digits.replace(/\d/g, '');
  const last = separators.at(-1) ?? '';
  const isFraction = ['.', ','].includes(last) && separators.indexOf(last) === separators.length - 1;
  const end = isFraction ? digits.lastIndexOf(last) : digits.length;
  const [whole, fraction] = [digits.slice(0, end), digits.slice(end + 1)];
  if (!/^(\d*|\d{1,3}(?:(\D)\d{2,3}(?:\2\d{2,3})*)?(?<=\D\d{3}))$/.test(whole)) return 'NOT_A_NUMBER';
  const mayBeGroup = !isArabic && separators.length === 1 && fraction.length === 3 && /^[1-9]\d{0,2}$/.test(whole);
  if (mayBeGroup && hasCommas && !isOdometer) return 'UNCLEAR_NUMBER';
  if (mayBeGroup && (last === ',' || isOdometer)) return Number(sign + whole + fraction);
  return Number(`${sign}${whole.replace(/\D/g, '') || 0}.${fraction}`);
}

/** How to write the two possible meanings of "1,180" unambiguously. A fraction with three decimals gets a fourth one, a zero. */
export function readings(typed: string): { whole: string; fraction: string } {
  const [, sign = '', whole = '', decimals = ''] = /(-?)\.*(\d+)[.,](\d{3})/.exec(plain(typed).replace(/[^\d.,-]/g, '')) ?? [];
  return {
    whole: sign + whole + decimals,
    fraction: sign + (decimals.endsWith('0') ? Number(`${whole}.${decimals}`) : `${whole}.${decimals}0`),
  };
}
