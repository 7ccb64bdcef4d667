import { round, toNumber, type Amount } from './rounding';

/** The least that money needs of a tax category. */
export interface TaxRates {
  /** Percent. */
  total_value?: Amount;
  tax_component_list?: readonly { tax_component_name: string; value: number }[];
}

/** Percent; 0 without a category. */
export const taxRateOf = (category: TaxRates | null | undefined) => toNumber(category?.total_value);

export const withTax = (price: number, rate: number) => (price * (100 + rate)) / 100;
export const withoutTax = (price: number, rate: number) => (price * 100) / (100 + rate);
/** What of a price is tax. */
export const taxWithin = (price: number, rate: number) => round(price - withoutTax(price, rate));
