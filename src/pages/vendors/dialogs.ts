import { dialog } from '#core/pages/dialogs';

/** Chooses vendors for a filter. Returns an empty list if the user removes the filter. */
export const vendorsPicker = dialog(() => import('./select-vendors/select-vendors.dialog'));
