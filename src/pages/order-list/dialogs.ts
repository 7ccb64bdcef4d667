import { dialog } from '../../app/core/dialogs';

export const orderSorting = dialog(() => import('./sorting/sorting.dialog'));
