import { dialog } from '#core/pages/dialogs';

/** Lets the user set a reminder for the next service after creating an invoice. */
export const serviceReminder = dialog(() => import('./reminder-prompt/reminder-prompt.dialog'), { backdropDismiss: false });

/** Edits how many days before a service customers are reminded. */
export const reminderSettings = dialog(() => import('./reminder-settings/reminder-settings.dialog'), { cssClass: 'vm-small' });
