import { dialog } from '../core/dialogs';

/** One picture, full size. */
export const showImage = dialog(() => import('./show-image/show-image.dialog'));

export const scanCode = dialog(() => import('./scan-code/scan-code.dialog'));
