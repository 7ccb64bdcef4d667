import type { Country } from '#core/session/records';
import { toSearchable, latinDigits } from '#core/words/text';
import { locale } from '#core/words/translation';

const regionOf = ({ country_code }: Country) => (country_code === 'USA' ? 'US' : country_code);

function namesIn(language: string): (country: Country) => string {
  const names = new Intl.DisplayNames(language, { type: 'region', fallback: 'none' });
  return (country) => (/^[A-Z]{2}$/.test(regionOf(country)) && names.of(regionOf(country))) || country.country_name;
}

/** The name in the user's language, unless another one is passed. */
export const countryName = (country: Country, language = locale()): string => namesIn(language)(country);

export interface NamedCountry {
  country: Country;
  name: string;
  /** All names by which the country can be found, also in the app's other languages. */
  names: string[];
  /** Short forms, which only match if the user types them completely. */
  codes: string[];
}

/** Users type these in any language. */
const SHORT_NAMES: Record<string, string[]> = {
  AE: ['uae'],
  GB: ['uk', 'great britain', 'england'],
  NL: ['holland'],
  SA: ['ksa'],
  TR: ['turkey'],
  US: ['usa', 'america', 'eeuu'],
};
/** Some countries have different names in Spain and Latin America. */
const LANGUAGES = ['en', 'es', 'es-419', 'ar'];

/** The countries with their names, sorted by name. */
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

/** Removes dots, so that "uae" and "U.A.E." match. */
const dotless = (text: string) => toSearchable(text).replaceAll('.', '');

/** Finds countries by a part of the name, a short form or a part of the phone code. */
export function matchingCountries(countries: NamedCountry[], search: string): NamedCountry[] {
  const query = dotless(search.trim());
  const phone = latinDigits(query).replace(/^\+/, '');
  return countries.filter(
    ({ names, codes, country: { phone_code } }) =>
      codes.includes(query) || names.some((name) => name.includes(query)) || (!!phone && String(phone_code).includes(phone)),
  );
}
