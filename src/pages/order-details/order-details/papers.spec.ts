import { expect, it } from 'vitest';
import { papersOf } from './papers';

type Given = Parameters<typeof papersOf>;
const link = 'https://files.example/1.pdf';
const order: Given[0] = { order_status: 'PAYMENT_DUE', estimate_invoice_link: link, invoice_id: 7 };
const all: Given[1] = {
  inspection: { status: 'CONVERTED', inspection_pdf: link },
  invoice: { invoice_link: link },
  insuranceInvoice: { invoice_link: link },
  sheets: { CHECK_OUT: { health_card_link: link }, HEALTH_CARD: { health_card_link: link }, CHECK_IN: { health_card_link: link } },
  gatePass: { gate_pass_link: link },
};

it.each<[string, Given[0], Given[1], string]>([
  ['of everything', order, all, 'Repair order, Invoice, Insurance, Inspection, Out-Checklist, Healthcard, Gatepass'],
  ['of a new order', { order_status: 'CREATED' }, { sheets: {}, gatePass: {} }, ''],
  [
    'whose inspection was rejected, with sheets that have no document yet',
    order,
    { inspection: { status: 'REJECTED', inspection_pdf: link }, sheets: { CHECK_OUT: {} }, gatePass: {} },
    'Repair order',
  ],
  ['whose invoice was made void', { ...order, invoice_id: undefined }, { ...all, sheets: {} }, 'Repair order, Inspection, Gatepass'],
])('lists the papers %s', (_, given, known, labels) => {
  expect(
    papersOf(given, known)
      .map(({ label }) => label)
      .join(', '),
  ).toBe(labels);
});
