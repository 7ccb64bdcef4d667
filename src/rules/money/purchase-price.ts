import { round } from './rounding';
import { withoutTax, withTax } from './tax';

/** Unit prices may have fractions of a cent. */
export const PRICE_DECIMALS = 4;

/**
 * Adds tax to a purchase price. If `storedPrice` gives the same net price, it is returned unchanged, since rounding would
 * alter it: 10.01 with 18 % tax is 8.4831 net, and 8.4831 with tax is 10.0101.
 */
export function priceWithTax(net: number, rate: number, storedPrice?: number): number {
  const isUnchanged = storedPrice !== undefined && round(withoutTax(storedPrice, rate), PRICE_DECIMALS) === net;
  return isUnchanged ? storedPrice : round(withTax(net, rate), PRICE_DECIMALS);
}
