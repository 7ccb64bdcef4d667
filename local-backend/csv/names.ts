import { readNumber } from '#rules/money/read-number';
import { category } from '../catalogue';
import { add, once, type Call } from '../engine/call';
import { search } from '../engine/search';
import { asText, plain } from '../engine/records';
import { taxCategory, taxView } from '../lists';
import { manufacturer } from '../records/catalogue';
import { isShortened, RowFault } from './columns';

// Files name what masters refer to: taxes, categories and makers.

const isSame = (one: string | undefined, other: string) => plain(one) === plain(other);

export const taxesOf = (call: Call) =>
  once(call, 'taxes', () => {
    const all = search(taxCategory)(call).reverse();
    return [...all.filter(({ active }) => active !== false), ...all.filter(({ active }) => active === false)].map((one) =>
      taxView(one, call),
    );
  });

/**
 * The tax that a cell names: "GST 18%", "18%" or 18. Of several with this percentage the present one stays. Where no tax has 0 %, 0 means
 * none.
 */
export function taxNamed(call: Call, { label }: { label: string }, given: string, present: number | undefined) {
  const taxes = taxesOf(call);
  const percent = readNumber(given, { isPercent: true });
  const fits = taxes.filter(({ total_value }) => total_value === percent);
  const tax = taxes.find(({ tax_name }) => isSame(tax_name, given)) ?? fits.find((one) => one.tax_category_id === present) ?? fits[0];
  if (!tax && percent !== 0) throw new RowFault(label, 'UNKNOWN');
  return tax;
}

/** The category's name as the garage writes it; a new one joins the others. */
export function categoryNamed(call: Call, type: 'PART' | 'SERVICE', given: string): string {
  const known = once(call, `${type} categories`, () => search(category)(call).filter((one) => (one.type ?? type) === type));
  const found = known.find((one) => isSame(one.component_category_name, given));
  if (found) return found.component_category_name!;
  known.push(add(call, category, { component_category_name: given, type, active: true }));
  return given;
}

export function manufacturerNamed(call: Call, given: string): number {
  const known = once(call, 'manufacturers', () => search(manufacturer)(call));
  const found = known.find((one) => isSame(one.manufacturer_name, given));
  if (found) return found.manufacturer_id;
  known.push(add(call, manufacturer, { manufacturer_name: given, active: true }));
  return known.at(-1)!.manufacturer_id;
}

/** The values that differ from the stored ones, not just because a spreadsheet shortened them. */
export function newIn<T extends object>(given: Partial<T>, stored: Partial<T>): Partial<T> {
  const isNew = ([member, value]: [string, unknown]) => {
    const known = asText(stored[member as keyof T]);
    return known !== asText(value) && !isShortened(asText(value), known);
  };
  return Object.fromEntries(Object.entries(given).filter(isNew)) as Partial<T>;
}

export const taxName = (call: Call, id: number | undefined) =>
  taxesOf(call).find(({ tax_category_id }) => tax_category_id === id)?.tax_name;

/** What the forms begin a new master with. */
export const NEW_MASTER = { is_generic: true, vehicles: [] };
