import { dialog } from '#core/pages/dialogs';

export const inventorySort = dialog(() => import('./inventory-sort/inventory-sort.dialog'), { cssClass: 'vm-small' });
/** Chooses the filter or the sort order of the older inventory. */
export const brandModelFilter = dialog(() => import('./brand-model-filter/brand-model-filter.dialog'), { backdropDismiss: false });

/** Chooses a part that isn't in the inventory yet. */
export const partSelection = dialog(() => import('./part-selection/part-selection.dialog'));

/** Records that a customer left without the part that they wanted. Returns true if it was saved. */
export const lostSaleForm = dialog(() => import('./lost-sales-modal/lost-sales-modal.dialog'), { backdropDismiss: false });
