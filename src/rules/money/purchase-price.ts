import { round } from './rounding';
import { withoutTax, withTax } from './tax';

/** Prices of one unit have parts of a cent. */
export const PRICE_DECIMALS = 4;

/**
 * What a purchase price without tax is with it. The `known` price comes back as it was when this is what it leaves without its tax: 10.01
 * without 18 % is 8.4831, and that would be 10.0101 with them.
 */
export function priceWithTax(net: number, rate: number, known?: number): number {
  const isKnown = known !== undefined && round(withoutTax(known, rate), PRICE_DECIMALS) === net;
  return isKnown ? known : round(withTax(net, rate), PRICE_DECIMALS);
}
