import { dialog } from '#core/pages/dialogs';

/** One of the approved purchase orders: what is received into stock. */
export const purchaseOrderPicker = dialog(() => import('./purchase-order-list/purchase-order-list.dialog'));
export const purchaseOrderDetail = dialog(() => import('./purchase-order-detail/purchase-order-detail.dialog'));
/** Which parts of an order were handed out or came back, and by whom. */
export const partIssues = dialog(() => import('./show-part-approval-details/show-part-approval-details.dialog'));
/** What a part cost before. */
export const purchaseHistory = dialog(() => import('./purchase-history/purchase-history.dialog'));

/** Shows a purchase order, and answers with what an approver says to it. */
export const purchaseOrderDecision = dialog(() => import('./show-purchase-order/show-purchase-order.dialog'));
