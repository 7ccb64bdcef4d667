/** The number printed on an invoice. Invoices without a number of their own use their id. */
export const invoiceNumber = ({ invoice_number, invoice_id }: { invoice_number?: number; invoice_id?: number }) =>
  invoice_number ?? invoice_id;

export const insuranceInvoiceNumber = (order: { insurance_invoice_number?: number; insurance_invoice_id?: number }) =>
  order.insurance_invoice_number ?? order.insurance_invoice_id;
