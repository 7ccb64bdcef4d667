import { dialog } from '#core/pages/dialogs';

/** One category out of the garage's tree. */
export const categoryPicker = dialog(() => import('./select-category/select-category.dialog'), { backdropDismiss: false });
