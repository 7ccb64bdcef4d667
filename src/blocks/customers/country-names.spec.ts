import { expect, test } from 'vitest';
import { countryName, matchingCountries, namedCountries } from './country-names';

const COUNTRIES = `AD 376 Andorra|AE 971 United Arab Emirates|AU 61 Australia|BH 973 Bahrain|DE 49 Germany|ES 34 Spain|IN 91 India
JO 962 Jordan|SA 966 Saudi Arabia|USA 1 United States`;
const countries = COUNTRIES.split(/[|\n]/).map((line) => {
  const [country_code = '', phone_code = '', ...words] = line.split(' ');
  return { country_code, phone_code, country_name: words.join(' ') };
});

test.each([
  ['es', ['Alemania', 'Andorra', 'Arabia Saudí'], 'espana', ['España']],
  ['es', [], 'ESTADOS', ['Estados Unidos']],
  ['es', [], 'Spain', ['España']],
  ['ar', ['إسبانيا', 'أستراليا', 'الأردن'], 'الامارات', ['الإمارات العربية المتحدة']],
  ['ar', [], '+٩٦٦', ['المملكة العربية السعودية']],
  ['ar', [], 'السعوديه', ['المملكة العربية السعودية']],
  ['en', ['Andorra', 'Australia', 'Bahrain'], ' saudi ', ['Saudi Arabia']],
  ['en', [], 'arabia saudita', ['Saudi Arabia']],
  ['en', [], 'espana', ['Spain']],
  ['en', [], 'الامارات', ['United Arab Emirates']],
  ['en', [], 'UAE', ['United Arab Emirates']],
  ['es', [], 'usa', ['Estados Unidos']],
  ['en', [], 'de', ['Germany']],
])('in the language %s the list starts with %j, and the search text "%s" finds %j', (language, first, query, found) => {
  const named = namedCountries(countries, language);
  expect(named.slice(0, first.length).map(({ name }) => name)).toEqual(first);
  expect(matchingCountries(named, query).map(({ name }) => name)).toEqual(found);
});

test('a country that the browser does not know keeps its name from the backend', () => {
  for (const country_code of ['X', 'QQ', '']) expect(countryName({ country_code, country_name: 'Oz', phone_code: '0' })).toBe('Oz');
});
