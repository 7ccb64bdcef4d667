import { dialog } from '#core/pages/dialogs';

// a click next to these dialogs would discard what the user has chosen or typed
const options = { backdropDismiss: false };

/** Chooses one of a customer's vehicles. */
export const vehiclePicker = dialog(() => import('./select-vehicle/select-vehicle.page'), options);
/** Shows a sticker with the date of the next service, which the user can save or share. */
export const serviceSticker = dialog(() => import('./sticker-viewer/sticker-viewer.dialog'), { cssClass: 'vm-small' });
