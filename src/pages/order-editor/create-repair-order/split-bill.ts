import type { PageParams } from '../../../app/core/page-table';
import { newUuid } from '../../../app/core/uuid';
import type { OrderRequest } from '../../../backend/orders';
import type { OrderForm } from './order-form';

/** What the page with both bills needs. A new order isn't billed yet: there they are a preview. */
export function splitBillOf(form: OrderForm, create_order_data: OrderRequest): PageParams['SplitBillInvoicePage']['additionalMetadata'] {
  const { salvage, deductibles } = form.cart.split;
  return {
    create_order_data,
    uuid: newUuid(),
    order: form.order,
    user_data: form.customer!,
    vehicle_data: form.vehicle(),
    insuranceSplitBillMetadata: { salvage: salvage(), deductibles: deductibles() },
    invoice_comment: create_order_data.garage_recommendation,
    invoice_date: form.invoiceDate() ?? undefined,
    warranty: form.warranty(),
    is_notify: form.notify(),
    is_invoice_notification: form.notifyInvoice(),
    is_feedback_required: form.asksFeedback && form.feedback(),
  };
}
