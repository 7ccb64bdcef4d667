import { dialog } from '#core/pages/dialogs';

export const orderSorting = dialog(() => import('./sorting/sorting.dialog'));
/** The filter for all lists, also in other areas. */
export const orderFilter = dialog(() => import('./order-filter/order-filter.dialog'));
/** Shows the services and parts of an order. */
export const orderItems = dialog(() => import('./vehicle-order-details/vehicle-order-details.dialog'));
/** Selects an order, for example for a purchase or an expense. */
export const orderPicker = dialog(() => import('./choose-order/choose-order.dialog'));
