import { text } from '#core/words/text';
import type { AmcItem, AmcPackage } from '#backend/contracts';
import type { TaxCategory } from '#backend/lists';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf, withoutTax, withTax } from '#rules/money/tax';
import { itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { type NumberKind, PERCENT } from '#blocks/money/parse-number';

/** A service or part that the contract includes. The numbers are kept as the user typed them. */
export interface ContractItem extends Pick<AmcItem, 'id' | 'item_name'> {
  quantity: Amount;
  /** In percent. */
  discount: Amount;
}

export interface ContractForm {
  name: string;
  description: string;
  /** Without tax. */
  price: Amount;
  tax?: TaxCategory;
  months?: number;
  /** Discounts in percent on services and parts that aren't included. */
  discount_on_services: Amount;
  discount_on_parts: Amount;
  services: ContractItem[];
  parts: ContractItem[];
  /** The contract is also stored as a package, so that it can be sold again. */
  isPackage: boolean;
}

/** An empty contract, or a copy of a stored package. */
export const newContract = (basePackage?: AmcPackage): ContractForm => ({
  name: basePackage?.name ?? '',
  description: basePackage?.description ?? '',
  price: basePackage?.total_price ?? '',
  months: basePackage?.validity_in_months,
  discount_on_services: basePackage?.discount_on_services ?? 0,
  discount_on_parts: basePackage?.discount_on_parts ?? 0,
  services: basePackage?.services ?? [],
  parts: basePackage?.parts ?? [],
  isPackage: false,
});

/**
 * Sets the initial tax: the tax of the package, or the garage's only tax. The price of a package includes tax, so the tax is subtracted.
 * The result isn't rounded, so that the contract costs the same as the package.
 */
export function withStartingTax(form: ContractForm, taxes: readonly TaxCategory[], basePackage?: AmcPackage): ContractForm {
  if (form.tax) return form;
  if (!basePackage) return { ...form, tax: taxes.length === 1 ? taxes[0] : undefined };
  const tax = taxes.find(({ tax_category_id }) => tax_category_id === basePackage.service?.tax_category_id);
  return { ...form, tax, price: form.price === basePackage.total_price ? withoutTax(basePackage.total_price, taxRateOf(tax)) : form.price };
}

export const contractTotal = ({ price, tax }: ContractForm) => round(withTax(toNumber(price), taxRateOf(tax)));

export const DISCOUNT: NumberKind = { ...PERCENT, limitText: text('Please enter valid discount') };

/** Converts the result of a picker. Items that weren't included before are free. */
export function itemsFrom(picked: readonly (ServiceLineItem | PartLineItem)[], before: readonly ContractItem[]): ContractItem[] {
  const previousItems = new Map(before.map((item) => [item.id, item]));
  return picked.map((row) => {
    const id = itemId(row);
    const item_name =
      'part' in row ? (row.part.part_name ?? row.part.part_display_name) : (row.service.service_name ?? row.service.service_display_name);
    return { item_name, discount: 100, ...previousItems.get(id), id, quantity: row.quantity };
  });
}

export const servicesToPick = (items: readonly ContractItem[]) =>
  items.map(({ id, item_name, ...row }): ServiceLineItem => ({ ...row, service: { service_id: id, service_display_name: item_name } }));
export const partsToPick = (items: readonly ContractItem[]) =>
  items.map(({ id, item_name, ...row }): PartLineItem => ({ ...row, part: { part_id: id, part_display_name: item_name } }));

/** The first error that prevents the sale, with its field. */
export function contractError(form: ContractForm, isTaxed: boolean): { field: string; message: string } | undefined {
  const { name, price, months, tax, services, parts } = form;
  if (!name.trim()) return { field: 'name', message: text('Please enter contract name to continue') };
  if (!toNumber(price)) return { field: 'price', message: text('Please enter contract price to continue') };
  if (!months) return { field: 'months', message: text('Please enter contract validity to continue') };
  if (isTaxed && !taxRateOf(tax)) return { field: 'tax', message: text('Please select tax to continue') };
  if (!(services.length + parts.length))
    return { field: 'services', message: text('Please select at least one service or part to continue') };
  const incompleteList = (
    [
      ['services', services],
      ['parts', parts],
    ] as const
  ).find(([, items]) => items.some(({ quantity }) => toNumber(quantity) <= 0));
  return incompleteList && { field: incompleteList[0], message: text('Please enter the quantity of each item to continue') };
}

const toStore = ({ id, item_name, quantity, discount }: ContractItem): AmcItem => ({
  id,
  item_name,
  quantity: toNumber(quantity),
  discount: toNumber(discount),
});

/** The members that a package and a customer's contract have in common. */
export const termsOf = (form: ContractForm) => ({
  description: form.description.trim(),
  discount_on_services: toNumber(form.discount_on_services),
  discount_on_parts: toNumber(form.discount_on_parts),
  total_price: contractTotal(form),
  services: form.services.map(toStore),
  parts: form.parts.map(toStore),
});

function contentOf(form: ContractForm): string {
  const { description: _description, services, parts, ...terms } = termsOf(form);
  const lists = [services, parts].map((items) => items.map(({ id, quantity, discount }) => [id, quantity, discount].join(' ')).sort());
  return JSON.stringify([form.name.trim(), form.months, terms, lists]);
}

/** Whether the contract differs from the package that it is based on. If not, it isn't stored as another package. */
export const differsFrom = (form: ContractForm, basePackage: AmcPackage, isTaxed: boolean) =>
  contentOf(form) !== contentOf(newContract(basePackage)) ||
  (isTaxed && form.tax?.tax_category_id !== basePackage.service?.tax_category_id);
