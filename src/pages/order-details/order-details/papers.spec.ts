import { expect, it } from 'vitest';
import { papersOf } from './papers';

type Params = Parameters<typeof papersOf>;
const link = 'https://files.example/1.pdf';
const order: Params[0] = { order_type: 'REPAIR_ORDER', order_status: 'PAYMENT_DUE', estimate_invoice_link: link, invoice_id: 7 };
const all: Params[1] = {
  inspection: { status: 'CONVERTED', inspection_pdf: link },
  invoice: { invoice_link: link },
  insuranceInvoice: { invoice_link: link },
  sheets: { CHECK_OUT: { health_card_link: link }, HEALTH_CARD: { health_card_link: link }, CHECK_IN: { health_card_link: link } },
  gatePass: { gate_pass_link: link },
};

it.each<[string, Params[0], Params[1], string]>([
  ['all documents exist', order, all, 'Repair order, Invoice, Insurance, Out-checklist, Inspection, Health card, Gatepass'],
  ['a new order', { order_type: 'REPAIR_ORDER', order_status: 'CREATED' }, { sheets: {}, gatePass: {} }, ''],
  [
    'the inspection was rejected, and the out-checklist has no document yet',
    order,
    {
      ...all,
      insuranceInvoice: undefined,
      gatePass: {},
      inspection: { status: 'REJECTED', inspection_pdf: link },
      sheets: { CHECK_OUT: {} },
    },
    'Repair order, Invoice',
  ],
  [
    'the invoice was voided',
    { ...order, invoice_id: undefined },
    { ...all, sheets: {} },
    'Repair order, (Out-checklist), Inspection, Gatepass',
  ],
  ['a counter sale', { ...order, order_type: 'COUNTER_SALE' }, { sheets: {}, gatePass: {} }, 'Repair order, (Invoice)'],
  [
    'all documents are still being loaded',
    { ...order, inspection_id: 3, insurance_invoice_id: 8 },
    { sheets: {}, gatePass: {} },
    'Repair order, (Invoice), (Insurance), (Out-checklist), (Inspection)',
  ],
  [
    'the inspection no longer exists',
    { ...order, inspection_id: 3 },
    { inspection: null, invoice: all.invoice, sheets: {}, gatePass: {} },
    'Repair order, Invoice, (Out-checklist)',
  ],
])('lists the documents of an order: %s', (_, input, documents, labels) => {
  expect(
    papersOf(input, documents)
      .map((paper) => (paper.link ? paper.label : `(${paper.label})`))
      .join(', '),
  ).toBe(labels);
});
