import type { Country } from '#core/session/records';

/** By a part of the name or of the telephone code. */
export const matchingCountries = (countries: Country[], search: string) =>
  search.trim()
    ? countries.filter(
        ({ country_name, phone_code }) => country_name.toLowerCase().includes(search.toLowerCase()) || String(phone_code).includes(search),
      )
    : countries;
