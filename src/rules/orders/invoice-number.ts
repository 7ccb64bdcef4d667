/** The number on an invoice. One that was never counted has its id on it. */
export const invoiceNumber = ({ invoice_number, invoice_id }: { invoice_number?: number; invoice_id?: number }) =>
  invoice_number ?? invoice_id;

/** The number on the invoice that an order's insurer got. */
export const insuranceInvoiceNumber = (order: { insurance_invoice_number?: number; insurance_invoice_id?: number }) =>
  order.insurance_invoice_number ?? order.insurance_invoice_id;
