import { toNumber } from '#rules/money/rounding';
import { priceWithTax } from '#rules/money/purchase-price';
import { withoutTax, withTax } from '#rules/money/tax';

/** The price fields of a part's form. Empty fields are empty texts. */
export interface PartPrices {
  /** With tax. */
  purchase_price: string;
  /** Without tax, despite its name. */
  purchase_price_tax: string;
  /** In percent of the purchase price. */
  margin: string;
  /** The selling price. */
  mrp: string;
}

/** Rounds the binary value of the number. So 100 without 18 % tax, and then with it again, is 100.00 and not 100.01. */
export const cents = (value: number) => value.toFixed(2);
const derived = (from: string, price: (value: number) => number) => (from ? cents(price(toNumber(from))) : '');

/** Whether the selling price is calculated from the margin, so that the user can't type it. A margin on a price of 0 has no effect. */
export const isPriceDerived = ({ margin, purchase_price }: PartPrices) => toNumber(margin) !== 0 && toNumber(purchase_price) !== 0;

const withSalesPrice = (prices: PartPrices): PartPrices =>
  isPriceDerived(prices) ? { ...prices, mrp: derived(prices.purchase_price, (price) => withTax(price, toNumber(prices.margin))) } : prices;

/** `tax`: the purchase tax in percent. */
export const enterPurchasePrice = (prices: PartPrices, purchase_price: string, tax: number): PartPrices =>
  withSalesPrice({ ...prices, purchase_price, purchase_price_tax: derived(purchase_price, (price) => withoutTax(price, tax)) });

export const enterPriceWithoutTax = (prices: PartPrices, purchase_price_tax: string, tax: number): PartPrices =>
  withSalesPrice({ ...prices, purchase_price_tax, purchase_price: derived(purchase_price_tax, (price) => priceWithTax(price, tax)) });

/** Keeps the price without tax and calculates the one with tax. Nothing changes if there is no price, or if the two already match. */
export function enterPurchaseTax(prices: PartPrices, tax: number): PartPrices {
  const { purchase_price, purchase_price_tax } = prices;
  const isSettled =
    !purchase_price_tax || toNumber(enterPurchasePrice(prices, purchase_price, tax).purchase_price_tax) === toNumber(purchase_price_tax);
  return isSettled ? prices : enterPriceWithoutTax(prices, purchase_price_tax, tax);
}

/** If the user removes the margin, the selling price is the stored one again. A price that was typed without a margin stays. */
export function enterMargin(prices: PartPrices, margin: string, storedPrice: string): PartPrices {
  const isGivenUp = isPriceDerived(prices) && !toNumber(margin);
  return withSalesPrice({ ...prices, margin, mrp: isGivenUp ? storedPrice : prices.mrp });
}

/** If the user types a selling price, the margin is removed, because it no longer matches. */
export const enterSalesPrice = (prices: PartPrices, mrp: string): PartPrices => ({ ...prices, mrp, margin: '' });
