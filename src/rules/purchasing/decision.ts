import type { GarageUser } from '#core/session/records';
import type { PurchaseOrder, PurchaseOrderDecision } from '#backend/purchase-orders';

export interface Decision {
  status: 'APPROVED' | 'REJECTED';
  comment?: string;
  /** Whether the vendor is informed, too. */
  is_notification_required: boolean;
}

/** The request with the decision. The order itself isn't changed, because the request may fail. */
export function decisionOn(
  order: PurchaseOrder,
  { status, comment }: Decision,
  { user_id, display_name }: Pick<GarageUser, 'user_id' | 'display_name'>,
): PurchaseOrderDecision {
  const { purchase_order_id, purchase_reference_number, garage_vendor, currency, conversion_rate, ...rest } = order;
  const approval_comment = comment?.trim() || order.approval_comment;
  return { ...rest, status, approved_by: user_id, approved_by_name: display_name, approval_comment };
}
