import { dialog } from '#core/pages/dialogs';

export const codePicker = dialog(() => import('./select-code/select-code.dialog'));
export const codeDetails = dialog(() => import('./code-details/code-details.dialog'));
