import { dialog } from '#core/pages/dialogs';

// a tap outside the dialog would lose what the user has typed
const noBackdrop = { backdropDismiss: false };

/** Adds a vendor, or edits an existing one if it is passed. */
export const vendorEditor = dialog(() => import('./vendor-info/vendor-info.dialog'), noBackdrop);

/** Chooses or adds a vendor. Returns null if the user has cleared the choice, which `isAddNewExpense` allows. */
export const vendorPicker = dialog(() => import('./select-vendor/select-vendor.dialog'), noBackdrop);
