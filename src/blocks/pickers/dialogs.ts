import { dialog } from '#core/pages/dialogs';

/** Chooses one or several items of a list that the caller passes. A tap outside doesn't close it, because the selection would be lost. */
export const itemPicker = dialog(() => import('./select-items/select-items.dialog'), { backdropDismiss: false });
/** Shows the content of a package, or what an appointment includes in addition to its packages. */
export const packageModal = dialog(() => import('./package-modal/package-modal.dialog'));
