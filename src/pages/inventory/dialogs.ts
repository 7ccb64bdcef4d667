import { dialog } from '#core/pages/dialogs';

export const inventorySort = dialog(() => import('./inventory-sort/inventory-sort.dialog'), { cssClass: 'vm-small' });
/** Filter and order of the older inventory. */
export const brandModelFilter = dialog(() => import('./brand-model-filter/brand-model-filter.dialog'), { backdropDismiss: false });

/** A part to begin keeping stock of. */
export const partSelection = dialog(() => import('./part-selection/part-selection.dialog'));

/** Writes down that somebody left without the part they asked for. True once it is stored. */
export const lostSaleForm = dialog(() => import('./lost-sales-modal/lost-sales-modal.dialog'), { backdropDismiss: false });
