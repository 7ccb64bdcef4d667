import { dialog } from '#core/pages/dialogs';

/** Chooses an approved purchase order, whose parts are then added to the stock. */
export const purchaseOrderPicker = dialog(() => import('./purchase-order-list/purchase-order-list.dialog'));
export const purchaseOrderDetail = dialog(() => import('./purchase-order-detail/purchase-order-detail.dialog'));
/** Lists which parts of an order were issued or returned, and by whom. */
export const partIssues = dialog(() => import('./show-part-approval-details/show-part-approval-details.dialog'));
/** Lists previous purchase prices of a part. */
export const purchaseHistory = dialog(() => import('./purchase-history/purchase-history.dialog'));

/** Shows a purchase order and returns the approver's decision. */
export const purchaseOrderDecision = dialog(() => import('./show-purchase-order/show-purchase-order.dialog'));
