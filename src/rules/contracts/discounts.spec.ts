/*
 * Checks how the discounts of a contract are spread over the rows of an order, withdrawn when a
 * quantity grows, and recognised in a stored order. All cases share one contract, which stays
 * unchanged because the functions return new rows and contracts. Cases about withdrawal first run
 * `applyContract`, so that `dropExceeded` gets a row that already bears the contract's mark.
 */
import { expect, it } from 'vitest';
import type { AmcItem, CustomerAmcPackage } from '#backend/contracts';
import type { Order, ServiceBreakupItem } from '#backend/orders';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { applyContract, contractBefore, dropExceeded, givesMore, offeredRows, recognizeContract, usedQuantity } from './discounts';

/**
 * What is left is `quantity` minus `availed_quantity`: 5 and 3 leave two pieces.
 */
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
/**
 * The catalogue lists the services in reverse, so a result in the order 1, 2 must come from the
 * contract's items. Service 4 is in neither list and therefore gets the general 10 percent.
 */
const contract = {
  customer_package_id: 9,
  // two washes are left; the second item has no discount; the third is used up
  services: [item(1, 5, 3, 100), item(2, 1, 0, 0), item(3, 1, 1, 50)],
  parts: [item(1, 1, 0, 100)],
  discount_on_services: 10,
  discount_on_parts: 0,
  services_list: [3, 2, 1].map(master),
  parts_list: [],
} as unknown as CustomerAmcPackage;
const discounts = (rows: readonly { discount: unknown; by_contract?: string }[]) =>
  rows.map(({ discount, by_contract }) => [discount, by_contract]);

// Without `maySplit` a row is covered completely or not at all. In the case with three rows, the
// first wash leaves one piece, the row of two is skipped without using it up, and the last wash
// gets it. Items 2 and 3 are listed in the contract, so they don't fall back to the general 10
// percent either.
it.each<[string, (ServiceLineItem | PartLineItem)[], [number, string?][]]>([
  ['gives its discount on what is left of an item', [wash(2)], [[100, 'included']]],
  ['does not change a row that needs more than is left', [wash('3', { discount: 4 })], [[4]]],
  ['adds up rows with the same item', [wash(1), wash(2), wash(1)], [[100, 'included'], [0], [100, 'included']]],
  [
    'gives nothing on items without a discount and on used ones',
    [wash(1, { service: master(2) }), wash(1, { service: master(3) })],
    [[0], [0]],
  ],
  ['gives its general percent on everything else', [wash(20, { service: master(4) })], [[10, 'other']]],
  ['does not replace a higher discount', [wash(1, { service: master(4), discount: 15 })], [[15]]],
  ['gives no general discount on parts', [{ part: { part_id: 4, part_display_name: 'Belt' }, quantity: 1, discount: 3 }], [[3]]],
  [
    'distinguishes parts and services with the same id',
    [{ part: { part_id: 1, part_display_name: 'Filter' }, quantity: 1, discount: 0 }],
    [[100, 'included']],
  ],
])('a contract %s', (_, rows, expected) => {
  const applied = applyContract(rows, contract);
  expect(discounts(applied)).toEqual(expected.map(([discount, by]) => [discount, by]));
  // A second run must change nothing: a row's own earlier discount equals the contract's, and only
  // a higher one would block it.
  expect(applyContract(applied, contract)).toEqual(applied);
});

// Rows already marked as included are counted first. In the third case the marked row takes both
// washes although it comes second, so nothing is left for the first row.
it.each<[string, ServiceLineItem[], boolean]>([
  ['a row that was added later', [wash(1, { discount: 100, by_contract: 'included' }), wash(1)], true],
  ['a row of two pieces, of which one is covered', [wash(1, { discount: 100, by_contract: 'included' }), wash(2)], true],
  ['not on an item that is used up', [wash(1), wash(2, { discount: 100, by_contract: 'included' })], false],
  ['not if the rows have the same discount already', [wash(1, { discount: 100 }), wash(1, { service: master(4), discount: 10 })], false],
])('finds that the contract could still give a discount: %s', (_, rows, expected) => {
  expect(givesMore(rows, contract, () => true)).toBe(expected);
  const applied = applyContract(rows, contract, () => true);
  // Two washes are left, so the included pieces may add up to 2 at most, even after a row was
  // split.
  expect(applied.reduce((sum, { by_contract, quantity }) => sum + (by_contract === 'included' ? Number(quantity) : 0), 0)).toBeLessThan(3);
});

// In the last case the package's 0 percent counts as no discount, so the agreed 10 percent is
// used.
it.each<[string, Partial<ServiceLineItem>, number]>([
  ['that of its package', { discount: 9, by_package: 9 }, 9],
  ['the one agreed with the customer', { discount: 10, by_credit: 10 }, 10],
  ['the one agreed with the customer, although the item is from a package', { discount: 10, by_package: 0, by_credit: 10 }, 10],
])('when an item exceeds the contract, it gets its previous discount again: %s', (_, input, expected) => {
  const [applied] = applyContract([wash(2, input)], contract) as [ServiceLineItem];
  // Three pieces exceed the two that are left, so the row loses its mark along with the 100
  // percent.
  expect(discounts(dropExceeded([{ ...applied, quantity: 3 }], contract))).toEqual([[expected, undefined]]);
});

it('removes its discount when an item exceeds the contract, but not one that the user enters afterwards', () => {
  const [applied] = applyContract([wash(2)], contract) as [ServiceLineItem];
  const [exceeded] = dropExceeded([{ ...applied, quantity: 3 }], contract) as [ServiceLineItem];
  expect(discounts([exceeded])).toEqual([[0, undefined]]);
  // The row is no longer marked as included, so a second call leaves it alone and the typed 5
  // percent stays.
  expect(discounts(dropExceeded([{ ...exceeded, quantity: 4, discount: 5 }], contract))).toEqual([[5, undefined]]);
});

it('suggests one of each item that is left and still in the catalogue, in the order of the contract', () => {
  const { services, parts } = offeredRows(contract);
  expect(services.map(({ service, quantity, discount }) => [service.service_id, quantity, discount])).toEqual([
    [1, 1, 0],
    [2, 1, 0],
  ]);
  // One filter is left in the contract, but `parts_list` is empty, so there is no part to put in a
  // row.
  expect(parts).toEqual([]);
});

it('counts only lines with its discount as used, and ignores those of the order that is being edited', () => {
  const line = (service_id: number, quantity: number, discount?: number) => ({ service_id, quantity, discount }) as ServiceBreakupItem;
  const lines = [line(1, 2, 100), line(1, 1, 0), line(1, 1), line(2, 1, 0), line(4, 1, 100)];
  // Only the first line counts. The line of item 2 has the same discount as its item, but 0
  // percent is never a use of the contract.
  expect(contract.services.map((service) => usedQuantity(service, lines))).toEqual([2, 0, 0]);
  const handedOut = { part_id: 1, quantity: 1, discount: 100, part_stock_status: 'ISSUED' };
  expect(usedQuantity(contract.parts[0]!, [handedOut, { ...handedOut, part_stock_status: 'RETURNED' }])).toBe(1);

  const before = contractBefore(contract, { services_break_up: lines, parts_break_up: [] as Order['parts_break_up'] } as Order);
  // Item 1 had 3 used pieces, of which this order took 2, so 1 remains used.
  expect(before.services.map(({ availed_quantity }) => availed_quantity)).toEqual([1, 0, 1]);
  // only the percent shows which rows have the contract's discount
  expect(discounts(recognizeContract([wash(2, { discount: 100 }), wash(1, { discount: 5 })], before))).toEqual([
    [100, 'included'],
    [5, undefined],
  ]);
});
