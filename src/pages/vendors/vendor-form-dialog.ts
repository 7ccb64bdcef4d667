import { inject } from '@angular/core';
import { DialogService } from '#core/pages/dialogs';
import type { CreateVendorRequest, GarageVendor } from '#backend/vendors';
import { vendorEditor } from '#blocks/vendors/dialogs';

export interface VendorFormParams {
  /** What the user was typing when the page was reloaded. */
  editing?: { vendor_data?: GarageVendor; typed?: Partial<CreateVendorRequest> };
}

/**
 * Returns a function that opens the vendor form in a dialog. The page keeps the input in case the browser reloads it. Must be called in an
 * injection context.
 */
export function vendorFormDialog(page: { keep(params: VendorFormParams): void }) {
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
