import { dialog } from '#core/pages/dialogs';

// A tap beside it would cost all that was ticked or typed.
const look = { backdropDismiss: false };

/** One of a customer's vehicles. */
export const vehiclePicker = dialog(() => import('./select-vehicle/select-vehicle.page'), look);
/** When a vehicle should come again, as a picture to keep or send. */
export const serviceSticker = dialog(() => import('./sticker-viewer/sticker-viewer.dialog'), { cssClass: 'vm-small' });
