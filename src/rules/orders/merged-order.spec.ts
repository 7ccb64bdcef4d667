import { expect, it } from 'vitest';
import type { OrderRequest, PartBreakupItem } from '#backend/orders';
import { mergeLines, mergeOrder } from './merged-order';

const oil: PartBreakupItem = { part_id: 1, part_name: 'Oil', quantity: 1, unit_price: 100, price: 100 };
const coolant = { ...oil, part_id: 2, part_name: 'Coolant' };
const before: OrderRequest = {
  order_type: 'REPAIR_ORDER',
  garage_id: 1,
  customer_id: 2,
  total_invoice_amount: 100,
  services_break_up: [],
  parts_break_up: [oil],
  tag_ids: [1],
  garage_recommendation: 'Rotate the tyres',
  order_properties: [{ key: 'Key', value: '12' }],
};

it.each<[string, Partial<OrderRequest>, Partial<OrderRequest>, Partial<OrderRequest>, string[]]>([
  [
    'notes and progress of colleagues are kept',
    { odometer_reading: 5 },
    {
      tag_ids: [1, 2],
      estimated_delivery_time: '2025-12-24T10:00:00',
      order_properties: [{ key: 'Key', value: '13' }],
      parts_break_up: [{ ...oil, done: true, part_stock_status: 'ISSUED', description: 'SAE 5W-30' }],
    },
    {
      odometer_reading: 5,
      tag_ids: [1, 2],
      estimated_delivery_time: '2025-12-24T10:00:00',
      order_properties: [{ key: 'Key', value: '13' }],
      parts_break_up: [{ ...oil, done: true, part_stock_status: 'ISSUED', description: 'SAE 5W-30' }],
    },
    [],
  ],
  [
    'prices stay as the user has seen them',
    {},
    { parts_break_up: [{ ...oil, done: true }, coolant] },
    { parts_break_up: [{ ...oil, done: true }] },
    ['Coolant'],
  ],
  [
    'discounts and shares of the insurer stay as well',
    {},
    { whole_discount: { discount_type: 'AMOUNT', discount_value: 5 }, split_bill_enabled: true },
    {},
    ['Discount', 'Insurance'],
  ],
  ['a contract stays as well', {}, { customer_amc_package_id: 3 }, {}, ['Maintenance contract']],
  [
    'what both have changed is a conflict, and the user’s version is kept',
    { garage_recommendation: 'Mine' },
    { garage_recommendation: 'Theirs' },
    { garage_recommendation: 'Mine' },
    ['Garage recommendations'],
  ],
])('merges an order with the changes of colleagues: %s', (_, mine, theirs, expected, names) => {
  const { order, conflicts } = mergeOrder([{ ...before, ...mine }, before, { ...before, ...theirs }], []);
  expect(order).toMatchObject(expected);
  expect([order.parts_break_up.length, order.whole_discount]).toEqual([1, undefined]);
  expect(conflicts.map(({ name }) => name)).toEqual(names);
});

it("changes from the user's own first attempt don't count as a colleague's", () => {
  const first = { ...before, garage_recommendation: 'First', parts_break_up: [{ ...oil, quantity: 2 }] };
  const second = { ...before, garage_recommendation: 'Second', parts_break_up: [{ ...oil, quantity: 3 }] };
  const stored = { ...first, tag_ids: [1, 2] };
  expect(mergeOrder([second, before, stored], [first])).toEqual({ order: { ...second, tag_ids: [1, 2] }, conflicts: [] });
});

it.each([
  ['a line that the user removed comes back if a colleague has changed it', [2], [5, 2], [5, 2], [2]],
  ['a line that a colleague removed comes back if the user has changed it', [1, 5], [1], [1], [1, 5]],
  ['a line now has the quantity that the other one had', [2, 5], [1, 2], [2, 5], [2, 5]],
  ['both users have changed different lines', [3, 2], [1, 4], [3, 4], [3, 4]],
])('merges two lines with the same item: %s', (_, mine, stored, theirs, own) => {
  const lines = (quantities: number[]) => quantities.map((quantity) => ({ ...oil, quantity }));
  const rows = { keyOf: () => oil.part_id, contentOf: ({ quantity }: typeof oil) => quantity, nameOf: () => 'Oil' };
  const merged = (keepsMine: boolean) => mergeLines([lines(mine), lines([1, 2]), lines(stored)], rows, [], keepsMine).value;
  const quantities = [false, true].map((keepsMine) => merged(keepsMine).map(({ quantity }) => quantity));
  expect(quantities).toEqual([theirs, own]);
});

it("the user's own discount code isn't a conflict, even if its terms are stored in another form", () => {
  const terms = { discount_type: 'AMOUNT', discount_value: 50 } as const;
  const coded = { ...before, discount_code_id: 3, whole_discount: { ...terms, max_discount: undefined, parts_list: [1] } };
  const stored = { ...coded, whole_discount: { parts_list: [1], ...terms, applicable_for: null }, parts_break_up: [oil, coolant] };
  expect(mergeOrder([coded, before, stored], [coded]).conflicts).toEqual([{ name: 'Coolant', isTyped: true }]);
});
