import type { PageParams } from '#core/pages/page-table';
import type { Garage } from '#core/session/records';
import type { Invoice } from '#backend/invoices';
import type { Order, OrderRequest } from '#backend/orders';
import { lineAmounts } from '#rules/money/line';
import { round } from '#rules/money/rounding';
import { sumAmounts, totalsOf } from '#rules/money/totals';

type Given = PageParams['InvoicePage'];

export const invoiceTotal = ({ total_Estimate, adjustment = 0 }: Given) => round(total_Estimate + adjustment);

/** Paid in advance to the cent: the order can be finished along with its invoice. */
export const isPaid = (given: Given) => given.paid_amount !== undefined && round(given.paid_amount) === invoiceTotal(given);

/** The order as it is stored before its invoice: its total still holds what the lines take off, which stands beside it as its discount. */
export function orderToStore({ create_order_data: order, isItemWiseDiscount }: Given): OrderRequest {
  const { discount } = sumAmounts([...order.services_break_up, ...order.parts_break_up].map(lineAmounts));
  return {
    ...order,
    item_wise_discount: isItemWiseDiscount || order.item_wise_discount,
    total_invoice_amount: round(order.total_invoice_amount + discount),
  };
}

export function invoiceToStore(given: Given, stored: Order, { garage_id, is_tax_applicable }: Garage): Invoice {
  const { services, parts, order } = totalsOf(stored.services_break_up.map(lineAmounts), stored.parts_break_up.map(lineAmounts));
  return {
    uuid: given.uuid,
    garage_id,
    order_id: stored.order_id,
    updated_at: stored.updated_at,
    labour_list: stored.services_break_up,
    parts_list: stored.parts_break_up,
    labour_total: services.total,
    parts_total: parts.total,
    discount: given.discount_amount ?? null,
    gst_amount: is_tax_applicable ? order.tax : undefined,
    adjustment: given.adjustment ?? 0,
    total: invoiceTotal(given),
    comments: given.invoice_comment || undefined,
    warranty_id: given.warranty?.warranty_id,
    invoice_date: given.invoice_date,
  };
}
