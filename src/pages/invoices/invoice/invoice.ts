import type { PageParams } from '#core/pages/page-table';
import type { Garage } from '#core/session/records';
import type { Invoice } from '#backend/invoices';
import type { Order, OrderRequest } from '#backend/orders';
import { lineAmounts } from '#rules/money/line';
import { round } from '#rules/money/rounding';
import { sumAmounts, totalsOf } from '#rules/money/totals';

type Params = PageParams['InvoicePage'];

export const invoiceTotal = ({ total_Estimate, adjustment = 0 }: Params) => round(total_Estimate + adjustment);

/** Whether exactly the total was paid in advance. Then the order can be completed together with its invoice. */
export const isPaid = (input: Params) => input.paid_amount !== undefined && round(input.paid_amount) === invoiceTotal(input);

/** The order as it is stored before its invoice. Its total is the amount before the discounts on its lines. */
export function orderToStore({ create_order_data: order, isItemWiseDiscount }: Params): OrderRequest {
  const { discount } = sumAmounts([...order.services_break_up, ...order.parts_break_up].map(lineAmounts));
  return {
    ...order,
    item_wise_discount: isItemWiseDiscount || order.item_wise_discount,
    total_invoice_amount: round(order.total_invoice_amount + discount),
  };
}

export function invoiceToStore(input: Params, stored: Order, { garage_id, is_tax_applicable }: Garage): Invoice {
  const { services, parts, order } = totalsOf(stored.services_break_up.map(lineAmounts), stored.parts_break_up.map(lineAmounts));
  return {
    uuid: input.uuid,
    garage_id,
    order_id: stored.order_id,
    updated_at: stored.updated_at,
    labour_list: stored.services_break_up,
    parts_list: stored.parts_break_up,
    labour_total: services.total,
    parts_total: parts.total,
    discount: input.discount_amount ?? null,
    gst_amount: is_tax_applicable ? order.tax : undefined,
    adjustment: input.adjustment ?? 0,
    total: invoiceTotal(input),
    comments: input.invoice_comment || undefined,
    warranty_id: input.warranty?.warranty_id,
    invoice_date: input.invoice_date,
  };
}
