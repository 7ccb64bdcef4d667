import { dialog } from '#core/pages/dialogs';

// A tap beside it would cost all that was ticked or typed.
const look = { backdropDismiss: false };

export const brandPicker = dialog(() => import('./select-brand/select-brand.dialog'));
export const brandsPicker = dialog(() => import('./choose-brands/choose-brands.dialog'), look);
/** The models of one brand. */
export const modelPicker = dialog(() => import('./search-vehicle/search-vehicle.dialog'));
/** Adds a model of the garage's own, or edits one. */
export const modelEditor = dialog(() => import('./create-model/create-model.dialog'), look);
/** The models of several brands. */
export const modelsPicker = dialog(() => import('./select-model/select-model.dialog'), look);
