import { dialog } from '#core/pages/dialogs';

// A tap beside a form would cost all that was typed in it.
const look = { backdropDismiss: false };

/** Adds a vendor, or edits the one it is given. */
export const vendorEditor = dialog(() => import('./vendor-info/vendor-info.dialog'), look);

/** One vendor, or a new one. Null when the choice was cleared, which `isAddNewExpense` offers. */
export const vendorPicker = dialog(() => import('./select-vendor/select-vendor.dialog'), look);
