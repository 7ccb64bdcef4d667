import { dialog } from '../../app/core/dialogs';

export const countryPicker = dialog(() => import('./select-country/select-country.dialog'), { backdropDismiss: false });
