import { dialog } from '#core/pages/dialogs';

/** Any number of vendors, as a filter; an empty list when it was cleared. */
export const vendorsPicker = dialog(() => import('./select-vendors/select-vendors.dialog'));
