import { text } from '#core/words/text';
import type { HealthCard } from '#backend/checklists';
import type { Inspection } from '#backend/inspections';
import type { Invoice } from '#backend/invoices';
import type { Order } from '#backend/orders';
import type { ChecklistType } from '#backend/words';
import type { Covering } from '#blocks/files/document.service';

/** A document of an order, with what can be done with it beside opening it. */
export interface Paper {
  label: string;
  /** Empty where there is none yet: the place is kept. */
  link: string;
  /** What is written along when the document is handed on. Without it the document isn't. */
  covering?: Covering;
  canPrint?: boolean;
  /** Has a message of its own for the customer. */
  canSend?: boolean;
  /** Is filled in here, and can be anew. */
  canRedo?: boolean;
}
type OrderFacts = Pick<
  Order,
  'estimate_invoice_link' | 'inspection_id' | 'invoice_id' | 'insurance_invoice_id' | 'order_status' | 'order_type'
>;
interface Known {
  /** Null when there is none, undefined until that is known. */
  inspection?: Pick<Inspection, 'status' | 'inspection_pdf'> | null;
  invoice?: Pick<Invoice, 'invoice_link'>;
  insuranceInvoice?: Pick<Invoice, 'invoice_link'>;
  sheets: Partial<Record<ChecklistType, Pick<HealthCard, 'health_card_link'>>>;
  gatePass: { gate_pass_link?: string };
}

const INVOICE = { message: text('Please find your service invoice link below'), subject: text('Service invoice') };

/**
 * The documents that exist, and what is to be filled in or on its way. First stands what the order itself brings along, so that nothing moves
 * when the others come.
 */
export function papersOf(order: OrderFacts, existing: Known): Paper[] {
  const { inspection, invoice, insuranceInvoice, sheets, gatePass } = existing;
  const mayLeave = order.order_status !== 'CREATED';
  const papers: (Omit<Paper, 'link'> & { link?: string | false; keepsPlace?: boolean })[] = [
    {
      label: text('Repair order'),
      link: order.estimate_invoice_link,
      covering: { message: text('Please find your service estimate link below'), subject: text('Service estimate') },
      canPrint: true,
    },
    {
      label: text('Invoice'),
      link: !!order.invoice_id && invoice?.invoice_link,
      keepsPlace: !!order.invoice_id && !invoice,
      covering: INVOICE,
      canPrint: true,
    },
    {
      label: text('Insurance'),
      link: !!order.invoice_id && insuranceInvoice?.invoice_link,
      keepsPlace: !!order.insurance_invoice_id && !insuranceInvoice,
      covering: INVOICE,
      canPrint: true,
    },
    {
      label: text('Out-checklist'),
      link: mayLeave && sheets.CHECK_OUT?.health_card_link,
      keepsPlace: mayLeave && order.order_type !== 'COUNTER_SALE' && !sheets.CHECK_OUT,
      covering: { message: text('Please find your Vehicle Out-Checklist link below'), subject: text('Vehicle out-checklist') },
      canPrint: true,
      canRedo: true,
    },
    {
      label: text('Inspection'),
      link: inspection?.status !== 'REJECTED' && inspection?.inspection_pdf,
      keepsPlace: inspection === undefined && !!order.inspection_id,
      canPrint: true,
      canSend: true,
    },
    {
      label: text('Health card'),
      link: sheets.HEALTH_CARD?.health_card_link,
      covering: { message: text("Please find your vehicle's health report link below"), subject: text('Health report') },
      canPrint: true,
    },
    {
      label: text('Gatepass'),
      link: gatePass.gate_pass_link,
      covering: { message: text('Please find your gatepass link below'), subject: text('Service gatepass') },
    },
  ];
  return papers.flatMap(({ link, keepsPlace, ...paper }) => (link || keepsPlace ? { ...paper, link: link || '' } : []));
}
