import { dialog } from '../../app/core/dialogs';

/** Why an order or an inspection is cancelled or an invoice made void. */
export const reason = dialog(() => import('./reason/reason.dialog'), { backdropDismiss: false });

/** Why a customer doesn't want what an inspection proposed. */
export const rejectionReason = dialog(() => import('./rejection-reason/rejection-reason.dialog'), { backdropDismiss: false });
