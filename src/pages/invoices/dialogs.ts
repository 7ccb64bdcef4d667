import { dialog } from '../../app/core/dialogs';

/** Why orders are cancelled: adds a reason to the garage's, edits one, or asks for one that isn't kept. */
export const newReason = dialog(() => import('./new-reason/new-reason.dialog'), { backdropDismiss: false });
