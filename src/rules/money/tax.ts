import { round, toNumber, type Amount } from './rounding';

/** The part of a tax category that is needed to calculate. */
export interface TaxRates {
  /** In percent. */
  total_value?: Amount;
  tax_component_list?: readonly { tax_component_name: string; value: number }[];
}

/** In percent; 0 without a category. */
export const taxRateOf = (category: TaxRates | null | undefined) => toNumber(category?.total_value);

export const withTax = (price: number, rate: number) => (price * (100 + rate)) / 100;
export const withoutTax = (price: number, rate: number) => (price * 100) / (100 + rate);
/** The tax included in a price. */
export const taxWithin = (price: number, rate: number) => round(price - withoutTax(price, rate));
