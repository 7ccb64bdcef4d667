import type { GarageInventoryService } from '#backend/garage-inventory.service';
import type { TaxCategory } from '#backend/lists';
import type { ListPrice, PurchaseLine } from '#rules/purchasing/purchase-line';

type Backend = Pick<GarageInventoryService, 'getPartsByIds' | 'getVendorPricingV2'>;

/** The vendor's prices for the parts, by part id. */
export async function findVendorPrices(
  { garage_id, vendor_id }: { garage_id: number; vendor_id: number },
  lines: readonly PurchaseLine[],
  backend: Backend,
  taxes: readonly TaxCategory[],
): Promise<ReadonlyMap<number, ListPrice>> {
  const catalogueParts = lines.length ? await backend.getPartsByIds(lines.map(({ part }) => part.part_id)) : [];
  const prices = catalogueParts.map(async ({ part_id, part_name, purchase_price: usual, purchase_tax_category_id }) => {
    const { content } = await backend.getVendorPricingV2(garage_id, vendor_id, 0, { part_name });
    const agreed = content.find((vendorPrice) => vendorPrice.part_id === part_id)?.purchase_price;
    return [part_id, { usual, agreed, tax: taxes.find((tax) => tax.tax_category_id === purchase_tax_category_id) }] as const;
  });
  return new Map(await Promise.all(prices));
}
