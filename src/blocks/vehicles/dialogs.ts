import { dialog } from '#core/pages/dialogs';

// a tap outside the dialog would lose what the user has selected or typed
const noBackdrop = { backdropDismiss: false };

export const brandPicker = dialog(() => import('./select-brand/select-brand.dialog'));
export const brandsPicker = dialog(() => import('./choose-brands/choose-brands.dialog'), noBackdrop);
/** Chooses one of the models of a brand. */
export const modelPicker = dialog(() => import('./search-vehicle/search-vehicle.dialog'));
/** Adds or edits a model of the garage's own. */
export const modelEditor = dialog(() => import('./create-model/create-model.dialog'), noBackdrop);
/** Chooses models of several brands. */
export const modelsPicker = dialog(() => import('./select-model/select-model.dialog'), noBackdrop);
