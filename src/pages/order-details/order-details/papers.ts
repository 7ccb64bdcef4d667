import { text } from '#core/words/text';
import type { HealthCard } from '#backend/checklists';
import type { Inspection } from '#backend/inspections';
import type { Invoice } from '#backend/invoices';
import type { Order } from '#backend/orders';
import type { ChecklistType } from '#backend/value-types';
import type { ShareTexts } from '#blocks/files/document.service';

/** A document of an order, and what users can do with it besides opening it. */
export interface Paper {
  label: string;
  /** Empty if there is none yet. The document still gets its space. */
  link: string;
  /** The message that is sent with the document. Without one, the document can't be shared. */
  shareTexts?: ShareTexts;
  canPrint?: boolean;
  /** The document has its own message for the customer. */
  canSend?: boolean;
  /** The document is filled in on a page of this app, and can be edited there. */
  canEdit?: boolean;
}
type OrderFacts = Pick<
  Order,
  'estimate_invoice_link' | 'inspection_id' | 'invoice_id' | 'insurance_invoice_id' | 'order_status' | 'order_type'
>;
interface LoadedDocuments {
  /** Null if there is none, undefined until it is loaded. */
  inspection?: Pick<Inspection, 'status' | 'inspection_pdf'> | null;
  invoice?: Pick<Invoice, 'invoice_link'>;
  insuranceInvoice?: Pick<Invoice, 'invoice_link'>;
  sheets: Partial<Record<ChecklistType, Pick<HealthCard, 'health_card_link'>>>;
  gatePass: { gate_pass_link?: string };
}

const INVOICE = { message: text('Please find your service invoice link below'), subject: text('Service invoice') };

/**
 * The documents that exist, that can be filled in or that are still being loaded. Those that the order itself contains come first, so that
 * nothing moves when the others are loaded.
 */
export function papersOf(order: OrderFacts, documents: LoadedDocuments): Paper[] {
  const { inspection, invoice, insuranceInvoice, sheets, gatePass } = documents;
  const mayLeave = order.order_status !== 'CREATED';
  const papers: (Omit<Paper, 'link'> & { link?: string | false; reservesSpace?: boolean })[] = [
    {
      label: text('Repair order'),
      link: order.estimate_invoice_link,
      shareTexts: { message: text('Please find your service estimate link below'), subject: text('Service estimate') },
      canPrint: true,
    },
    {
      label: text('Invoice'),
      link: !!order.invoice_id && invoice?.invoice_link,
      reservesSpace: !!order.invoice_id && !invoice,
      shareTexts: INVOICE,
      canPrint: true,
    },
    {
      label: text('Insurance'),
      link: !!order.invoice_id && insuranceInvoice?.invoice_link,
      reservesSpace: !!order.insurance_invoice_id && !insuranceInvoice,
      shareTexts: INVOICE,
      canPrint: true,
    },
    {
      label: text('Out-checklist'),
      link: mayLeave && sheets.CHECK_OUT?.health_card_link,
      reservesSpace: mayLeave && order.order_type !== 'COUNTER_SALE' && !sheets.CHECK_OUT,
      shareTexts: { message: text('Please find your Vehicle Out-Checklist link below'), subject: text('Vehicle out-checklist') },
      canPrint: true,
      canEdit: true,
    },
    {
      label: text('Inspection'),
      link: inspection?.status !== 'REJECTED' && inspection?.inspection_pdf,
      reservesSpace: inspection === undefined && !!order.inspection_id,
      canPrint: true,
      canSend: true,
    },
    {
      label: text('Health card'),
      link: sheets.HEALTH_CARD?.health_card_link,
      shareTexts: { message: text("Please find your vehicle's health report link below"), subject: text('Health report') },
      canPrint: true,
    },
    {
      label: text('Gatepass'),
      link: gatePass.gate_pass_link,
      shareTexts: { message: text('Please find your gatepass link below'), subject: text('Service gatepass') },
    },
  ];
  return papers.flatMap(({ link, reservesSpace, ...paper }) => (link || reservesSpace ? { ...paper, link: link || '' } : []));
}
