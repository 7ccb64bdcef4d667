import { expect, test } from 'vitest';
import type { Order } from '#backend/orders';
import type { PurchaseOrder } from '#backend/purchase-orders';
import { createRequest, fieldsOf, updateRequest } from './form';

const taxes = [{ tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] }];
const vendor = { garage_vendor_id: 4, garage_id: 1, vendor_name: 'Metro Spares' };
const part = { part_id: 7, part_name: 'Oil filter', purchase_price: 118, purchase_tax_category_id: 1 };
const order = {
  order_id: 9,
  external_order_id: 'JC-9',
  user_vehicle_info_response: { display_name: 'Hyundai i20', reg_number: 'KA01AB1234', vin_number: null },
} as unknown as Order;

test('the request for a new purchase order contains the repair order and its vehicle, but no tax rates', () => {
  const fields = { ...fieldsOf({ taxes, order, parts: [{ ...part, quantity: 2 }] }, true), vendor, hasTaxes: true };
  expect(createRequest(fields, 1, true)).toEqual({
    garage_id: 1,
    vendor_id: 4,
    comment: '',
    total_amount: 0,
    order_id: 9,
    external_order_id: 'JC-9',
    vehicle_name: 'Hyundai i20',
    registration_number: 'KA01AB1234',
    items: [{ ...part, quantity: 2, purchase_price_tax: 100, purchase_price_tax_value: null }],
  });
});

test.each([true, false])('saving an edited comment changes nothing else (page with taxes: %s)', (supportsTaxes) => {
  const items = [
    { ...part, quantity: 1, purchase_price: 100 },
    { ...part, part_id: 8, quantity: 3, purchase_price: 50, purchase_tax_category_id: null },
  ];
  const stored = { garage_vendor: vendor, external_order_id: 'JC-9', comment: 'soon', items } as unknown as PurchaseOrder;
  const fields = fieldsOf({ taxes, purchaseOrder: stored }, supportsTaxes);
  expect(fields.order).toEqual({ external_order_id: 'JC-9' });
  const request = updateRequest({ ...fields, comment: 'today' }, 1, supportsTaxes);
  expect(request).toMatchObject({ vendor_id: 4, comment: 'today', items });
  expect(request).not.toHaveProperty('external_order_id');
});
