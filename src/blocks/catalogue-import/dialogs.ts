import { dialog } from '#core/pages/dialogs';

export const categoryPicker = dialog(() => import('./select-category/select-category.dialog'), { backdropDismiss: false });
