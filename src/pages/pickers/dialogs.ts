import { dialog } from '#core/pages/dialogs';

// Tapping outside a picker doesn't close it, because everything that was selected would be lost.
const options = { backdropDismiss: false };

export const partPicker = dialog(() => import('./select-parts/select-parts.dialog'), options);
/** For purchases: parts with a price agreed with the vendor have their own tab. */
export const tabbedPartPicker = dialog(() => import('./select-part/select-part.dialog'), options);
export const servicePicker = dialog(() => import('./select-services/select-services.dialog'), options);
/** Packages of services and parts for a vehicle. */
export const packagePicker = dialog(() => import('./select-service-package/select-service-package.dialog'), options);
