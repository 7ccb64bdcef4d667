import { dialog } from '#core/pages/dialogs';

/** After an invoice: when the vehicle should come again. */
export const serviceReminder = dialog(() => import('./reminder-prompt/reminder-prompt.dialog'), { backdropDismiss: false });

/** How long before a service its customer is reminded of it. */
export const reminderSettings = dialog(() => import('./reminder-settings/reminder-settings.dialog'), { cssClass: 'vm-small' });
