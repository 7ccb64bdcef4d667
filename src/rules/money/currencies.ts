import type { CurrencyExchange } from '#backend/payments';

/** Exchange rates by currency code. */
export type Currencies = ReadonlyMap<string, CurrencyExchange>;

/** The currencies that can be used for payments: those with a rate, and the garage's own, whose rate is always 1. */
export function currenciesOf(exchanges: readonly CurrencyExchange[], own: Omit<CurrencyExchange, 'exchange_value'>): Currencies {
  const foreign = exchanges.filter(({ currency_code, exchange_value }) => currency_code !== own.currency_code && exchange_value > 0);
  return new Map([...foreign, { ...own, exchange_value: 1 }].map((currencyExchange) => [currencyExchange.currency_code, currencyExchange]));
}
