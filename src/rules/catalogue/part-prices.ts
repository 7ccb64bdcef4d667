import { toNumber } from '#rules/money/rounding';
import { priceWithTax } from '#rules/money/purchase-price';
import { withoutTax, withTax } from '#rules/money/tax';

/** What a part costs, as it stands in the fields of its form. Nothing is an empty text. */
export interface PartPrices {
  /** With tax. */
  purchase_price: string;
  /** Without tax, whatever the name says. */
  purchase_price_tax: string;
  /** Percent on top of the purchase price. */
  margin: string;
  /** The sales price. */
  mrp: string;
}

/** Rounds what the number holds in binary: so 100, less 18 % tax and with it again, is 100.00 and not 100.01. */
export const cents = (value: number) => value.toFixed(2);
const derived = (from: string, price: (value: number) => number) => (from ? cents(price(toNumber(from))) : '');

/** The margin gives the sales price, so nobody types it. On a part that costs nothing it says nothing. */
export const isPriceDerived = ({ margin, purchase_price }: PartPrices) => toNumber(margin) !== 0 && toNumber(purchase_price) !== 0;

const withSalesPrice = (prices: PartPrices): PartPrices =>
  isPriceDerived(prices) ? { ...prices, mrp: derived(prices.purchase_price, (price) => withTax(price, toNumber(prices.margin))) } : prices;

/** `tax`: that of the purchase, in percent. */
export const enterPurchasePrice = (prices: PartPrices, purchase_price: string, tax: number): PartPrices =>
  withSalesPrice({ ...prices, purchase_price, purchase_price_tax: derived(purchase_price, (price) => withoutTax(price, tax)) });

export const enterPriceWithoutTax = (prices: PartPrices, purchase_price_tax: string, tax: number): PartPrices =>
  withSalesPrice({ ...prices, purchase_price_tax, purchase_price: derived(purchase_price_tax, (price) => priceWithTax(price, tax)) });

/** The price without tax stays. Where it has none, or belongs to the price with tax already, nothing changes. */
export function enterPurchaseTax(prices: PartPrices, tax: number): PartPrices {
  const { purchase_price, purchase_price_tax } = prices;
  const isSettled =
    !purchase_price_tax || toNumber(enterPurchasePrice(prices, purchase_price, tax).purchase_price_tax) === toNumber(purchase_price_tax);
  return isSettled ? prices : enterPriceWithoutTax(prices, purchase_price_tax, tax);
}

/** Without a margin the sales price is the stored one again; one that was typed while there was no margin stays. */
export function enterMargin(prices: PartPrices, margin: string, storedPrice: string): PartPrices {
  const isGivenUp = isPriceDerived(prices) && !toNumber(margin);
  return withSalesPrice({ ...prices, margin, mrp: isGivenUp ? storedPrice : prices.mrp });
}

/** Somebody types the sales price: the margin goes, which no longer leads to it. */
export const enterSalesPrice = (prices: PartPrices, mrp: string): PartPrices => ({ ...prices, mrp, margin: '' });
