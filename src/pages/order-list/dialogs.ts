import { dialog } from '#core/pages/dialogs';

export const orderSorting = dialog(() => import('./sorting/sorting.dialog'));
/** The filter of every list, also of other areas. */
export const orderFilter = dialog(() => import('./order-filter/order-filter.dialog'));
/** The services and parts of one order, to look at. */
export const orderItems = dialog(() => import('./vehicle-order-details/vehicle-order-details.dialog'));
/** One of the garage's orders, for what is bought or paid for it. */
export const orderPicker = dialog(() => import('./choose-order/choose-order.dialog'));
