import { inject, signal } from '@angular/core';
import { StorageService } from '#core/session/session';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { TaxCategory } from '#backend/lists';
import type { GarageVendor } from '#backend/vendors';

/** What the stock of a part refers to by id: vendors and taxes. Must be made where the screen is built. */
export class StockLists {
  private readonly inventory = inject(GarageInventoryService);
  private readonly garage = inject(StorageService).garage;
  private readonly vendors = signal<readonly GarageVendor[]>([]);
  /** Undefined while they aren't known. A garage that applies no tax needs none. */
  readonly taxes = signal<readonly TaxCategory[] | undefined>(this.garage.is_tax_applicable ? undefined : []);

  /** A list that can't be had stays as it was. */
  refresh(): void {
    const { garage_id, is_tax_applicable } = this.garage;
    const requests = [
      this.inventory.getAllGaragePartVendors(garage_id).then((vendors) => this.vendors.set(vendors)),
      ...(is_tax_applicable ? [this.inventory.getGarageTaxCategories(garage_id).then((taxes) => this.taxes.set(taxes))] : []),
    ];
    void Promise.allSettled(requests);
  }

  vendorOf({ vendor_id }: { vendor_id?: number | null } = {}): GarageVendor | undefined {
    return this.vendors().find(({ garage_vendor_id }) => garage_vendor_id === vendor_id);
  }
}
