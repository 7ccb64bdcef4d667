import { readNumber } from '#rules/money/read-number';
import { Category } from '../catalogue';
import { add, once, type Call } from '../engine/call';
import { search } from '../engine/search';
import { asText, plain } from '../engine/records';
import { TaxCategory, taxView } from '../lists';
import { Manufacturer } from '../records/catalogue';
import { isShortened, RowError } from './columns';

// Files name what masters refer to: taxes, categories and makers.

const isSame = (one: string | undefined, other: string) => plain(one) === plain(other);

export const taxesOf = (call: Call) =>
  once(call, 'taxes', () => {
    const all = search(TaxCategory)(call).reverse();
    return [...all.filter(({ active }) => active !== false), ...all.filter(({ active }) => active === false)].map((item) =>
      taxView(item, call),
    );
  });

/**
 * The tax that a cell names: "GST 18%", "18%" or 18. Of several with this percentage the present one stays. Where no tax has 0 %, 0 means
 * none.
 */
export function taxNamed(call: Call, { label }: { label: string }, input: string, present: number | undefined) {
  const taxes = taxesOf(call);
  const percent = readNumber(input, { isPercent: true });
  const fits = taxes.filter(({ total_value }) => total_value === percent);
  const tax = taxes.find(({ tax_name }) => isSame(tax_name, input)) ?? fits.find((fit) => fit.tax_category_id === present) ?? fits[0];
  if (!tax && percent !== 0) throw new RowError(label, 'UNKNOWN');
  return tax;
}

/** The category's name as the garage writes it; a new one joins the others. */
export function categoryNamed(call: Call, type: 'PART' | 'SERVICE', input: string): string {
  const existing = once(call, `${type} categories`, () => search(Category)(call).filter((category) => (category.type ?? type) === type));
  const found = existing.find((item) => isSame(item.component_category_name, input));
  if (found) return found.component_category_name!;
  existing.push(add(call, Category, { component_category_name: input, type, active: true }));
  return input;
}

export function manufacturerNamed(call: Call, input: string): number {
  const existing = once(call, 'manufacturers', () => search(Manufacturer)(call));
  const found = existing.find((item) => isSame(item.manufacturer_name, input));
  if (found) return found.manufacturer_id;
  existing.push(add(call, Manufacturer, { manufacturer_name: input, active: true }));
  return existing.at(-1)!.manufacturer_id;
}

/** The values that differ from the stored ones, not just because a spreadsheet shortened them. */
export function newIn<T extends object>(input: Partial<T>, stored: Partial<T>): Partial<T> {
  const isNew = ([member, value]: [string, unknown]) => {
    const existing = asText(stored[member as keyof T]);
    return existing !== asText(value) && !isShortened(asText(value), existing);
  };
  return Object.fromEntries(Object.entries(input).filter(isNew)) as Partial<T>;
}

export const taxName = (call: Call, id: number | undefined) =>
  taxesOf(call).find(({ tax_category_id }) => tax_category_id === id)?.tax_name;

/** What the forms begin a new master with. */
export const NEW_MASTER = { is_generic: true, vehicles: [] };
