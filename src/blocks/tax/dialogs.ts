import { dialog } from '#core/pages/dialogs';

export const taxPicker = dialog(() => import('./select-tax/select-tax.dialog'), { backdropDismiss: false });
