import { dialog } from '../../app/core/dialogs';

export const insurerPicker = dialog(() => import('./select-insurer/select-insurer.dialog'));
/** Adds an insurer, or edits the one it is given. */
export const insurerEditor = dialog(() => import('./insurance-provider/insurance-provider.dialog'), { backdropDismiss: false });

/** What was paid for an order, with the receipts. */
export const orderPayments = dialog(() => import('./order-payment-details/order-payment-details.dialog'));

/** Adds a way to pay, or edits the one it is given. */
export const paymentMethod = dialog(() => import('./payment-method/payment-method.dialog'), { cssClass: 'vm-small' });

/** How many percent of an invoice the insurer approved. */
export const approvedAmount = dialog(() => import('./calculate-insurance/calculate-insurance.dialog'), { cssClass: 'vm-small' });
