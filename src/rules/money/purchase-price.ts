import { round } from './rounding';
import { withoutTax, withTax } from './tax';

/** Prices of one unit have parts of a cent. */
export const PRICE_DECIMALS = 4;

/** What of a purchase price isn't tax. It isn't rounded, as its rate is: with the tax it is exactly that price again. */
export const priceWithoutTax = (price: number, rate: number) => withoutTax(price, round(rate));

/**
 * What a purchase price without tax is with it. The `known` price comes back as it was when this is what it leaves without its tax: 10.01
 * without 18 % is 8.4831, and that would be 10.0101 with them.
 */
export function priceWithTax(net: number, rate: number, known?: number): number {
  const isKnown = known !== undefined && round(priceWithoutTax(known, rate), PRICE_DECIMALS) === net;
  return isKnown ? known : round(withTax(net, round(rate)), PRICE_DECIMALS);
}
