import { expect, it } from 'vitest';
import type { AmcItem, CustomerAmcPackage } from '#backend/contracts';
import type { Order, ServiceBreakupItem } from '#backend/orders';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { applyContract, contractBefore, dropExceeded, givesMore, offeredRows, recognizeContract, usedQuantity } from './discounts';

const item = (id: number, quantity: number, availed_quantity: number, discount: number): AmcItem => ({
  id,
  item_name: `Item ${id}`,
  quantity,
  availed_quantity,
  discount,
});
const master = (service_id: number) => ({ service_id, service_display_name: `Item ${service_id}` }) as ServiceLineItem['service'];
const wash = (quantity: ServiceLineItem['quantity'], more: Partial<ServiceLineItem> = {}): ServiceLineItem => ({
  service: master(1),
  quantity,
  discount: 0,
  ...more,
});
const contract = {
  customer_package_id: 9,
  // two washes are left; the second item has no discount, the third is used up
  services: [item(1, 5, 3, 100), item(2, 1, 0, 0), item(3, 1, 1, 50)],
  parts: [item(1, 1, 0, 100)],
  discount_on_services: 10,
  discount_on_parts: 0,
  services_list: [3, 2, 1].map(master),
  parts_list: [],
} as unknown as CustomerAmcPackage;
const discounts = (rows: readonly { discount: unknown; by_contract?: string }[]) =>
  rows.map(({ discount, by_contract }) => [discount, by_contract]);

it.each<[string, (ServiceLineItem | PartLineItem)[], [number, string?][]]>([
  ['gives what is left', [wash(2)], [[100, 'included']]],
  ['leaves a row as it is when there are more of it', [wash('3', { discount: 4 })], [[4]]],
  ['counts two rows of one item together', [wash(1), wash(2), wash(1)], [[100, 'included'], [0], [100, 'included']]],
  [
    'gives nothing on an item listed without a discount, nor on a used one',
    [wash(1, { service: master(2) }), wash(1, { service: master(3) })],
    [[0], [0]],
  ],
  ['gives its general percent on everything else', [wash(20, { service: master(4) })], [[10, 'other']]],
  ['takes no higher discount away', [wash(1, { service: master(4), discount: 15 })], [[15]]],
  ['has none for parts', [{ part: { part_id: 4, part_display_name: 'Belt' }, quantity: 1, discount: 3 }], [[3]]],
  ['tells parts from services', [{ part: { part_id: 1, part_display_name: 'Filter' }, quantity: 1, discount: 0 }], [[100, 'included']]],
])('a contract %s', (_, rows, expected) => {
  const applied = applyContract(rows, contract);
  expect(discounts(applied)).toEqual(expected.map(([discount, by]) => [discount, by]));
  expect(applyContract(applied, contract)).toEqual(applied);
});

it.each<[string, ServiceLineItem[], boolean]>([
  ['a row that was added later', [wash(1, { discount: 100, by_contract: 'included' }), wash(1)], true],
  ['one of two, where one is left', [wash(1, { discount: 100, by_contract: 'included' }), wash(2)], true],
  ['nothing that is used up', [wash(1), wash(2, { discount: 100, by_contract: 'included' })], false],
  ['nothing that somebody gave already', [wash(1, { discount: 100 }), wash(1, { service: master(4), discount: 10 })], false],
])('would still take something off %s: %j', (_, rows, expected) => {
  expect(givesMore(rows, contract, () => true)).toBe(expected);
  const applied = applyContract(rows, contract, () => true);
  expect(applied.reduce((sum, { by_contract, quantity }) => sum + (by_contract === 'included' ? Number(quantity) : 0), 0)).toBeLessThan(3);
});

it.each<[string, Partial<ServiceLineItem>, number]>([
  ['of its package', { discount: 9, by_package: 9 }, 9],
  ['agreed with the customer', { discount: 10, by_credit: 10 }, 10],
  ['agreed with the customer, though it is from a package', { discount: 10, by_package: 0, by_credit: 10 }, 10],
])('once there are too many of an item, it has the discount %s again', (_, input, expected) => {
  const [applied] = applyContract([wash(2, input)], contract) as [ServiceLineItem];
  expect(discounts(dropExceeded([{ ...applied, quantity: 3 }], contract))).toEqual([[expected, undefined]]);
});

it('takes its discount off once there are too many, and leaves what is given by hand then', () => {
  const [applied] = applyContract([wash(2)], contract) as [ServiceLineItem];
  const [exceeded] = dropExceeded([{ ...applied, quantity: 3 }], contract) as [ServiceLineItem];
  expect(discounts([exceeded])).toEqual([[0, undefined]]);
  expect(discounts(dropExceeded([{ ...exceeded, quantity: 4, discount: 5 }], contract))).toEqual([[5, undefined]]);
});

it('offers one of each item that is left and still in the catalogue, in its own order', () => {
  const { services, parts } = offeredRows(contract);
  expect(services.map(({ service, quantity, discount }) => [service.service_id, quantity, discount])).toEqual([
    [1, 1, 0],
    [2, 1, 0],
  ]);
  expect(parts).toEqual([]);
});

it("counts only lines that took its discount, and an order's own not against itself", () => {
  const line = (service_id: number, quantity: number, discount?: number) => ({ service_id, quantity, discount }) as ServiceBreakupItem;
  const lines = [line(1, 2, 100), line(1, 1, 0), line(1, 1), line(2, 1, 0), line(4, 1, 100)];
  expect(contract.services.map((service) => usedQuantity(service, lines))).toEqual([2, 0, 0]);
  const handedOut = { part_id: 1, quantity: 1, discount: 100, part_stock_status: 'ISSUED' };
  expect(usedQuantity(contract.parts[0]!, [handedOut, { ...handedOut, part_stock_status: 'RETURNED' }])).toBe(1);

  const before = contractBefore(contract, { services_break_up: lines, parts_break_up: [] as Order['parts_break_up'] } as Order);
  expect(before.services.map(({ availed_quantity }) => availed_quantity)).toEqual([1, 0, 1]);
  // which rows took the contract's discount is known by the percent alone
  expect(discounts(recognizeContract([wash(2, { discount: 100 }), wash(1, { discount: 5 })], before))).toEqual([
    [100, 'included'],
    [5, undefined],
  ]);
});
