import { latinDigits } from '#core/words/text';
import { currencies } from './currency-signs';

/** Why a text has no number: it says something else, or it can mean two of them. */
export type Unread = 'NOT_A_NUMBER' | 'UNCLEAR_NUMBER';

interface Reading {
  /** Decimals stand behind a comma where it was written: "1.180" and "1,180" can both be more than a thousand or little more than one. */
  hasCommas?: boolean;
  /** A sign of percent may stand behind it. */
  isPercent?: boolean;
  /** Nobody writes three decimals there: "45.200" are kilometres by the thousand. */
  isOdometer?: boolean;
}

const SIGNS = currencies
  .flatMap(({ currency_code, currency_symbol }) => [currency_code, currency_symbol.replace(/\.$/, '')])
  .sort((a, b) => b.length - a.length)
  .map((sign) => sign.replace(/[.$]/g, '\\$&'))
  .join('|');
/** "₹ 100", "Rs.100", "100 SAR", and "100/-" as Indian bills have it. A minus stays. */
const CURRENCY = new RegExp(`^(-?)\\s*(?:${SIGNS})\\.?\\s*(?=[-\\d.,])|(?<=\\d)\\s*(?:(?:${SIGNS})\\.?|/-)$`, 'i');

const DISTANCE = /(\d)\s*(?:kms?|mi|miles?|كم)\.?$/i;
const PERCENT = /(\d)\s*[%٪]$/;

const known = new Map<string, boolean>();
/** Germany, Spain and Brazil write 1.180,50; India, Saudi Arabia and the United States don't. */
export function hasCommaDecimals(country = ''): boolean {
  if (!country) return false;
  if (!known.has(country)) {
    const { language, region } = new Intl.Locale('und', { region: country === 'USA' ? 'US' : country }).maximize();
    known.set(country, new Intl.NumberFormat(`${language}-${region}-u-nu-latn`).format(0.5).includes(','));
  }
  return known.get(country)!;
}

/** Any keyboard's digits and signs as the Latin one has them. */
const plain = (typed: string) =>
  latinDigits(typed)
    .replace(/[\u200e\u200f\u2066-\u2069]/g, '')
    .replaceAll('−', '-')
    .replaceAll('،', ',')
    .replaceAll('٬', "'")
    .trim();

/**
 * A number as people type, paste and upload it, with any keyboard's digits: "1,234.50", "1.234,50", "1 234", "1,20,000" and "12,5" alike.
 * Null where nothing stands.
 */
export function readNumber(typed: string, { hasCommas, isPercent, isOdometer }: Reading = {}): number | null | Unread {
  const latin = plain(typed).replace(isPercent ? PERCENT : isOdometer ? DISTANCE : CURRENCY, '$1');
  if (!latin) return null;
  // this sign stands before decimals alone
  const isArabic = latin.includes('٫');
  const [, sign = '', digits] = /^(-?)((?=.*\d)[\d.,'’\s]+)$/.exec(latin.replace('٫', '.')) ?? [];
  if (!digits) return 'NOT_A_NUMBER';
  const marks = digits.replace(/\d/g, '');
  const last = marks.at(-1) ?? '';
  const isFraction = ['.', ','].includes(last) && marks.indexOf(last) === marks.length - 1;
  const end = isFraction ? digits.lastIndexOf(last) : digits.length;
  const [whole, fraction] = [digits.slice(0, end), digits.slice(end + 1)];
  if (!/^(\d*|\d{1,3}(?:(\D)\d{2,3}(?:\2\d{2,3})*)?(?<=\D\d{3}))$/.test(whole)) return 'NOT_A_NUMBER';
  const mayBeGroup = !isArabic && marks.length === 1 && fraction.length === 3 && /^[1-9]\d{0,2}$/.test(whole);
  if (mayBeGroup && hasCommas && !isOdometer) return 'UNCLEAR_NUMBER';
  if (mayBeGroup && (last === ',' || isOdometer)) return Number(sign + whole + fraction);
  return Number(`${sign}${whole.replace(/\D/g, '') || 0}.${fraction}`);
}

/** How to write the two numbers that "1,180" can be, so that each is clear: with three decimals, a zero follows. */
export function readings(typed: string): { whole: string; fraction: string } {
  const [, sign = '', whole = '', decimals = ''] = /(-?)\.*(\d+)[.,](\d{3})/.exec(plain(typed).replace(/[^\d.,-]/g, '')) ?? [];
  return {
    whole: sign + whole + decimals,
    fraction: sign + (decimals.endsWith('0') ? Number(`${whole}.${decimals}`) : `${whole}.${decimals}0`),
  };
}
