import { inject } from '@angular/core';
import { DialogService } from '#core/pages/dialogs';
import { maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { VendorService } from '#backend/vendors';
import type { PriceKind } from '#blocks/catalogue/price-sheet/price-tab.component';
import { garageItemsCsvUpload } from '#pages/catalogue-import/dialogs';
import { partPicker } from '#pages/pickers/dialogs';

/** Must be called in an injection context, such as the initialisation of a page. */
export function vendorPrices(vendor_id: number, name?: string): PriceKind {
  const vendors = inject(VendorService);
  const dialogs = inject(DialogService);
  const storage = inject(StorageService);
  const { garage_id } = storage.garage;
  return {
    hidesMasterPrice: !maySeePurchasePrices(storage.get('GARAGE_USER_INFO')),
    addText: text('Add part'),
    hint: text('Add parts for which this vendor gives you a special price.'),
    lacking: text('Please add custom price'),
    saved: text('Saved'),
    openCsv: () => dialogs.open(garageItemsCsvUpload, { type: 'vendor_pricing', vendorId: vendor_id, garageId: garage_id, name }),
    load: async (page, part_name) => {
      const { content, last, total_elements: total } = await vendors.getVendorPricingV2(garage_id, vendor_id, page, { part_name });
      const rows = content.map(({ vendor_price_id: priceId, part_id: itemId, purchase_price: price, part_response: part }) => ({
        itemId,
        name: part.part_display_name,
        mrp: part.mrp,
        masterPrice: part.purchase_price,
        priceId,
        former: price,
        price,
      }));
      return { rows, last, total };
    },
    save: (rows) => {
      const vendor_price_dto = rows.map(({ itemId: part_id, price }) => ({ part_id, purchase_price: Number(price), vendor_id }));
      return vendors.CreateVendorPrice({ garage_ids: [garage_id], vendor_price_dto });
    },
    remove: (priceId) => vendors.deleteCustomVendorParts(priceId),
    pick: async (rows) => {
      const already_selected = rows.map(({ itemId: part_id, name: part_display_name }) => ({
        quantity: 1,
        discount: 0,
        part: { part_id, part_display_name },
      }));
      const picked = await dialogs.open(partPicker, { already_selected, part_recommendation: false });
      return picked?.cart.map(({ part: { part_id: itemId, part_display_name: name, mrp, purchase_price: masterPrice } }) => ({
        itemId,
        name,
        mrp,
        masterPrice,
        price: '',
      }));
    },
  };
}
