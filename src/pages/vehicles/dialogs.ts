import { dialog } from '../../app/core/dialogs';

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
/** One of a customer's vehicles. */
export const vehiclePicker = dialog(() => import('./select-vehicle/select-vehicle.page'), look);
/** When a vehicle should come again, as a picture to keep or send. */
export const serviceSticker = dialog(() => import('./sticker-viewer/sticker-viewer.dialog'), { cssClass: 'vm-small' });
