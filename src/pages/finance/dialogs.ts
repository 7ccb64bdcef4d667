import { dialog } from '#core/pages/dialogs';

/** What an expense is booked under. Heads can be added and renamed there. */
export const expenseHeadPicker = dialog(() => import('./select-label/select-label.dialog'));

/** A foreign currency for which the garage has a rate. */
export const currencyPicker = dialog(() => import('./select-currency/select-currency.dialog'));

/** How a purchase was paid. */
export const paymentModePicker = dialog(() => import('./select-payment-method/select-payment-method.dialog'), { backdropDismiss: false });

/** Adds an exchange rate, or edits the one it is given. */
export const exchangeRate = dialog(() => import('./create-exchange/create-exchange.dialog'), { backdropDismiss: false });

/** What was paid of one expense. */
export const outgoingPaymentHistory = dialog(() => import('./outgoing-payment-history/outgoing-payment-history.dialog'));

/** Which movements of a ledger are listed. */
export const ledgerFilter = dialog(() => import('./ledger-filter/ledger-filter.dialog'), { backdropDismiss: false });
