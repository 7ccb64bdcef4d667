import { dialog } from '#core/pages/dialogs';

// A tap beside it would cost all that was typed.
const look = { backdropDismiss: false };

/** A new service package, or one to change. */
export const packageEditor = dialog(() => import('./create-service-package/create-service-package.dialog'), look);
/** The garage's package types: one that was added or renamed comes back. */
export const packageTypes = dialog(() => import('./create-package-category-type/create-package-category-type.dialog'), look);
/** What a package contains. */
export const packageDetails = dialog(() => import('./package-details/package-details.dialog'));
