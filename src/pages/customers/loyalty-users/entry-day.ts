import { localTime } from '#core/words/dates';

const ENDINGS: Partial<Record<Intl.LDMLPluralRule, string>> = { one: 'st', two: 'nd', few: 'rd' };
const order = new Intl.PluralRules('en', { type: 'ordinal' });

/** The garage's day of a UTC time: "Mar 5th 24". Empty for entries without one, which some backends say in words. */
export function entryDay(time: string | undefined, zone: string | undefined): string {
  if (!time || time === 'Invalid date') return '';
  const [day = '', month, year = ''] = localTime(time, zone).split(' ');
  return `${month} ${Number(day)}${ENDINGS[order.select(Number(day))] ?? 'th'} ${year.slice(2)}`;
}
