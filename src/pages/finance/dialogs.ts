import { dialog } from '#core/pages/dialogs';

/** Lets the user choose the label of an expense. Labels can also be added and renamed there. */
export const expenseHeadPicker = dialog(() => import('./select-label/select-label.dialog'));

/** Lets the user choose a foreign currency for which the garage has an exchange rate. */
export const currencyPicker = dialog(() => import('./select-currency/select-currency.dialog'));

export const paymentModePicker = dialog(() => import('./select-payment-method/select-payment-method.dialog'), { backdropDismiss: false });

/** Creates or edits an exchange rate. */
export const exchangeRate = dialog(() => import('./create-exchange/create-exchange.dialog'), { backdropDismiss: false });

export const outgoingPaymentHistory = dialog(() => import('./outgoing-payment-history/outgoing-payment-history.dialog'));

export const ledgerFilter = dialog(() => import('./ledger-filter/ledger-filter.dialog'), { backdropDismiss: false });
