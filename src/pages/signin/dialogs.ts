import { dialog } from '#core/pages/dialogs';

export const timezonePicker = dialog(() => import('./select-timezone/select-timezone.dialog'));
