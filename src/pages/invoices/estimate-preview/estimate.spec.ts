import { expect, it } from 'vitest';
import type { PageParams } from '#core/pages/page-table';
import type { Garage } from '#core/session/records';
import type { OrderRequest } from '#backend/orders';
import { estimateOf, orderToStore } from './estimate';

type Preview = PageParams['EstimatePreviewPage'];

const gst = { tax_category_id: 1, tax_name: 'GST', total_value: 18 };
const pads = { part_id: 1, part_name: 'Brake pads', quantity: 2, unit_price: 100, price: 200, discount: 10, tax_category: gst };
const preview = (order: Partial<OrderRequest> = {}, input: Partial<Preview> = {}) =>
  ({
    create_order_data: { order_type: 'REPAIR_ORDER', services_break_up: [], parts_break_up: [pads], total_invoice_amount: 999, ...order },
    total_Estimate: 200,
    ...input,
  }) as Preview;
const garage = (change: Partial<Garage> = {}) => ({ country_code: 'IN', ...change }) as Garage;

it.each<[string, Preview, Garage, Partial<ReturnType<typeof estimateOf>>]>([
  ['a repair order', preview({ odometer_reading: 48210 }), garage(), { title: 'Repair order', status: 'CREATED', odometer: '48210 KMS' }],
  [
    'the odometer in miles',
    preview({ order_type: 'AMC', odometer_reading: 30 }),
    garage({ country_code: 'USA' }),
    { odometer: '30 MILES' },
  ],
  ['a counter sale', preview({ order_type: 'COUNTER_SALE' }), garage(), { title: 'Invoice', heading: 'Invoice', status: 'PAYMENT_DUE' }],
  [
    'a counter sale whose parts are issued later',
    preview({ order_type: 'COUNTER_SALE' }),
    garage({ part_issuance_enabled: true }),
    { title: 'Order', status: 'CREATED' },
  ],
  ['the total of the lines', preview(), garage(), { total: 212.4, discount: 0 }],
  ['a discount on the whole order', preview({}, { discount_amount: 12.4 }), garage(), { total: 200, discount: 12.4 }],
  [
    'a discount that is included in the lines',
    preview({}, { discount_amount: 20, isItemWiseDiscount: true }),
    garage(),
    { total: 212.4, discount: 0 },
  ],
])('shows in the preview: %s', (_, input, garageRecord, expected) => expect(estimateOf(input, garageRecord)).toMatchObject(expected));

it("stores the displayed total, the signature before the custom fields, and the customer's requests", () => {
  const customFields = { 'Courtesy car': 'Yes', Key: '12' };
  const comments = [{ comment: 'a' }, { comment: '' }, { comment: 'b' }];
  const order = orderToStore(preview({ comments: 'old' }, { customFields, comments }), 'https://garage.example/photo.jpeg');
  expect(order).toMatchObject({
    total_invoice_amount: 212.4,
    comments: 'a,b',
    order_properties: [
      { key: 'SIGNATURE', value: 'https://garage.example/photo.jpeg' },
      { key: 'Courtesy car', value: 'Yes' },
      { key: 'Key', value: '12' },
    ],
  });
  expect(orderToStore(preview({ comments: 'old' }), undefined)).toMatchObject({ comments: 'old', order_properties: [] });
});
