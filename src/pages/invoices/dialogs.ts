import { dialog } from '#core/pages/dialogs';

/** Why orders are cancelled: adds a reason to the garage's, edits one, or asks for one that isn't kept. */
export const newReason = dialog(() => import('./new-reason/new-reason.dialog'), { backdropDismiss: false });

/** What a contract's customer will be billed, before it is sold. True when that is agreed to. */
export const contractInvoice = dialog(() => import('./invoice/invoice.page'), { backdropDismiss: false });
