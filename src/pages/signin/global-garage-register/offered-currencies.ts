import type { Country, Currency } from '#core/session/records';

/** The country's currencies, or all if it has none. The garage's own currency is always included. */
export function offeredCurrencies(country: Country | undefined, all: Currency[], own?: string): Currency[] {
  const offered = country?.currencies?.length ? country.currencies : all;
  const isOwn = ({ currency_code }: Currency) => currency_code === own;
  return offered.some(isOwn) ? offered : [...offered, ...all.filter(isOwn)];
}
