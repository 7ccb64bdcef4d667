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
  link: string;
  /** What is written along when the document is handed on. Without it the document isn't. */
  covering?: Covering;
  canPrint?: boolean;
  /** Has a message of its own for the customer. */
  canSend?: boolean;
  /** Can be filled in anew. */
  canRedo?: boolean;
}
interface Known {
  inspection?: Pick<Inspection, 'status' | 'inspection_pdf'>;
  invoice?: Pick<Invoice, 'invoice_link'>;
  insuranceInvoice?: Pick<Invoice, 'invoice_link'>;
  sheets: Partial<Record<ChecklistType, Pick<HealthCard, 'health_card_link'>>>;
  gatePass: { gate_pass_link?: string };
}

const INVOICE = { message: text('Please find your service invoice link below'), subject: text('Service Invoice') };

/** The documents that exist. First stands what the order itself brings along, so that nothing moves when the others come. */
export function papersOf(order: Pick<Order, 'estimate_invoice_link' | 'invoice_id' | 'order_status'>, known: Known): Paper[] {
  const { inspection, invoice, insuranceInvoice, sheets, gatePass } = known;
  const papers: (Omit<Paper, 'link'> & { link?: string | false })[] = [
    {
      label: text('Repair order'),
      link: order.estimate_invoice_link,
      covering: { message: text('Please find your service estimate link below'), subject: text('Service estimate') },
      canPrint: true,
    },
    { label: text('Invoice'), link: !!order.invoice_id && invoice?.invoice_link, covering: INVOICE, canPrint: true },
    { label: text('Insurance'), link: !!order.invoice_id && insuranceInvoice?.invoice_link, covering: INVOICE, canPrint: true },
    {
      label: text('Inspection'),
      link: inspection?.status !== 'REJECTED' && inspection?.inspection_pdf,
      canPrint: true,
      canSend: true,
    },
    {
      label: text('Out-Checklist'),
      link: order.order_status !== 'CREATED' && sheets.CHECK_OUT?.health_card_link,
      covering: { message: text('Please find your Vehicle Out-Checklist link below'), subject: text('Vehicle Out-Checklist') },
      canPrint: true,
      canRedo: true,
    },
    {
      label: text('Healthcard'),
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
  return papers.flatMap(({ link, ...paper }) => (link ? { ...paper, link } : []));
}
