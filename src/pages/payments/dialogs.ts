import { dialog } from '../../app/core/dialogs';

export const insurerPicker = dialog(() => import('./select-insurer/select-insurer.dialog'));
/** Adds an insurer, or edits the one it is given. */
export const insurerEditor = dialog(() => import('./insurance-provider/insurance-provider.dialog'), { backdropDismiss: false });
