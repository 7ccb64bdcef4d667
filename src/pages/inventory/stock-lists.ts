import { inject, signal } from '@angular/core';
import { StorageService } from '#core/session/session';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { TaxCategory } from '#backend/lists';
import type { GarageVendor } from '#backend/vendors';

/** The vendors and taxes to which the stock of a part refers by id. Must be created in an injection context. */
export class StockLists {
  private readonly inventory = inject(GarageInventoryService);
  private readonly garage = inject(StorageService).garage;
  private readonly vendors = signal<readonly GarageVendor[]>([]);
  /** Undefined until they are loaded. Empty if the garage charges no tax. */
  readonly taxes = signal<readonly TaxCategory[] | undefined>(this.garage.is_tax_applicable ? undefined : []);

  /** If a list can't be loaded, the previous one stays. */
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
