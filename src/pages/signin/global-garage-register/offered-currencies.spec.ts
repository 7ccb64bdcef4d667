import { expect, it } from 'vitest';
import { offeredCurrencies } from './offered-currencies';

const currency = (currency_code: string) => ({ currency_code, currency_symbol: currency_code });
const all = ['AED', 'INR', 'USD'].map(currency);
const country = (...codes: string[]) => ({ country_code: 'X', country_name: 'X', phone_code: '1', currencies: codes.map(currency) });

it.each([
  ['the country lists it', country('INR', 'USD'), 'USD', ['INR', 'USD']],
  ['the country does not list it', country('AED'), 'USD', ['AED', 'USD']],
  ['the country lists none', country(), 'USD', ['AED', 'INR', 'USD']],
  ['a new garage has none yet', country('AED'), undefined, ['AED']],
  ['no country is known', undefined, undefined, ['AED', 'INR', 'USD']],
])("offers a garage's currency when %s", (_, chosen, own, offered) =>
  expect(offeredCurrencies(chosen, all, own).map(({ currency_code }) => currency_code)).toEqual(offered),
);
