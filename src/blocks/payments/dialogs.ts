import { dialog } from '#core/pages/dialogs';

export const insurerPicker = dialog(() => import('./select-insurer/select-insurer.dialog'));
/** Adds an insurer, or edits an existing one if it is passed. */
export const insurerEditor = dialog(() => import('./insurance-provider/insurance-provider.dialog'), { backdropDismiss: false });

/** Adds a payment method, or edits an existing one if it is passed. */
export const paymentMethod = dialog(() => import('./payment-method/payment-method.dialog'), { cssClass: 'vm-small' });
