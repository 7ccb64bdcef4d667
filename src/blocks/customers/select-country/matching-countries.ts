import type { Country } from '#core/session/records';
import { latinDigits } from '#core/words/text';

/** By a part of the name or of the telephone code. */
export function matchingCountries(countries: Country[], search: string): Country[] {
  const sought = search.trim().toLowerCase();
  const code = latinDigits(sought).replace(/^\+/, '');
  return sought
    ? countries.filter(
        ({ country_name, phone_code }) => country_name.toLowerCase().includes(sought) || (!!code && String(phone_code).includes(code)),
      )
    : countries;
}
