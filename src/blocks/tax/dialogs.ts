import { dialog } from '#core/pages/dialogs';

/** One of the garage's tax categories. */
export const taxPicker = dialog(() => import('./select-tax/select-tax.dialog'), { backdropDismiss: false });
