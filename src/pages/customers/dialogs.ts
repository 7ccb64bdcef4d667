import { dialog } from '../../app/core/dialogs';

export const countryPicker = dialog(() => import('./select-country/select-country.dialog'), { backdropDismiss: false });
/** The tag of a customer. */
export const tagPicker = dialog(() => import('./select-tags/select-tags.dialog'));
