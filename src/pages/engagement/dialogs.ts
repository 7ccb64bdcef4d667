import { dialog } from '../../app/core/dialogs';

/** After an invoice: when the vehicle should come again. */
export const serviceReminder = dialog(() => import('./reminder-prompt/reminder-prompt.dialog'), { backdropDismiss: false });
