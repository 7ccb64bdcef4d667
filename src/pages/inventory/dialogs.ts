import { dialog } from '../../app/core/dialogs';

export const inventorySort = dialog(() => import('./inventory-sort/inventory-sort.dialog'), { cssClass: 'vm-small' });
/** Filter and order of the older inventory. */
export const brandModelFilter = dialog(() => import('./brand-model-filter/brand-model-filter.dialog'), { backdropDismiss: false });
