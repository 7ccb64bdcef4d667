import { inject, Injectable } from '@angular/core';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import type { PartManufacturer } from '#backend/catalogue';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { InventoryFilterData } from '#rules/stock/stock-filter';
import { categoryPicker } from '#blocks/catalogue-import/dialogs';
import { itemPicker } from '#blocks/pickers/dialogs';
import { brandPicker, modelPicker } from '#blocks/vehicles/dialogs';
import { vendorPicker } from '#blocks/vendors/dialogs';
import type { FilterKind } from './filter-kinds';

/** Lets the user choose the values for each kind of filter. */
@Injectable({ providedIn: 'root' })
export class FilterValuesService {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly backend = inject(GarageInventoryService);
  private readonly storage = inject(StorageService);

  /** Returns the changes of the filter, which are empty if the user closed the dialog without a choice. */
  async choose(kind: FilterKind, filter: InventoryFilterData): Promise<InventoryFilterData> {
    switch (kind) {
      case 'generic':
        return { showGeneric: true };
      case 'manufacturer':
        return this.chooseManufacturers(filter.manufacturers);
      case 'brand':
        return this.chooseModel(filter);
      case 'vendor': {
        const vendor = await this.dialogs.open(vendorPicker, { selectedVendor: filter.vendor, isHideAddNew: true });
        return vendor ? { vendor } : {};
      }
      case 'category': {
        const chosen = await this.dialogs.open(categoryPicker, { type: 'PART', allow_leaf_selection_only: true });
        return chosen ? { category: chosen.selectedNode } : {};
      }
    }
  }

  private async chooseManufacturers(previous: PartManufacturer[] = []): Promise<InventoryFilterData> {
    const manufacturers = await this.backend.getManufacturers(this.storage.garage.garage_id);
    const entryOf = ({ manufacturer_id, manufacturer_name }: PartManufacturer) => ({
      value: manufacturer_id!,
      displayName: manufacturer_name,
    });
    const chosen = await this.dialogs.open(itemPicker, {
      screenClass: t('Select manufacturer'),
      displayData: manufacturers.map(entryOf),
      selectedValues: previous.map(entryOf),
      multiple: true,
      isSearch: true,
    });
    if (!chosen) return {};
    const ids = chosen.selectedEntry.map(({ value }) => value);
    return { manufacturers: manufacturers.filter(({ manufacturer_id }) => ids.includes(manufacturer_id!)) };
  }

  /** If the user changes the brand, the previous model is no longer selected. */
  private async chooseModel(previous: InventoryFilterData): Promise<InventoryFilterData> {
    const brand = (await this.dialogs.open(brandPicker, { selectedId: previous.brand?.brand_id })) ?? previous.brand;
    if (!brand) {
      await this.util.presentToast('Please select brand first');
      return {};
    }
    const { brand_id, vehicle_type } = brand;
    const previousModel = brand_id === previous.brand?.brand_id ? previous.model : undefined;
    const selectedId = previousModel?.model_id;
    const model = await this.dialogs.open(modelPicker, { brand_id, vehicle_type, selectedId, hide_add_model_option: true });
    return { brand, model: model ?? previousModel };
  }
}
