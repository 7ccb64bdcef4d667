import type { PageParams } from '#core/pages/page-table';
import { newUuid } from '#core/backend/uuid';
import type { OrderRequest } from '#backend/orders';
import { toNumber } from '#rules/money/rounding';
import type { OrderForm } from './order-form';

// The parameters of the pages that show a preview of the order and store it.

const common = ({ customer, vehicle }: OrderForm, create_order_data: OrderRequest) => ({
  create_order_data,
  user_data: customer!,
  vehicle_data: vehicle()!,
});

/** Everything on an invoice but its amounts. The `uuid` distinguishes it from invoices that were passed on before. */
const invoice = (form: OrderForm, { garage_recommendation }: OrderRequest) => ({
  uuid: newUuid(),
  order: form.order,
  warranty: form.bill.namedWarranty(),
  invoice_comment: garage_recommendation,
  invoice_date: form.bill.date() ?? undefined,
  is_invoice_notification: form.bill.notify(),
  is_feedback_required: form.asksFeedback && form.bill.feedback(),
});

export const estimateOf = (form: OrderForm, order: OrderRequest): PageParams['EstimatePreviewPage'] => ({
  ...common(form, order),
  total_Estimate: form.cart.totals().order.total,
  comments: form.requests().flatMap((comment) => (comment.trim() ? { comment } : [])),
  is_notify: form.notify(),
  customFields: form.fields(),
});

export const invoiceOf = (form: OrderForm, order: OrderRequest): PageParams['InvoicePage'] => ({
  ...common(form, order),
  ...invoice(form, order),
  total_Estimate: form.cart.totals().order.total,
  paid_amount: form.order?.paid_amount,
  adjustment: toNumber(form.bill.adjustment()),
  ...(form.order?.amc_invoice && form.cart.contract.terms()),
});

/** A new order isn't billed yet, so both bills are only a preview. */
export function splitBillOf(form: OrderForm, order: OrderRequest): PageParams['SplitBillInvoicePage']['additionalMetadata'] {
  const { salvage, deductibles } = form.cart.split;
  return {
    ...common(form, order),
    ...invoice(form, order),
    insuranceSplitBillMetadata: { salvage: salvage(), deductibles: deductibles() },
    is_notify: form.notify(),
  };
}
