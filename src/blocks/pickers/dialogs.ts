import { dialog } from '#core/pages/dialogs';

/** One or several out of a list that the caller makes. A tap beside it would cost all that was ticked in it. */
export const itemPicker = dialog(() => import('./select-items/select-items.dialog'), { backdropDismiss: false });
/** What is in a package, or what an appointment holds beside its packages. */
export const packageModal = dialog(() => import('./package-modal/package-modal.dialog'));
