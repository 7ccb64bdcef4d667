import { expect, it } from 'vitest';
import type { Order } from '#backend/orders';
import type { ProposedItem, Section } from '../sheet';
import { approvedItems, approvedRows, changedRows, itemsInOrder, type Masters, withInspectedItems } from './approved-rows';

const item = (type: ProposedItem['type'], id: number, quantity: number, changes: Partial<ProposedItem> = {}): ProposedItem => ({
  id,
  type,
  name: 'Old name',
  quantity,
  cost: 150,
  isApproved: true,
  ...changes,
});
const sheet = (items: ProposedItem[]) => [{ id: 1, name: '', checkpoints: [{ id: 1, items }] }] as unknown as Section[];
const masters = {
  services: [{ service_id: 1, service_display_name: 'Wash', price: 100, tax_category_id: 3 }],
  parts: [{ part_id: 1, part_display_name: 'Oil', mrp: 90 }],
} as unknown as Masters;

it('creates cart rows for the approved items at the approved price', () => {
  const items = [
    item('SERVICE', 1, 2, { isApproved: false, rejectionId: 4, reason: 'No', cost: 10 }),
    item('SERVICE', 1, 2),
    item('SERVICE', 9, 0.5, { cost: 0 }),
    item('PART', 1, 2.5, { cost: undefined }),
    item('PART', 2, 0),
  ];
  expect(approvedRows(approvedItems(sheet(items)), masters)).toEqual({
    services: [
      { service: { ...masters.services[0], price: 150 }, quantity: 2, discount: 0 },
      { service: { service_id: 9, service_display_name: 'Old name', price: 0 }, quantity: 0.5, discount: 0 },
    ],
    parts: [{ part: masters.parts[0], quantity: 2.5, discount: 0 }],
  });
});

const tax_category = { tax_category_id: 3, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const line = { service_name: 'Wash', unit_price: 100, price: 118, tax_category, tax_inclusive: true, done: true };
const taxSettings = {
  terms: { isGstActive: true, serviceTaxInclusive: true, partTaxInclusive: true },
  taxes: [tax_category, { ...tax_category, tax_category_id: 4, total_value: 5 }],
};
/** Quantities by unit price. */
type Pieces = Record<number, number>;

it.each<[string, inOrder: Pieces, before: Pieces, now: Pieces, changes: Pieces]>([
  ['already contains the approved item', { 118: 3 }, { 118: 1 }, { 118: 1 }, {}],
  ['contains it at a price that was changed in the order', { 118: 1 }, { 50: 1 }, { 50: 1 }, {}],
  ['contains the same item, but not from the inspection', { 118: 3 }, {}, { 118: 1 }, { 118: 1 }],
  ['contains it only at another price', { 118: 3 }, {}, { 50: 1 }, { 50: 1 }],
  ['no longer contains it', {}, { 50: 1 }, { 50: 1 }, { 50: 1 }],
  ['contains less than was approved', { 118: 1 }, { 50: 2 }, { 50: 2 }, { 50: 1 }],
  ['contains more than is still approved', { 118: 3 }, { 118: 1.5 }, { 118: 1 }, { 118: -0.5 }],
  ['contains it at another price, although it is no longer approved', { 118: 2 }, { 50: 1 }, {}, { 118: -1 }],
  ['contains it at the previously approved price', { 118: 2, 50: 1 }, { 50: 1 }, { 80: 1 }, { 50: -1, 80: 1 }],
])('updates an order that %s', (_, inOrder, before, now, expected) => {
  const piecesOf = (pieces: Pieces) => Object.entries(pieces).map(([price, quantity]) => ({ price: Number(price), quantity }));
  const services_break_up = piecesOf(inOrder).map(({ price, quantity }) => ({
    ...line,
    service_id: 1,
    quantity,
    unit_price: price / 1.18,
  }));
  const rows = (pieces: Pieces) => {
    const items = piecesOf(pieces).map(({ price: cost, quantity }) => item('SERVICE', 1, quantity, { cost }));
    return approvedRows(items, masters);
  };
  const { services } = changedRows({ services_break_up, parts_break_up: [] } as unknown as Order, taxSettings, rows(before), rows(now));
  expect(Object.fromEntries(services.map(({ service, quantity }) => [service.price, quantity]))).toEqual(expected);
});

it.each([
  ['approved', 0, 1],
  ['no longer approved', 1, 0],
])('when an item is %s, changes a line that doesn’t belong to a package, if there is one', (_, before, now) => {
  const packageLine = { ...line, service_id: 1, quantity: 1, discount: 20, by_package: 20 };
  const typed = { ...line, service_id: 1, quantity: 1, discount: 5 };
  const rows = (quantity: number) => approvedRows(quantity ? [item('SERVICE', 1, quantity, { cost: 118 })] : [], masters);
  const discounts = (...services_break_up: object[]) => {
    const { services } = changedRows({ services_break_up, parts_break_up: [] } as unknown as Order, taxSettings, rows(before), rows(now));
    return services.map(({ quantity, discount, by_package }) => [quantity, discount, by_package]);
  };
  expect(discounts(packageLine, typed)).toEqual([[now - before, 5, undefined]]);
  // the package's line is reduced only if there is no other line
  expect(discounts(packageLine)).toEqual([now ? [1, 0, undefined] : [-1, 20, 20]]);
});

it('converts the approved price for an order whose rates don’t include tax', () => {
  const parts_break_up = [{ ...line, tax_inclusive: false, part_id: 1, quantity: 1 }];
  const approved = approvedRows([item('PART', 1, 1, { cost: 118 }), item('PART', 2, 1, { cost: 59 })], {
    services: [],
    parts: [1, 2].map((part_id) => ({ part_id, part_display_name: 'Oil', tax_category_id: 3 })) as unknown as Masters['parts'],
  });
  const order = { services_break_up: [], parts_break_up } as unknown as Order;
  const { parts } = changedRows(order, taxSettings, { services: [], parts: [] }, approved);
  expect(parts.map(({ part }) => part.mrp)).toEqual([100, 50]);
});

it('finds the items that an order already contains, even if the response was lost when it was stored', () => {
  const order = { inspection_id: 5, services_break_up: [{ ...line, service_id: 1, quantity: 1 }], parts_break_up: [] } as unknown as Order;
  const [previous, items] = [[item('SERVICE', 1, 1)], [item('SERVICE', 1, 1), item('SERVICE', 2, 1)]];
  const initial = { order, items: previous };
  expect(itemsInOrder(order, 6, initial, items)).toEqual([]);
  expect(itemsInOrder(order, 5, initial, items)).toEqual(previous);
  // an empty list means that nothing was approved when the order was created, whatever was approved before the sheet was opened
  expect(itemsInOrder({ ...order, inspected_items: [] }, 5, initial, items)).toEqual([]);
  const handedOn = { order, former: previous, items };
  expect(itemsInOrder(order, 5, { order, items: [] }, items, handedOn)).toBe(previous);
  const stored = { ...order, services_break_up: [...order.services_break_up, { ...line, service_id: 2, quantity: 1 }] };
  expect(itemsInOrder(stored, 5, { order, items: [] }, items, handedOn)).toEqual(items);
  expect(itemsInOrder(order, 5, { order, items: [] }, items, { former: [], items })).toEqual(items);
  // a colleague has created the order with more items than this user has passed to the editor
  expect(itemsInOrder(stored, 5, { items: [] }, items, { former: [], items: previous })).toEqual(items);
  expect(itemsInOrder(order, 5, { items: [] }, items, { former: [], items: previous })).toEqual(previous);
});

it.each([
  ['undecided', []],
  ['approved at a new price', [item('SERVICE', 1, 1, { cost: 80 })]],
])('replaces the previously approved item in the order if it is %s when the sheet is opened', (_, items) => {
  const rowsAt = (cost: number) => approvedRows([item('SERVICE', 1, 1, { cost })], masters);
  const services_break_up = [{ ...line, service_id: 1, quantity: 2, unit_price: 50 / 1.18 }];
  const inspected_items = withInspectedItems(undefined, { inspection_id: 5 }, rowsAt(50));
  const order = { inspection_id: 5, services_break_up, parts_break_up: [], inspected_items } as unknown as Order;
  const previous = itemsInOrder(order, 5, { order, items }, [item('SERVICE', 1, 1, { cost: 80 })]);
  const { services } = changedRows(order, taxSettings, approvedRows(previous, masters), rowsAt(80));
  expect(services.map(({ service, quantity }) => [service.price, quantity])).toEqual([
    [50, -1],
    [80, 1],
  ]);
});

it.each([
  ['added it to the order', 5, 0],
  ['only approved it', 2, 3],
])('counts an item only once if a colleague has %s while the sheet was open', (_, inOrder, missing) => {
  const orderWith = (quantity: number) =>
    ({ inspection_id: 5, services_break_up: [{ ...line, service_id: 1, quantity }], parts_break_up: [] }) as unknown as Order;
  const [before, now] = [[item('SERVICE', 1, 1)], [item('SERVICE', 1, 4)]];
  const previous = itemsInOrder(orderWith(inOrder), 5, { order: orderWith(2), items: before }, now);
  const { services } = changedRows(orderWith(inOrder), taxSettings, approvedRows(previous, masters), approvedRows(now, masters));
  expect(services.map(({ quantity }) => quantity)).toEqual(missing ? [missing] : []);
});
