import { dialog } from '#core/pages/dialogs';

// A tap beside a picker would cost all that was ticked in it.
const look = { backdropDismiss: false };

export const taxPicker = dialog(() => import('./select-tax/select-tax.dialog'), look);
/** One or several out of a list that the caller makes. */
export const itemPicker = dialog(() => import('./select-items/select-items.dialog'), look);
/** What is in a package, or what an appointment holds beside its packages. */
export const packageModal = dialog(() => import('./package-modal/package-modal.dialog'));
