import type { Country } from '#core/session/records';
import { bare, latinDigits } from '#core/words/text';
import { locale } from '#core/words/translation';

const regionOf = ({ country_code }: Country) => (country_code === 'USA' ? 'US' : country_code);

function namesIn(language: string): (country: Country) => string {
  const names = new Intl.DisplayNames(language, { type: 'region', fallback: 'none' });
  return (country) => (/^[A-Z]{2}$/.test(regionOf(country)) && names.of(regionOf(country))) || country.country_name;
}

/** As the user's language calls it. */
export const countryName = (country: Country, language = locale()): string => namesIn(language)(country);

export interface NamedCountry {
  country: Country;
  name: string;
  /** What people call it, also in the app's other languages. */
  names: string[];
  /** What stands for it only when it is typed as a whole. */
  codes: string[];
}

/** People write these in any language. */
const SHORT_NAMES: Record<string, string[]> = {
  AE: ['uae'],
  GB: ['uk', 'great britain', 'england'],
  NL: ['holland'],
  SA: ['ksa'],
  TR: ['turkey'],
  US: ['usa', 'america', 'eeuu'],
};
/** Spain and Latin America don't call all countries the same. */
const LANGUAGES = ['en', 'es', 'es-419', 'ar'];

/** As they stand in a list: by their names. */
export function namedCountries(countries: readonly Country[], language = locale()): NamedCountry[] {
  const nameOf = namesIn(language);
  const others = LANGUAGES.map(namesIn);
  return countries
    .map((country) => {
      const name = nameOf(country);
      const region = regionOf(country);
      const names = [name, country.country_name, ...others.map((other) => other(country))].map(dotless);
      return { country, name, names, codes: [region.toLowerCase(), ...(SHORT_NAMES[region] ?? [])] };
    })
    .sort((item, other) => item.name.localeCompare(other.name, language));
}

/** "U.A.E." is typed without its dots. */
const dotless = (text: string) => bare(text).replaceAll('.', '');

/** By a part of a name, a short form or a part of the telephone code. */
export function matchingCountries(countries: NamedCountry[], search: string): NamedCountry[] {
  const query = dotless(search.trim());
  const phone = latinDigits(query).replace(/^\+/, '');
  return countries.filter(
    ({ names, codes, country: { phone_code } }) =>
      codes.includes(query) || names.some((name) => name.includes(query)) || (!!phone && String(phone_code).includes(phone)),
  );
}
