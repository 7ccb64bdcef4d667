import { dialog } from '../../app/core/dialogs';

/** Creates a tax category, or edits the one that is given. */
export const taxCategoryForm = dialog(() => import('./create-global-tax-cat/create-global-tax-cat.dialog'), { cssClass: 'vm-small' });
