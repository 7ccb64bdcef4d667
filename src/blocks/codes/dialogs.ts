import { dialog } from '#core/pages/dialogs';

/** One of the garage's codes. */
export const codePicker = dialog(() => import('./select-code/select-code.dialog'));
/** All about one code. */
export const codeDetails = dialog(() => import('./code-details/code-details.dialog'));
