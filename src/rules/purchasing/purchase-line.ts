import { text } from '#core/words/text';
import type { TaxCategory } from '#backend/lists';
import type { PurchaseOrder, PurchaseOrderItem, PurchaseOrderItemRequest } from '#backend/purchase-orders';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { PRICE_DECIMALS, priceWithTax } from '#rules/money/purchase-price';
import { taxRateOf, withoutTax } from '#rules/money/tax';

/** A part from the catalogue, the stock, a repair order or a purchase order. All members are sent with the order. */
export type BoughtPart = Partial<Omit<PurchaseOrderItem, 'quantity'>> & { part_id: number };

export type PurchaseTax = Pick<TaxCategory, 'tax_category_id'> & { total_value?: number | null };

/** A line of a purchase order that is being edited. */
export interface PurchaseLine {
  part: BoughtPart;
  quantity: Amount;
  /** The price of one unit, as it was loaded or typed. It isn't converted, so that an unchanged price is sent back exactly as it was. */
  price: Amount;
  includesTax: boolean;
  /** Kept even while the order has no taxes, in case they are switched on again. */
  tax?: PurchaseTax;
  /** The price includes everything that has to be paid, even while the order has no taxes. */
  isWhole?: boolean;
  /** The price comes from the catalogue or a vendor's price list, so it changes with the vendor. */
  isListed?: boolean;
  /** The shelf in the garage's stock. */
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

/** The price that is shown in the input field. */
export const enteredPrice = (line: PurchaseLine, taxed: boolean) => (line.isWhole && !taxed ? grossPriceOf(line) : netPriceOf(line));

export const enterPrice = (line: PurchaseLine, price: Amount, taxed: boolean): PurchaseLine => ({
  ...line,
  price,
  includesTax: !!line.isWhole && !taxed,
});

/** Changes the tax, but not the price including tax. If the garage isn't registered for taxes, the user has to enter the price again. */
export const chooseTax = (line: PurchaseLine, tax: PurchaseTax, isRegistered: boolean): PurchaseLine => ({
  ...line,
  tax,
  price: isRegistered ? grossPriceOf(line) : undefined,
  includesTax: isRegistered,
});

/** Whether the line has a tax, which may be 0 %. In an order with taxes, the price can only be typed then. */
export const hasTaxRate = ({ tax }: PurchaseLine) => isSet(tax?.total_value);

export const oneMore = (quantity: Amount): Amount => {
  const number = toNumber(quantity);
  return number > 0 ? number + 1 : number < 0 ? quantity : 1;
};
export const oneLess = (quantity: Amount): Amount => (toNumber(quantity) > 0 ? Math.max(0, toNumber(quantity) - 1) : quantity);

const categoryOf = (part: BoughtPart, taxes: readonly TaxCategory[]): PurchaseTax | undefined =>
  taxes.find(({ tax_category_id }) => tax_category_id === part.purchase_tax_category_id);

/** A new line with the part's last purchase price. */
export function lineOf(part: BoughtPart, quantity: Amount, taxes: readonly TaxCategory[]): PurchaseLine {
  const tax = categoryOf(part, taxes);
  return { part, quantity, price: part.purchase_price, includesTax: true, tax, isListed: true };
}

/** Whether the price comes from a price list and the user hasn't changed it. */
export const hasListPrice = ({ part, price, isListed }: PurchaseLine) =>
  (isListed || !!part.vendor_specific) && price === part.purchase_price;

export interface ListPrice {
  agreed?: number;
  usual?: number;
  /** The tax that is included in both prices. Parts from repair orders don't contain it. */
  tax?: PurchaseTax;
}
/**
 * Changes the price to that of another vendor: the one agreed with them, or else the usual price of the part. A price that the user has
 * typed stays.
 */
export function withVendorPrice(line: PurchaseLine, { agreed, usual, tax }: ListPrice = {}): PurchaseLine {
  const part = { ...line.part, vendor_specific: false };
  if (!hasListPrice(line)) return { ...line, part };
  // a line without a price only gets an agreed one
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

/**
 * If the garage has only one tax, all parts have it. If a part has no tax, its price is the total to be paid, whether it includes tax or
 * not.
 */
export function withSoleTax(line: PurchaseLine, taxes: readonly TaxCategory[]): PurchaseLine {
  return taxes.length === 1 && !line.tax ? { ...line, tax: taxes[0], isWhole: line.isWhole || line.includesTax } : line;
}

/** Merges lines with the same part and adds up their quantities. */
export function mergeSameParts<T extends { part_id: number; quantity?: Amount }>(lines: readonly T[]): T[] {
  const parts = new Map<number, T>();
  for (const line of lines) {
    const existing = parts.get(line.part_id);
    const quantity = round(toNumber(existing?.quantity) + toNumber(line.quantity), 3);
    parts.set(line.part_id, existing ? { ...existing, quantity } : line);
  }
  return [...parts.values()];
}

/** In the lines of repair orders, the name starts with the part number. */
const withoutNumber = (name: string, number = '') => (name.startsWith(`${number} `) ? name.slice(number.length + 1) : name);

/** The parts of a repair order. Parts with the same name and number are only included once. */
export function linesOfRepairOrder(
  parts: readonly { part_id: number; part_name: string; part_number?: string; quantity?: Amount }[],
): PurchaseLine[] {
  const each = mergeSameParts(parts);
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

/**
 * Whether the order has taxes. Pages without taxes can create orders in which only some lines have one. The other lines stay as they are.
 */
export const isTaxed = ({ items = [] }: Partial<Pick<PurchaseOrder, 'items'>>) =>
  items.some(({ purchase_tax_category_id }) => purchase_tax_category_id);

/**
 * The lines of a stored order. `masters`: its parts from the catalogue. If the order has no taxes yet, those of the parts are suggested.
 * The prices of an order without taxes don't include tax, because the tax of the parts is added when they are delivered.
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

const CHECKS = {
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
export type LineCheck = keyof typeof CHECKS;

/** Why the line can't be ordered, if so. */
export const errorIn = (line: PurchaseLine, taxed: boolean, checks: readonly LineCheck[]) =>
  checks.map((check) => CHECKS[check]).find((error) => error.of(line, taxed))?.message;

const numberOrNull = (value: Amount) => (isSet(value) ? toNumber(value) : null);

/** The request for a line on a page without taxes. Existing taxes stay. Doesn't change the line itself, because the request may fail. */
export function itemOf(line: PurchaseLine): PurchaseOrderItemRequest {
  const { purchase_price: before, purchase_price_tax: net } = line.part;
  const purchase_price = numberOrNull(grossPriceOf(line));
  const isNew = isSet(net) && purchase_price !== before;
  return {
    ...line.part,
    part_name: nameOf(line),
    quantity: numberOrNull(line.quantity),
    purchase_price,
    ...(isNew && { purchase_price_tax: numberOrNull(netPriceOf(line)) }),
  };
}

/** The request for a line on a page with taxes. `taxed`: whether this order has taxes. */
export function itemWithTaxes(line: PurchaseLine, taxed: boolean): PurchaseOrderItemRequest {
  const price = numberOrNull(enteredPrice(line, taxed));
  return {
    ...itemOf(line),
    ...(!taxed && { purchase_price: price }),
    purchase_price_tax: price,
    purchase_tax_category_id: (taxed && line.tax?.tax_category_id) || null,
    purchase_price_tax_value: taxed ? line.tax?.total_value : null,
  };
}
