import { dialog } from '#core/pages/dialogs';

// A tap beside a picker would cost all that was ticked in it.
const look = { backdropDismiss: false };

export const partPicker = dialog(() => import('./select-parts/select-parts.dialog'), look);
/** For purchases: the parts whose price was agreed with the vendor have a tab of their own. */
export const tabbedPartPicker = dialog(() => import('./select-part/select-part.dialog'), look);
export const servicePicker = dialog(() => import('./select-services/select-services.dialog'), look);
/** Bundles of services and parts that fit a vehicle. */
export const packagePicker = dialog(() => import('./select-service-package/select-service-package.dialog'), look);
