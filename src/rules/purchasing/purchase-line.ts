import { text } from '#core/words/text';
import type { TaxCategory } from '#backend/lists';
import type { PurchaseOrder, PurchaseOrderItem, PurchaseOrderItemRequest } from '#backend/purchase-orders';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { PRICE_DECIMALS, priceWithTax } from '#rules/money/purchase-price';
import { taxRateOf, withoutTax } from '#rules/money/tax';

/** A part as the catalogue, the stock, a repair order or a purchase order knows it. All of it goes out with the order. */
export type BoughtPart = Partial<Omit<PurchaseOrderItem, 'quantity'>> & { part_id: number };

export type PurchaseTax = Pick<TaxCategory, 'tax_category_id'> & { total_value?: number | null };

/** A part as it is being ordered. */
export interface PurchaseLine {
  part: BoughtPart;
  quantity: Amount;
  /** Of one unit, as it came or as somebody typed it: what nobody touched goes back as it was. */
  price: Amount;
  includesTax: boolean;
  /** Kept while the order has no taxes. */
  tax?: PurchaseTax;
  /** Its price is what it costs in all, even while the order has no taxes. */
  isWhole?: boolean;
  /** Its price came from the catalogue or a vendor's list: another vendor has another one. */
  isListed?: boolean;
  /** Where it lies. */
  rack_id?: string;
}

const isSet = (value: Amount) => value !== '' && value !== null && value !== undefined;
const derived = (price: Amount, from: (price: number) => number) => (isSet(price) ? from(toNumber(price)) : undefined);

export const nameOf = ({ part }: PurchaseLine) => part.part_name || part.part_display_name || '';

export function netPriceOf({ price, includesTax, tax }: PurchaseLine): Amount {
  return includesTax ? derived(price, (gross) => round(withoutTax(gross, taxRateOf(tax)), PRICE_DECIMALS)) : price;
}
export function grossPriceOf({ price, includesTax, tax }: PurchaseLine): Amount {
  return includesTax ? price : derived(price, (net) => priceWithTax(net, taxRateOf(tax)));
}

/** What the price field holds. */
export const enteredPrice = (line: PurchaseLine, taxed: boolean) => (line.isWhole && !taxed ? grossPriceOf(line) : netPriceOf(line));

export const enterPrice = (line: PurchaseLine, price: Amount, taxed: boolean): PurchaseLine => ({
  ...line,
  price,
  includesTax: !!line.isWhole && !taxed,
});

/** The line with another tax, which costs the same in all. A garage that isn't registered for taxes has to say anew what it pays. */
export const chooseTax = (line: PurchaseLine, tax: PurchaseTax, isRegistered: boolean): PurchaseLine => ({
  ...line,
  tax,
  price: isRegistered ? grossPriceOf(line) : undefined,
  includesTax: isRegistered,
});

/** In an order with taxes a price can be typed once the line has a tax. One of 0 % is a tax, too. */
export const hasTaxRate = ({ tax }: PurchaseLine) => isSet(tax?.total_value);

export const oneMore = (quantity: Amount): Amount => {
  const number = toNumber(quantity);
  return number > 0 ? number + 1 : number < 0 ? quantity : 1;
};
export const oneLess = (quantity: Amount): Amount => (toNumber(quantity) > 0 ? Math.max(0, toNumber(quantity) - 1) : quantity);

const categoryOf = (part: BoughtPart, taxes: readonly TaxCategory[]): PurchaseTax | undefined =>
  taxes.find(({ tax_category_id }) => tax_category_id === part.purchase_tax_category_id);

/** A part that is to be ordered, at its last price. */
export function lineOf(part: BoughtPart, quantity: Amount, taxes: readonly TaxCategory[]): PurchaseLine {
  const tax = categoryOf(part, taxes);
  return { part, quantity, price: part.purchase_price, includesTax: true, tax, isListed: true };
}

/** Whether the line costs what a list says, not what somebody typed. */
export const hasListPrice = ({ part, price, isListed }: PurchaseLine) =>
  (isListed || !!part.vendor_specific) && price === part.purchase_price;

export interface ListPrice {
  agreed?: number;
  usual?: number;
  /** What both hold. A repair order doesn't name it. */
  tax?: PurchaseTax;
}
/** The line at another vendor's: for what was agreed with that one, else for what the part costs elsewhere. A typed price stays. */
export function atVendor(line: PurchaseLine, { agreed, usual, tax }: ListPrice = {}): PurchaseLine {
  const part = { ...line.part, vendor_specific: false };
  if (!hasListPrice(line)) return { ...line, part };
  // what had no price gets none but the one that was agreed
  const price = agreed ?? (isSet(line.price) ? usual : undefined);
  return {
    ...line,
    part: { ...part, purchase_price: price, vendor_specific: agreed !== undefined },
    price,
    includesTax: true,
    tax: line.tax ?? tax,
    isListed: true,
  };
}

/** The garage's only tax is that of every part. The price of one that names none is all that it costs, with tax or without. */
export function withSoleTax(line: PurchaseLine, taxes: readonly TaxCategory[]): PurchaseLine {
  return taxes.length === 1 && !line.tax ? { ...line, tax: taxes[0], isWhole: line.isWhole || line.includesTax } : line;
}

/** Each part once, with all that is asked for: an order may have it on several lines. */
export function eachOnce<T extends { part_id: number; quantity?: Amount }>(lines: readonly T[]): T[] {
  const parts = new Map<number, T>();
  for (const line of lines) {
    const existing = parts.get(line.part_id);
    const quantity = round(toNumber(existing?.quantity) + toNumber(line.quantity), 3);
    parts.set(line.part_id, existing ? { ...existing, quantity } : line);
  }
  return [...parts.values()];
}

/** An order's lines name a part with its number in front. */
const withoutNumber = (name: string, number = '') => (name.startsWith(`${number} `) ? name.slice(number.length + 1) : name);

/** The parts of a repair order, each name once, unless their numbers tell them apart. */
export function linesOfRepairOrder(
  parts: readonly { part_id: number; part_name: string; part_number?: string; quantity?: Amount }[],
): PurchaseLine[] {
  const each = eachOnce(parts);
  const keyOf = ({ part_name, part_number }: (typeof each)[number]) => JSON.stringify([part_name, part_number]);
  const byName = new Map(each.map((part) => [keyOf(part), part] as const).reverse());
  return each
    .filter((part) => byName.get(keyOf(part)) === part)
    .map(({ part_id, part_name, part_number, quantity }) => ({
      part: { part_id, part_name: withoutNumber(part_name, part_number), part_display_name: part_name, part_number, type: 'PART' },
      quantity,
      price: undefined,
      includesTax: false,
      isListed: true,
    }));
}

/** Orders of which only some lines have a tax come from pages without taxes: such lines are left alone. */
export const isTaxed = ({ items = [] }: Partial<Pick<PurchaseOrder, 'items'>>) =>
  items.some(({ purchase_tax_category_id }) => purchase_tax_category_id);

/**
 * The lines of a stored order. `masters`: its parts in the catalogue, whose taxes are proposed to an order that has none yet. Without its
 * taxes an order has the prices without tax: the parts' own tax is added again when they are delivered.
 */
export function linesOfOrder(
  order: Partial<Pick<PurchaseOrder, 'items'>>,
  taxes: readonly TaxCategory[],
  masters?: ReadonlyMap<number, BoughtPart>,
): PurchaseLine[] {
  const hasTaxes = isTaxed(order);
  return (order.items ?? []).map((part) => {
    const { quantity, purchase_price: price, purchase_tax_category_id: id, purchase_price_tax_value: total_value } = part;
    if (hasTaxes) {
      const tax = id ? (categoryOf(part, taxes) ?? { tax_category_id: id, total_value }) : undefined;
      return { part, quantity, price, includesTax: true, tax, isWhole: !tax };
    }
    const tax = taxes.length === 1 ? taxes[0] : categoryOf(masters?.get(part.part_id) ?? part, taxes);
    return { part, quantity, price, includesTax: false, tax };
  });
}

const FAULTS = {
  quantity: { of: ({ quantity }: PurchaseLine) => !toNumber(quantity), message: text('Quantity should not be empty') },
  tax: {
    of: ({ tax, isWhole }: PurchaseLine, taxed: boolean) => taxed && !tax && !isWhole,
    message: text('Tax % is missing for some of the parts.'),
  },
  price: {
    of: (line: PurchaseLine, taxed: boolean) => !isSet(enteredPrice(line, taxed)),
    message: text('Purchase price should not be empty'),
  },
};
export type LineCheck = keyof typeof FAULTS;

/** Why the line can't be ordered. */
export const errorIn = (line: PurchaseLine, taxed: boolean, checks: readonly LineCheck[]) =>
  checks.map((check) => FAULTS[check]).find((error) => error.of(line, taxed))?.message;

const sent = (value: Amount) => (isSet(value) ? toNumber(value) : null);

/** A line as a page without taxes sends it: what is known of them stays. The line itself isn't changed: sending may fail. */
export function itemOf(line: PurchaseLine): PurchaseOrderItemRequest {
  const { purchase_price: before, purchase_price_tax: net } = line.part;
  const purchase_price = sent(grossPriceOf(line));
  const isNew = isSet(net) && purchase_price !== before;
  return {
    ...line.part,
    part_name: nameOf(line),
    quantity: sent(line.quantity),
    purchase_price,
    ...(isNew && { purchase_price_tax: sent(netPriceOf(line)) }),
  };
}

/** A line as a page with taxes sends it. `taxed`: the order has any. */
export function itemWithTaxes(line: PurchaseLine, taxed: boolean): PurchaseOrderItemRequest {
  const price = sent(enteredPrice(line, taxed));
  return {
    ...itemOf(line),
    ...(!taxed && { purchase_price: price }),
    purchase_price_tax: price,
    purchase_tax_category_id: (taxed && line.tax?.tax_category_id) || null,
    purchase_price_tax_value: taxed ? line.tax?.total_value : null,
  };
}
