import { inject } from '@angular/core';
import { DialogService } from '#core/pages/dialogs';
import type { CreateVendorRequest, GarageVendor } from '#backend/vendors';
import { vendorEditor } from '#blocks/vendors/dialogs';

export interface VendorInHand {
  /** What was being typed when the page was reloaded. */
  editing?: { vendor_data?: GarageVendor; typed?: Partial<CreateVendorRequest> };
}

/** Opens the form of a vendor over a page, which keeps what is typed in it. Must be called where the page is built. */
export function vendorFormOver(page: { keep(params: VendorInHand): void }) {
  const dialogs = inject(DialogService);
  return async (vendor_data?: GarageVendor, typed?: Partial<CreateVendorRequest>): Promise<GarageVendor | undefined> => {
    let isOpen = true;
    const keep = (latest: Partial<CreateVendorRequest> | undefined) => isOpen && page.keep({ editing: { vendor_data, typed: latest } });
    const saved = await dialogs.open(vendorEditor, { vendor_data, typed, keep });
    isOpen = false;
    page.keep({ editing: undefined });
    return saved;
  };
}
