import type { CurrencyExchange } from '#backend/payments';

/** By code. */
export type Currencies = ReadonlyMap<string, CurrencyExchange>;

/** What can be paid and counted: currencies with a rate, and the garage's own at 1, whatever is stored for it. */
export function currenciesOf(exchanges: readonly CurrencyExchange[], own: Omit<CurrencyExchange, 'exchange_value'>): Currencies {
  const foreign = exchanges.filter(({ currency_code, exchange_value }) => currency_code !== own.currency_code && exchange_value > 0);
  return new Map([...foreign, { ...own, exchange_value: 1 }].map((one) => [one.currency_code, one]));
}
