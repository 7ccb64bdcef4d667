import type { PartRecord } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import type { BreakupItem, Order, OrderRequest } from '#backend/orders';
import type { StockMaster } from '#backend/stock';
import type { PartStockStatus } from '#backend/value-types';
import { discountByPercent, followDiscount } from '#rules/money/discount';
import { rateOf, rowAmounts, unitPriceOf, type RateTerms } from '#rules/money/line';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { hasShare } from '#rules/money/split';
import { taxRateOf, withoutTax, withTax } from '#rules/money/tax';
import { totalsOf } from '#rules/money/totals';
import { returnedQuantities } from './returned';

interface CartRow {
  quantity: Amount;
  /** In percent. */
  discount: Amount;
  discountValue?: Amount;
  hasDiscountPercent?: boolean;
  hasDiscountValue?: boolean;
  instead_of?: number;
  tax_category?: TaxCategory;
  /** The tax rate, in percent, before the user chose another one. */
  came_with_tax?: number;
  /** The insurer's share, in percent. */
  insurance_percentage?: Amount;
  /** A note about the item, printed for the customer. */
  description?: string;
  done?: boolean;
  /** The catalogue's rate for this customer. */
  offered?: Amount;
  /** The maintenance contract gives the discount, either because it includes the item or as its discount on everything else. */
  by_contract?: 'included' | 'other';
  /** The discount from service packages, in percent. Only set for rows that a package has added, also if it is 0. */
  by_package?: number;
  /** The discount agreed with the customer, in percent. If the row has another one, a user has changed it since. */
  by_credit?: number;
  /** The discount including the order's discount code, in percent. Missing if the backend hasn't sent it. */
  by_code?: number;
  /** The row's own discount, in percent. Only set if `discount` also includes a discount on the whole order. */
  own_discount?: number;
  /** The row was loaded from the stored order and keeps the terms on which it was sold. */
  is_sold?: boolean;
  /** The line as it was billed. Only set if some of it was returned: then its price is fixed and its quantity can't be reduced. */
  billed?: BreakupItem;
}
/** A service in a cart. `service` is its record, as the catalogue returns it. */
export interface ServiceLineItem extends CartRow {
  service: {
    service_id: number;
    service_display_name: string;
    service_name?: string;
    service_number?: string;
    sac?: string;
    hours?: number;
    tax_category_id?: number;
    /** As the user entered it, with or without tax. */
    price?: Amount;
  };
}
/** A part in a cart. `part` is its record, as far as it is loaded. */
export interface PartLineItem extends CartRow {
  part: Omit<Partial<PartRecord>, 'mrp'> & {
    part_id: number;
    part_display_name: string;
    /** As the user entered it, with or without tax. */
    mrp?: Amount;
    /** The regular price, if this customer has a special one. */
    list_price?: number;
  };
  part_stock_status?: PartStockStatus;
  /** Set by the part picker. */
  stock_info?: StockMaster;
  /** The purchase price was agreed with the vendor. */
  vendor_specific?: boolean;
}

/** Uses the price agreed with the customer, if there is one. */
export const atAgreedPrice = (part: PartRecord) => (part.price ? { ...part, mrp: part.price, list_price: part.mrp } : part);

export const itemId = (row: ServiceLineItem | PartLineItem) => ('part' in row ? row.part.part_id : row.service.service_id);

/** The rate as it is in the field. It may not be a number yet. */
export const typedRate = (row: ServiceLineItem | PartLineItem) => ('part' in row ? row.part.mrp : row.service.price);

export const withRate = <R extends ServiceLineItem | PartLineItem>(row: R, rate: Amount): R =>
  'part' in row ? { ...row, part: { ...row.part, mrp: rate } } : { ...row, service: { ...row.service, price: rate } };

/** Sets the tax category of a row that has none: the item's own, or the garage's if it has only one. */
export function withDefaultTax<R extends ServiceLineItem | PartLineItem>(row: R, taxes: readonly TaxCategory[]): R {
  const id = ('part' in row ? row.part : row.service).tax_category_id;
  const sole = taxes.length === 1 ? taxes[0] : undefined;
  const own = taxes.find(({ tax_category_id }) => tax_category_id === id);
  return { ...row, tax_category: row.tax_category ?? own ?? sole };
}

/** Sets the tax category and, if the category has one, the HSN or SAC code. */
export function withTaxCategory<R extends ServiceLineItem | PartLineItem>(row: R, tax_category: TaxCategory): R {
  const { hsn_or_sac } = tax_category;
  if ('part' in row) return { ...row, tax_category, part: { ...row.part, hsn: hsn_or_sac || row.part.hsn } };
  return { ...row, tax_category, service: { ...row.service, sac: hsn_or_sac || row.service.sac } };
}

/** An order's lines, converted for the editor. */
export interface OrderCart {
  selected_services: ServiceLineItem[];
  selected_parts: PartLineItem[];
  service_inclusive: boolean;
  part_inclusive: boolean;
}

/** Whether rates were entered with tax. The last line with a price decides. */
const isInclusive = (lines: readonly BreakupItem[], isGstActive: boolean) =>
  isGstActive && !!lines.findLast(({ unit_price }) => unit_price)?.tax_inclusive;

function enteredRate({ unit_price, tax_category }: BreakupItem, inclusive: boolean): number {
  if (!inclusive) return unit_price;
  const tax = taxRateOf(tax_category);
  const rate = withTax(unit_price, tax);
  // unit prices are stored with four decimals: 516.9492 plus 18 % tax was entered as 610, not 610.0001
  const plain = round(rate);
  return round(withoutTax(plain, tax), 4) === unit_price ? plain : round(rate, 4);
}

function rowFields(line: BreakupItem, { whole_discount, discount_code_id }: OrderLines, pieces = 0) {
  const { quantity = 1, by_package, tax_category, insurance_percentage, description, done } = line;
  const own = (whole_discount && line.own_discount) ?? undefined;
  const discount = own ?? line.discount ?? 0;
  return {
    quantity,
    discount,
    hasDiscountPercent: discount > 0,
    by_code: own !== undefined && discount_code_id ? line.discount : undefined,
    by_package,
    tax_category,
    insurance_percentage,
    description,
    done,
    billed: pieces ? { ...line, quantity: pieces } : undefined,
  };
}

export type OrderLines = Partial<
  Pick<Order, 'services_break_up' | 'parts_break_up' | 'whole_discount' | 'discount_code_id' | 'billed_lines'>
>;

/** Converts order lines to cart rows. `terms` says whether the cart's rates include tax. Each row gets its own discount, if it is known. */
export function rowsFromLines(order: OrderLines, terms: RateTerms) {
  const [services, parts, billed] = [order.services_break_up ?? [], order.parts_break_up ?? [], order.billed_lines ?? []];
  const [billedServices, billedParts] = [returnedQuantities(services, billed), returnedQuantities(parts, billed)];
  return {
    services: services.map((line, index): ServiceLineItem => {
      const { service_id, service_name: service_display_name, service_number, sac, hours } = line;
      const price = line.unit_price ? enteredRate(line, terms.isGstActive && terms.serviceTaxInclusive) : line.price;
      return followDiscount({
        ...rowFields(line, order, billedServices[index]),
        service: { service_id, service_display_name, service_number, sac, hours, price },
      });
    }),
    parts: parts.map((line, index): PartLineItem => {
      const { part_id, part_name: part_display_name, part_number, hsn, unit, part_stock_status } = line;
      const mrp = enteredRate(line, terms.isGstActive && terms.partTaxInclusive);
      return followDiscount({
        ...rowFields(line, order, billedParts[index]),
        part: { part_id, part_display_name, part_number, hsn, unit, mrp },
        part_stock_status,
      });
    }),
  };
}

/**
 * Restores a row with returned items as it was billed, whatever discount the cart has now. Only the rate is converted to the cart's
 * `terms`.
 */
export function asBilled<R extends ServiceLineItem | PartLineItem>(row: R, terms: RateTerms): R {
  if (!row.billed) return row;
  const { discount = 0, own_discount, tax_category, insurance_percentage } = row.billed;
  const inclusive = terms.isGstActive && ('part' in row ? terms.partTaxInclusive : terms.serviceTaxInclusive);
  const priced = withRate(row, enteredRate(row.billed, inclusive));
  return { ...discountByPercent(priced, discount), own_discount, tax_category, insurance_percentage };
}

/** Splits a row with returned items if its quantity was increased: the billed quantity keeps its discount, the rest becomes a new row. */
export function splitReturnedRow<R extends ServiceLineItem | PartLineItem>(row: R): R[] {
  const { billed, quantity } = row;
  const more = billed?.discount ? round(toNumber(quantity) - billed.quantity, 4) : 0;
  if (!billed || more <= 0) return [row];
  const fresh = {
    billed: undefined,
    by_code: undefined,
    by_contract: undefined,
    by_credit: undefined,
    by_package: undefined,
    own_discount: undefined,
  };
  return [
    { ...row, quantity: billed.quantity },
    { ...discountByPercent(row, 0), ...fresh, quantity: more, is_sold: undefined, done: undefined },
  ];
}

export function cartFromOrder(order: OrderLines, isGstActive: boolean): OrderCart {
  const service_inclusive = isInclusive(order.services_break_up ?? [], isGstActive);
  const part_inclusive = isInclusive(order.parts_break_up ?? [], isGstActive);
  const { services, parts } = rowsFromLines(order, {
    isGstActive,
    serviceTaxInclusive: service_inclusive,
    partTaxInclusive: part_inclusive,
  });
  return { selected_services: services, selected_parts: parts, service_inclusive, part_inclusive };
}

export const lineFields = (row: ServiceLineItem | PartLineItem, terms: RateTerms): BreakupItem => ({
  quantity: toNumber(row.quantity),
  unit_price: unitPriceOf(row, terms),
  price: rateOf(row) * toNumber(row.quantity),
  discount: toNumber(row.discount),
  own_discount: row.own_discount,
  by_package: row.by_package,
  tax_category: terms.isGstActive ? row.tax_category : undefined,
  tax_inclusive: 'part' in row ? terms.partTaxInclusive : terms.serviceTaxInclusive,
  insurance_percentage: hasShare(row) ? toNumber(row.insurance_percentage) : undefined,
  ...(row.billed && { tax_category: row.billed.tax_category, insurance_percentage: row.billed.insurance_percentage }),
  description: row.description,
  done: row.done,
});

/** The members of an order that are calculated from its cart. */
export function orderFromCart(services: readonly ServiceLineItem[], parts: readonly PartLineItem[], terms: RateTerms) {
  const amounts = (rows: readonly (ServiceLineItem | PartLineItem)[]) => rows.map((row) => rowAmounts(row, terms));
  const totals = totalsOf(amounts(services), amounts(parts));
  return {
    services_break_up: services.map((row) => {
      const { service_id, service_display_name: service_name, service_number, sac, hours } = row.service;
      return { service_id, service_name, service_number, sac, hours, ...lineFields(row, terms) };
    }),
    parts_break_up: parts.map((row) => {
      const { part_id, part_display_name: part_name, part_number, hsn, unit } = row.part;
      return { part_id, part_name, part_number, hsn, unit, part_stock_status: row.part_stock_status, ...lineFields(row, terms) };
    }),
    labour_estimate: totals.services.cost,
    parts_estimate: totals.parts.cost,
    total_invoice_amount: totals.order.total,
  } satisfies Partial<OrderRequest>;
}
