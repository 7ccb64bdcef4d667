import type { Country } from '#core/session/records';
import { latinDigits } from '#core/words/text';
import { locale } from '#core/words/translation';

/** As the user's language calls it. */
export function countryName({ country_code, country_name }: Country, language = locale()): string {
  const region = country_code === 'USA' ? 'US' : country_code;
  const names = new Intl.DisplayNames(language, { type: 'region', fallback: 'none' });
  return (/^[A-Z]{2}$/.test(region) && names.of(region)) || country_name;
}

export interface NamedCountry {
  country: Country;
  name: string;
}

/** As they stand in a list: by their names. */
export const namedCountries = (countries: readonly Country[], language = locale()): NamedCountry[] =>
  countries
    .map((country) => ({ country, name: countryName(country, language) }))
    .sort((one, other) => one.name.localeCompare(other.name, language));

/** Without accents and hamzas, which many leave out. */
const bare = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** By a part of the name, also of the English one, or of the telephone code. */
export function matchingCountries(countries: NamedCountry[], search: string): NamedCountry[] {
  const sought = bare(search.trim());
  const code = latinDigits(sought).replace(/^\+/, '');
  return countries.filter(
    ({ name, country: { country_name, phone_code } }) =>
      [name, country_name].some((one) => bare(one).includes(sought)) || (!!code && String(phone_code).includes(code)),
  );
}
