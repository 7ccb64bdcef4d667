import type { PartManufacturer } from '#backend/catalogue';
import type { StockFilter } from '#backend/stock';
import type { VehicleBrand, VehicleModel } from '#backend/vehicles';
import type { GarageVendor } from '#backend/vendors';
import type { CategoryTreeNode } from './category-tree';

/** The filters of a stock list. */
export interface InventoryFilterData {
  /** Also show parts that fit all vehicles. */
  showGeneric?: boolean;
  manufacturers?: PartManufacturer[];
  brand?: VehicleBrand;
  model?: VehicleModel;
  vendor?: GarageVendor;
  category?: CategoryTreeNode;
}

export const filterQuery = ({ showGeneric, manufacturers, brand, model, vendor, category }: InventoryFilterData): StockFilter => ({
  include_generic_parts: showGeneric,
  manufacturer_ids: manufacturers?.map(({ manufacturer_id }) => manufacturer_id!),
  brand_ids: brand && [brand.brand_id],
  model_ids: model && [model.model_id],
  vendor_id: vendor?.garage_vendor_id,
  category_name: category?.name,
});
