import { withQuery, pickWhenSet, whenSet } from '#core/backend/address';
import { wholeDays } from '#core/words/dates';
import { settings } from '#core/backend/settings';
import { BackendService } from './backend-service';
import type { Order, PartBreakupItem, ServiceBreakupItem } from './orders';
import type { Page } from './paging';
import type { InvoiceType, OrderStatus } from './value-types';

const INVOICES = 'oms/invoice';
const GARAGE_TEMPLATE = 'oms/template/custom';

export interface Invoice {
  invoice_id?: number;
  /** The garage's own number. Older invoices and backends don't have it. Use `invoiceNumber` to get the number to show. */
  invoice_number?: number;
  order_id: number;
  /**
   * For a new invoice, the `updated_at` of its order when the page loaded it. The backend refuses the invoice if a colleague has changed
   * the order since.
   */
  updated_at?: string | null;
  garage_id: number;
  /** Created once by the page, so that sending the same invoice again changes nothing. */
  uuid?: string;
  invoice_date?: string;
  parts_list?: PartBreakupItem[];
  labour_list?: ServiceBreakupItem[];
  /** Including tax. */
  parts_total?: number;
  labour_total?: number;
  discount?: number | null;
  /** The total tax. */
  gst_amount?: number;
  /** Added to the total. Negative amounts are subtracted. */
  adjustment?: number;
  total?: number;
  comments?: string;
  warranty_id?: number;
  /** Only on a split bill. The customer pays this amount instead of the insurer, and `claim_charge` as well. */
  salvage_charge?: number;
  claim_charge?: number;
  invoice_type?: InvoiceType;
  /** The URL of the document. */
  invoice_link?: string;
  created_at?: string;
  /** The user who saved the current version. */
  updated_by?: number;
  /** The amount that was paid for the order when this version was saved. Older backends don't send it. */
  paid_before?: number;
}
export interface SplitBillInvoiceRequest {
  is_invoice_notification: boolean;
  invoice_data: Invoice;
}
/** Filters unpaid invoices. */
export interface DueFilter {
  date_from?: string;
  date_to?: string;
  customer_id?: number;
  insurance_company_id?: number;
  statuses?: readonly OrderStatus[];
}

export type TemplateKind = 'INVOICE' | 'ESTIMATE';
export interface DocumentTemplate {
  vm_template_id: number;
  name: string;
  number: string;
  image_url: string;
  /** The URL of a sample. */
  pdf: string;
}

export abstract class Invoices extends BackendService {
  createInvoice(invoice: Invoice, is_notification_required: boolean) {
    return this.post<Invoice>(INVOICES, this.inUtc(invoice, 'invoice_date'), { is_notification_required });
  }
  /** Returns the customer's and the insurer's invoice. */
  createSplitInsuranceInvoice(request: SplitBillInvoiceRequest, garage_id: number) {
    const invoice_data = this.inUtc(request.invoice_data, 'invoice_date');
    return this.post<Invoice[]>(`${INVOICES}/split_bill`, { ...request, invoice_data }, { garage_id });
  }
  /** Returns the customer's invoice, or an empty object. */
  getInvoice(order_id: number) {
    return this.get<Partial<Invoice>>(INVOICES, { order_id });
  }
  getInvoiceV2(order_id: number, garage_id: number) {
    return this.get<Invoice[]>(`${INVOICES}/v2`, { order_id, garage_id });
  }
  orderVoidInvoice(garage_id: number, order_id: number, cancel_reason: string) {
    return this.get<object>(`${INVOICES}/void`, { cancel_reason, garage_id, order_id }, { changes: true });
  }
  /** Creates the document again. */
  onUpdateInvoicePdf(order_id: number) {
    return this.get<object>(`${INVOICES}/generate`, { order_id });
  }

  /** Returns a customer's orders. A page contains as many orders as can be paid together. */
  getOrderByCustomerIdStatus(garage_id: number, page: number, filter: DueFilter) {
    const query = { ...this.dueQuery(garage_id, page, filter), ...pickWhenSet(filter, 'customer_id', 'statuses') };
    return this.get<Page<Order, 'orders'>>(`${INVOICES}/search`, query);
  }
  /** Returns the orders that an insurer still has to pay for. */
  getOrderByInsuranceIdStatus(garage_id: number, page: number, filter: DueFilter) {
    const insurer = { ...pickWhenSet(filter, 'insurance_company_id'), invoice_type: 'INSURANCE' };
    return this.get<Page<Order, 'orders'>>(`${INVOICES}/due/clear`, { ...this.dueQuery(garage_id, page, filter), ...insurer });
  }
  private dueQuery(garage_id: number, page: number, filter: DueFilter) {
    const [date_from, date_to] = wholeDays(filter.date_from, filter.date_to);
    const included = { include_invoice: true, include_review: false, include_payment: true };
    return { garage_id, page, ...included, reverse_order: true, page_size: 50, include_customer: true, date_from, date_to };
  }
  /** Sends the invoices of a period by e-mail, for one customer or for all. */
  bulkInvoiceExport(garageId: number, customerId: number | undefined, from: string, to: string) {
    const [date_from, date_to] = wholeDays(from, to);
    return this.get<object>(`analytics/zip/invoice/sales/${garageId}`, { customerId, date_from, date_to });
  }
  /** Fails if the vehicle has no upcoming reminder. */
  getStickerPDF(customer_id: number, garage_id: number, vehicle_id: number) {
    return this.get<{ link: string }>('oms/reminder_sticker', { customer_id, garage_id, vehicle_id });
  }

  getVMTemplet(name: TemplateKind) {
    return this.get<DocumentTemplate[]>('oms/vm/template', { name });
  }
  /** Returns the id of the template that the garage has chosen. */
  getCustomTemplet(garage_id: number, name: TemplateKind) {
    return this.get<number | null>(GARAGE_TEMPLATE, { garage_id, name });
  }
  addCustomTemplate(garage_id: number, name: string, vm_template_id: number) {
    return this.post<object>(GARAGE_TEMPLATE, { name, vm_template_id }, { garage_id });
  }

  /** Shortens a link with an external service. Returns the long link if no service is configured, or if it fails or takes too long. */
  createShortenUrl(longLink: string): Promise<string> {
    return this.getShortLink(longLink).catch(() => longLink);
  }
  /** Returns the long link if no service is configured. */
  async getShortLink(longLink: string): Promise<string> {
    if (!settings.SHORT_LINK_URL) return longLink;
    const response = await fetch(withQuery(settings.SHORT_LINK_URL, { key: whenSet(settings.SHORT_LINK_KEY) }), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ longLink }),
      signal: AbortSignal.timeout(5000),
    });
    const { shortLink } = (await response.json()) as { shortLink?: string };
    if (!shortLink) throw new Error('The service returned no short link');
    return shortLink;
  }
}
