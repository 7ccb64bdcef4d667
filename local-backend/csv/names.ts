import { readNumber } from '#rules/money/read-number';
import { Category } from '../catalogue';
import { add, once, type Call } from '../engine/call';
import { search } from '../engine/search';
import { asText, plain } from '../engine/records';
import { TaxCategory, taxView } from '../lists';
import { Manufacturer } from '../records/catalogue';
import { isShortened, RowError } from './columns';

// Files contain the names of taxes, categories and manufacturers. These functions find the records with these names.

const isSame = (name: string | undefined, input: string) => plain(name) === plain(input);

/**
 * The taxes in the order in which they were added, but inactive ones last, so that an active one with the same name or percentage is
 * preferred.
 */
export const taxesOf = (call: Call) =>
  once(call, 'taxes', () => {
    const all = search(TaxCategory)(call).reverse();
    return [...all.filter(({ active }) => active !== false), ...all.filter(({ active }) => active === false)].map((item) =>
      taxView(item, call),
    );
  });

/**
 * The tax in a cell: "GST 18%", "18%" or 18. If several taxes have this percentage, the item keeps its present one. 0 means no tax if the
 * garage has no tax with 0 %.
 */
export function findTax(call: Call, { label }: { label: string }, input: string, present: number | undefined) {
  const taxes = taxesOf(call);
  const percent = readNumber(input, { isPercent: true });
  const matches = taxes.filter(({ total_value }) => total_value === percent);
  const tax =
    taxes.find(({ tax_name }) => isSame(tax_name, input)) ?? matches.find((match) => match.tax_category_id === present) ?? matches[0];
  if (!tax && percent !== 0) throw new RowError(label, 'UNKNOWN');
  return tax;
}

/** Returns the category's name with the upper and lower case that the garage uses. Adds the category if it doesn't exist. */
export function findOrAddCategory(call: Call, type: 'PART' | 'SERVICE', input: string): string {
  const existing = once(call, `${type} categories`, () => search(Category)(call).filter((category) => (category.type ?? type) === type));
  const found = existing.find((item) => isSame(item.component_category_name, input));
  if (found) return found.component_category_name!;
  existing.push(add(call, Category, { component_category_name: input, type, active: true }));
  return input;
}

export function findOrAddManufacturer(call: Call, input: string): number {
  const existing = once(call, 'manufacturers', () => search(Manufacturer)(call));
  const found = existing.find((item) => isSame(item.manufacturer_name, input));
  if (found) return found.manufacturer_id;
  existing.push(add(call, Manufacturer, { manufacturer_name: input, active: true }));
  return existing.at(-1)!.manufacturer_id;
}

/** The values that differ from the stored ones, except for those that a spreadsheet has only shortened. */
export function changedValues<T extends object>(input: Partial<T>, stored: Partial<T>): Partial<T> {
  const isNew = ([member, value]: [string, unknown]) => {
    const existing = asText(stored[member as keyof T]);
    return existing !== asText(value) && !isShortened(asText(value), existing);
  };
  return Object.fromEntries(Object.entries(input).filter(isNew)) as Partial<T>;
}

export const taxNameOf = (call: Call, id: number | undefined) =>
  taxesOf(call).find(({ tax_category_id }) => tax_category_id === id)?.tax_name;

/** The values with which the forms begin a new part or service. */
export const NEW_MASTER = { is_generic: true, vehicles: [] };
