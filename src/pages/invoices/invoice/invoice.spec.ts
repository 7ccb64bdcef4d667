import { expect, it } from 'vitest';
import type { PageParams } from '#core/pages/page-table';
import type { Garage } from '#core/session/records';
import type { Order } from '#backend/orders';
import { invoiceToStore, isPaid, orderToStore } from './invoice';

const gst = { tax_category_id: 1, tax_name: 'GST', total_value: 18 };
const pads = { part_id: 1, part_name: 'Brake pads', quantity: 2, unit_price: 100, price: 200, discount: 10, tax_category: gst };
const wash = { service_id: 2, service_name: 'Wash', quantity: 1, unit_price: 205, price: 205, tax_category: gst };
const given = (changes: Partial<PageParams['InvoicePage']> = {}) =>
  ({
    uuid: 'mark',
    create_order_data: { order_type: 'REPAIR_ORDER', services_break_up: [wash], parts_break_up: [pads], total_invoice_amount: 454.3 },
    total_Estimate: 454.3,
    ...changes,
  }) as PageParams['InvoicePage'];
const stored = { order_id: 7, services_break_up: [wash], parts_break_up: [pads] } as unknown as Order;
const garage = (is_tax_applicable: boolean) => ({ garage_id: 1, is_tax_applicable }) as Garage;

it('stores the order with what its lines take off, the same at every attempt', () => {
  const same = given();
  expect([orderToStore(same), orderToStore(same)].map((order) => order.total_invoice_amount)).toEqual([474.3, 474.3]);
});

it('bills the total with its adjustment, and the whole tax', () => {
  const invoice = invoiceToStore(given({ adjustment: -50 }), stored, garage(true));
  expect(invoice).toMatchObject({ total: 404.3, adjustment: -50, gst_amount: 69.3, labour_total: 241.9, parts_total: 212.4, uuid: 'mark' });
  expect(invoiceToStore(given(), stored, garage(false)).gst_amount).toBeUndefined();
  // 0.0036 and 0.0036: each alone would be nothing
  const [screw, check] = [
    { ...pads, quantity: 1, unit_price: 0.02, discount: 0 },
    { ...wash, unit_price: 0.02 },
  ];
  const small = { ...stored, parts_break_up: [screw], services_break_up: [check] } as unknown as Order;
  expect(invoiceToStore(given(), small, garage(true)).gst_amount).toBe(0.01);
});

it.each([
  [454.3, 0, true],
  [212.4 + 241.9 + 1e-13, 0, true],
  [454.29, 0, false],
  [404.3, -50, true],
  [undefined, 0, false],
])('paid %s with an adjustment of %s: finished %s', (paid_amount, adjustment, paid) =>
  expect(isPaid(given({ paid_amount, adjustment }))).toBe(paid),
);
