import { isSameName } from '#core/words/text';
import type { PartManufacturer, PartMasterRequest, PartRecord } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';

/** Lists that are separate for each branch. */
export interface OwnLists {
  taxes: readonly TaxCategory[];
  manufacturers: readonly PartManufacturer[];
}

export const manufacturerNamed = (name: string, { manufacturers }: Pick<OwnLists, 'manufacturers'>) =>
  manufacturers.find(({ manufacturer_name }) => isSameName(manufacturer_name, name));

/**
 * Copies another branch's part for this garage's list. The copy gets this garage's tax categories with the same rates, and its manufacturer
 * with the same name. It fits all vehicles, because the user chooses none here.
 */
export function copyFor(garage_id: number, part: PartRecord, own: OwnLists): PartMasterRequest {
  const { component_category, description, hsn, mrp, part_barcode, part_name, part_number, purchase_price, unit, part_manufacturer } = part;
  const details = { component_category, description, hsn, mrp, part_barcode, part_name, part_number, purchase_price, unit };
  // some backends don't send the rate
  const taxOf = (id: number | undefined, rate: number | undefined) =>
    id && rate !== undefined ? own.taxes.find(({ total_value }) => total_value === rate)?.tax_category_id : id;
  return {
    ...details,
    manufacturer_id: part_manufacturer && manufacturerNamed(part_manufacturer.manufacturer_name, own)?.manufacturer_id,
    tax_category_id: taxOf(part.tax_category_id, part.selling_tax),
    purchase_tax_category_id: taxOf(part.purchase_tax_category_id, part.purchase_price_tax_value),
    garage_id,
    active: true,
    type: 'PART',
    is_generic: true,
    vehicles: [],
  };
}
