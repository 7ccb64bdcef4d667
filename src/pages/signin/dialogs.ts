import { dialog } from '../../app/core/dialogs';

export const timezonePicker = dialog(() => import('./select-timezone/select-timezone.dialog'));
