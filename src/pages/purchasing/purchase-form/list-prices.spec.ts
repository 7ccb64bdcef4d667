import { expect, test } from 'vitest';
import type { GarageInventoryService } from '#backend/garage-inventory.service';
import type { TaxCategory } from '#backend/lists';
import { withVendorPrice, grossPriceOf, linesOfRepairOrder, netPriceOf } from '#rules/purchasing/purchase-line';
import { findVendorPrices } from './list-prices';

test("a vendor's price includes the part's purchase tax, which isn't in the lines of a repair order", async () => {
  const taxes = [18, 5].map((total_value) => ({ tax_category_id: total_value, total_value }) as TaxCategory);
  const parts = [
    { part_id: 1, part_name: 'Fuel pump', purchase_tax_category_id: 18 },
    { part_id: 2, part_name: 'Fan belt', purchase_tax_category_id: 5 },
    { part_id: 3, part_name: 'Old tyre' },
  ];
  const agreed = [77, 210, 33].map((purchase_price, index) => ({ part_id: index + 1, purchase_price }));
  const backend = { getPartsByIds: () => Promise.resolve(parts), getVendorPricingV2: () => Promise.resolve({ content: agreed }) };

  const lines = linesOfRepairOrder(parts);
  const prices = await findVendorPrices({ garage_id: 1, vendor_id: 1 }, lines, backend as unknown as GarageInventoryService, taxes);
  const pricedLines = lines.map((line) => withVendorPrice(line, prices.get(line.part.part_id)));
  expect(pricedLines.map((line) => [netPriceOf(line), grossPriceOf(line)])).toEqual([
    [65.2542, 77],
    [200, 210],
    [33, 33],
  ]);
});
