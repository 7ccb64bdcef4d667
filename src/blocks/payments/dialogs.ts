import { dialog } from '#core/pages/dialogs';

export const insurerPicker = dialog(() => import('./select-insurer/select-insurer.dialog'));
/** Adds an insurer, or edits the one it is given. */
export const insurerEditor = dialog(() => import('./insurance-provider/insurance-provider.dialog'), { backdropDismiss: false });

/** Adds a way to pay, or edits the one it is given. */
export const paymentMethod = dialog(() => import('./payment-method/payment-method.dialog'), { cssClass: 'vm-small' });
