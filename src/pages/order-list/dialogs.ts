import { dialog } from '../../app/core/dialogs';

export const orderSorting = dialog(() => import('./sorting/sorting.dialog'));
/** The filter of every list, also of other areas. */
export const orderFilter = dialog(() => import('./order-filter/order-filter.dialog'));
