import { dialog } from '../../app/core/dialogs';

// A tap beside a picker would cost all that was ticked in it.
const look = { backdropDismiss: false };

export const partPicker = dialog(() => import('./select-parts/select-parts.dialog'), look);
/** For purchases: the parts whose price was agreed with the vendor have a tab of their own. */
export const tabbedPartPicker = dialog(() => import('./select-part/select-part.dialog'), look);
export const servicePicker = dialog(() => import('./select-services/select-services.dialog'), look);
export const taxPicker = dialog(() => import('./select-tax/select-tax.dialog'), look);
/** One or several out of a list that the caller makes. */
export const itemPicker = dialog(() => import('./select-items/select-items.dialog'), look);
/** Bundles of services and parts that fit a vehicle. */
export const packagePicker = dialog(() => import('./select-service-package/select-service-package.dialog'), look);
/** What is in a package, or what an appointment holds beside its packages. */
export const packageModal = dialog(() => import('./package-modal/package-modal.dialog'));
