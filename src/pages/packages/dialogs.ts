import { dialog } from '#core/pages/dialogs';

// A tap outside the dialog would discard the user's input.
const options = { backdropDismiss: false };

/** Creates or edits a service package. */
export const packageEditor = dialog(() => import('./create-service-package/create-service-package.dialog'), options);
/** Edits the garage's package types. Returns the type that was added or renamed. */
export const packageTypes = dialog(() => import('./create-package-category-type/create-package-category-type.dialog'), options);
export const packageDetails = dialog(() => import('./package-details/package-details.dialog'));
