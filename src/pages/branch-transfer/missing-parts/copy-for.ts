import type { PartMasterRequest, PartRecord } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';

/** Another branch's part as this garage takes it into its own list. Tax categories are each branch's own: the one of the same rate counts. */
export function copyFor(garage_id: number, part: PartRecord, taxes: readonly TaxCategory[]): PartMasterRequest {
  const { component_category, description, hsn, is_generic, mrp, part_barcode, part_name, part_number, purchase_price, selling_tax } = part;
  const about = { component_category, description, hsn, is_generic, mrp, part_barcode, part_name, part_number, purchase_price };
  // some backends don't tell the rate
  const tax = selling_tax === undefined ? part : taxes.find(({ total_value }) => total_value === selling_tax);
  return { ...about, tax_category_id: tax?.tax_category_id, garage_id, active: true, type: 'PART', vehicles: [] };
}
