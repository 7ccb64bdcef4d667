import { text } from '#core/words/text';
import type { InventoryFilterData } from '#rules/stock/stock-filter';

/** What parts can be filtered by. All kinds except "generic" need a value. */
export type FilterKind = 'generic' | 'manufacturer' | 'brand' | 'vendor' | 'category';

/** Tells the user which value is missing. Undefined if the filter can be applied. */
export function missingIn(kind: FilterKind, filter: InventoryFilterData): string | undefined {
  switch (kind) {
    case 'manufacturer':
      return filter.manufacturers?.length ? undefined : text('Please select manufacturer to continue');
    case 'brand':
      if (!filter.brand) return text('Please select brand to continue');
      return filter.model ? undefined : text('Please select model to continue');
    case 'vendor':
      return filter.vendor ? undefined : text('Please select vendor to continue');
    case 'category':
      return filter.category ? undefined : text('Please select category to continue');
    case 'generic':
      return undefined;
  }
}

/** The names of the chosen values. */
export const namesIn = ({ manufacturers, model, vendor, category }: InventoryFilterData) =>
  [
    { caption: text('Brand'), names: model && [model.display_name ?? model.model_name] },
    { caption: text('Vendor'), names: vendor && [vendor.vendor_name] },
    { caption: text('Part category'), names: category && [category.name] },
    { caption: text('Manufacturer'), names: manufacturers?.map(({ manufacturer_name }) => manufacturer_name) },
  ].filter(({ names }) => names?.length);
