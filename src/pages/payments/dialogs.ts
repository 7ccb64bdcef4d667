import { dialog } from '#core/pages/dialogs';

/** The payments for an order, with their receipts. */
export const orderPayments = dialog(() => import('./order-payment-details/order-payment-details.dialog'));

/** Calculates how many percent of an invoice the insurer has approved. */
export const approvedAmount = dialog(() => import('./calculate-insurance/calculate-insurance.dialog'), { cssClass: 'vm-small' });
