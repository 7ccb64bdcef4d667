import { dialog } from '#core/pages/dialogs';

/** Adds or edits a reason for cancelling orders, or asks for a reason that isn't stored. */
export const newReason = dialog(() => import('./new-reason/new-reason.dialog'), { backdropDismiss: false });

/** Shows the invoice for a maintenance contract before it is sold. Returns true if the user agrees. */
export const contractInvoice = dialog(() => import('./invoice/invoice.page'), { backdropDismiss: false });
