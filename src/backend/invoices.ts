import { address, chosen, whenSet } from '#core/backend/address';
import { wholeDays } from '#core/words/dates';
import { settings } from '#core/backend/settings';
import { BackendService } from './backend-service';
import type { Order, PartBreakupItem, ServiceBreakupItem } from './orders';
import type { Page } from './paging';
import type { InvoiceType, OrderStatus } from './words';

const INVOICES = 'oms/invoice';
const GARAGE_TEMPLATE = 'oms/template/custom';

export interface Invoice {
  invoice_id?: number;
  /** Counted by the garage. Older invoices and backends lack it: `invoiceNumber` gives the one to show. */
  invoice_number?: number;
  order_id: number;
  /** Of a new invoice, that of its order as it was read: one that somebody else has changed since isn't billed. */
  updated_at?: string | null;
  garage_id: number;
  /** Made once by the page: the same invoice sent again changes nothing. */
  uuid?: string;
  invoice_date?: string;
  parts_list?: PartBreakupItem[];
  labour_list?: ServiceBreakupItem[];
  /** With tax. */
  parts_total?: number;
  labour_total?: number;
  discount?: number | null;
  /** The whole tax. */
  gst_amount?: number;
  /** Added to the total; negative to deduct. */
  adjustment?: number;
  total?: number;
  comments?: string;
  warranty_id?: number;
  /** Of a split bill: charged to the customer in the insurer's place. */
  salvage_charge?: number;
  claim_charge?: number;
  invoice_type?: InvoiceType;
  /** Address of the document. */
  invoice_link?: string;
  created_at?: string;
  /** Who wrote it as it stands. */
  updated_by?: number;
  /** What had been paid for its order by then. Older backends leave it out. */
  paid_before?: number;
}
export interface SplitBillInvoiceRequest {
  is_invoice_notification: boolean;
  invoice_data: Invoice;
}
/** Narrows the unpaid invoices. */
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
  /** Address of a sample. */
  pdf: string;
}

export abstract class Invoices extends BackendService {
  createInvoice(invoice: Invoice, is_notification_required: boolean) {
    return this.post<Invoice>(INVOICES, this.inUtc(invoice, 'invoice_date'), { is_notification_required });
  }
  /** Answers the customer's and the insurer's invoice. */
  createSplitInsuranceInvoice(request: SplitBillInvoiceRequest, garage_id: number) {
    const invoice_data = this.inUtc(request.invoice_data, 'invoice_date');
    return this.post<Invoice[]>(`${INVOICES}/split_bill`, { ...request, invoice_data }, { garage_id });
  }
  /** The customer's; empty when there is none. */
  getInvoice(order_id: number) {
    return this.get<Partial<Invoice>>(INVOICES, { order_id });
  }
  getInvoiceV2(order_id: number, garage_id: number) {
    return this.get<Invoice[]>(`${INVOICES}/v2`, { order_id, garage_id });
  }
  orderVoidInvoice(garage_id: number, order_id: number, cancel_reason: string) {
    return this.get<object>(`${INVOICES}/void`, { cancel_reason, garage_id, order_id }, { changes: true });
  }
  /** Makes the document anew. */
  onUpdateInvoicePdf(order_id: number) {
    return this.get<object>(`${INVOICES}/generate`, { order_id });
  }

  /** A customer's orders, as many at once as can be paid together. */
  getOrderByCustomerIdStatus(garage_id: number, page: number, filter: DueFilter) {
    const query = { ...this.dueQuery(garage_id, page, filter), ...chosen(filter, 'customer_id', 'statuses') };
    return this.get<Page<Order, 'orders'>>(`${INVOICES}/search`, query);
  }
  /** The orders that an insurer still has to pay for. */
  getOrderByInsuranceIdStatus(garage_id: number, page: number, filter: DueFilter) {
    const insurer = { ...chosen(filter, 'insurance_company_id'), invoice_type: 'INSURANCE' };
    return this.get<Page<Order, 'orders'>>(`${INVOICES}/due/clear`, { ...this.dueQuery(garage_id, page, filter), ...insurer });
  }
  private dueQuery(garage_id: number, page: number, filter: DueFilter) {
    const [date_from, date_to] = wholeDays(filter.date_from, filter.date_to);
    const included = { include_invoice: true, include_review: false, include_payment: true };
    return { garage_id, page, ...included, reverse_order: true, page_size: 50, include_customer: true, date_from, date_to };
  }
  /** Sends the invoices of these days by e-mail; without a customer those of all. */
  bulkInvoiceExport(garageId: number, customerId: number | undefined, from: string, to: string) {
    const [date_from, date_to] = wholeDays(from, to);
    return this.get<object>(`analytics/zip/invoice/sales/${garageId}`, { customerId, date_from, date_to });
  }
  /** Fails while the vehicle has no reminder that lies ahead. */
  getStickerPDF(customer_id: number, garage_id: number, vehicle_id: number) {
    return this.get<{ link: string }>('oms/reminder_sticker', { customer_id, garage_id, vehicle_id });
  }

  getVMTemplet(name: TemplateKind) {
    return this.get<DocumentTemplate[]>('oms/vm/template', { name });
  }
  /** The id of the garage's choice. */
  getCustomTemplet(garage_id: number, name: TemplateKind) {
    return this.get<number | null>(GARAGE_TEMPLATE, { garage_id, name });
  }
  addCustomTemplate(garage_id: number, name: string, vm_template_id: number) {
    return this.post<object>(GARAGE_TEMPLATE, { name, vm_template_id }, { garage_id });
  }

  /** Through an outside service. The long link itself when there is none, it fails or takes long. */
  createShortenUrl(longLink: string): Promise<string> {
    return this.getShortLink(longLink).catch(() => longLink);
  }
  /** The long link itself while no service is set. */
  async getShortLink(longLink: string): Promise<string> {
    if (!settings.SHORT_LINK_URL) return longLink;
    const answer = await fetch(address(settings.SHORT_LINK_URL, { key: whenSet(settings.SHORT_LINK_KEY) }), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ longLink }),
      signal: AbortSignal.timeout(5000),
    });
    const { shortLink } = (await answer.json()) as { shortLink?: string };
    if (!shortLink) throw new Error('The service answered no short link');
    return shortLink;
  }
}
