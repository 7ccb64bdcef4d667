import { dialog } from '#core/pages/dialogs';

/** What was paid for an order, with the receipts. */
export const orderPayments = dialog(() => import('./order-payment-details/order-payment-details.dialog'));

/** How many percent of an invoice the insurer approved. */
export const approvedAmount = dialog(() => import('./calculate-insurance/calculate-insurance.dialog'), { cssClass: 'vm-small' });
