import { expect, it } from 'vitest';
import type { PageParams } from '#core/pages/page-table';
import type { Garage } from '#core/session/records';
import type { Order } from '#backend/orders';
import { invoiceToStore, isPaid, orderToStore } from './invoice';

const gst = { tax_category_id: 1, tax_name: 'GST', total_value: 18 };
const pads = { part_id: 1, part_name: 'Brake pads', quantity: 2, unit_price: 100, price: 200, discount: 10, tax_category: gst };
const wash = { service_id: 2, service_name: 'Wash', quantity: 1, unit_price: 205, price: 205, tax_category: gst };
const invoiceParams = (changes: Partial<PageParams['InvoicePage']> = {}) =>
  ({
    uuid: 'mark',
    create_order_data: { order_type: 'REPAIR_ORDER', services_break_up: [wash], parts_break_up: [pads], total_invoice_amount: 454.3 },
    total_Estimate: 454.3,
    ...changes,
  }) as PageParams['InvoicePage'];
const stored = { order_id: 7, services_break_up: [wash], parts_break_up: [pads] } as unknown as Order;
const garage = (is_tax_applicable: boolean) => ({ garage_id: 1, is_tax_applicable }) as Garage;

it('stores the total of an order before discounts, and the same total at every attempt', () => {
  const same = invoiceParams();
  expect([orderToStore(same), orderToStore(same)].map((order) => order.total_invoice_amount)).toEqual([474.3, 474.3]);
});

it('includes the adjustment in the total of an invoice, and rounds the tax only once', () => {
  const invoice = invoiceToStore(invoiceParams({ adjustment: -50 }), stored, garage(true));
  expect(invoice).toMatchObject({ total: 404.3, adjustment: -50, gst_amount: 69.3, labour_total: 241.9, parts_total: 212.4, uuid: 'mark' });
  expect(invoiceToStore(invoiceParams(), stored, garage(false)).gst_amount).toBeUndefined();
  // the tax is 0.0036 for each: rounded separately, both would be 0
  const [screw, check] = [
    { ...pads, quantity: 1, unit_price: 0.02, discount: 0 },
    { ...wash, unit_price: 0.02 },
  ];
  const small = { ...stored, parts_break_up: [screw], services_break_up: [check] } as unknown as Order;
  expect(invoiceToStore(invoiceParams(), small, garage(true)).gst_amount).toBe(0.01);
});

it.each([
  [454.3, 0, true],
  [212.4 + 241.9 + 1e-13, 0, true],
  [454.29, 0, false],
  [404.3, -50, true],
  [undefined, 0, false],
])('an invoice of 454.30 is paid with %s after an adjustment of %s: %s', (paid_amount, adjustment, paid) =>
  expect(isPaid(invoiceParams({ paid_amount, adjustment }))).toBe(paid),
);
