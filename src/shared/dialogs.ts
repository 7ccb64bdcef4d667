import { dialog } from '#core/pages/dialogs';

/** Shows a picture in full size. */
export const showImage = dialog(() => import('#shared/show-image/show-image.dialog'));

export const scanCode = dialog(() => import('#shared/scan-code/scan-code.dialog'));
