import { expect, it } from 'vitest';
import type { PartBreakupItem, ServiceBreakupItem } from '#backend/orders';
import { rowAmounts, type RateTerms } from '#rules/money/line';
import { toNumber } from '#rules/money/rounding';
import { totalsOf } from '#rules/money/totals';
import { orderRowsOfPackage, type PackageLines, putIntoCart, takeFromCart } from './package-rows';

const tax = (total_value: number) => ({ tax_category_id: total_value, tax_name: 'GST', total_value, tax_component_list: [] });
const service = (unit_price: number, more: Partial<ServiceBreakupItem> = {}): ServiceBreakupItem => ({
  service_id: 1,
  service_name: 'Wash',
  quantity: 1,
  unit_price,
  price: unit_price,
  tax_category: tax(18),
  ...more,
});
const part = (unit_price: number, more: Partial<PartBreakupItem> = {}): PartBreakupItem => ({
  part_id: 1,
  part_name: 'Filter',
  quantity: 1,
  unit_price,
  price: unit_price,
  tax_category: tax(18),
  ...more,
});
const terms = (change: Partial<RateTerms> = {}): RateTerms => ({
  isGstActive: true,
  serviceTaxInclusive: false,
  partTaxInclusive: true,
  ...change,
});

type Rows = ReturnType<typeof orderRowsOfPackage>;
const totalOf = ({ services, parts }: Rows, rateTerms: RateTerms) => {
  const amounts = (rows: Rows['services'] | Rows['parts']) => rows.map((row) => rowAmounts(row, rateTerms));
  return totalsOf(amounts(services), amounts(parts)).order.total;
};

const filter = part(100 / 1.18, { quantity: 3, tax_inclusive: true });
it.each<[string, PackageLines & { mrp?: number }, RateTerms, number]>([
  ['a package discount', { services_json: [service(100), service(349)], parts_json: [filter], mrp: 729.82 }, terms(), 729.82],
  ['thirds of a cent', { services_json: [1, 2, 3].map((service_id) => service(33.33, { service_id })), mrp: 100 }, terms(), 100],
  ['discounts on the lines', { services_json: [service(100, { quantity: 2, discount: 10 })], mrp: 212.4 }, terms(), 212.4],
  [
    'a package discount and discounts on the lines',
    { services_json: [service(100, { quantity: 2, discount: 10 })], mrp: 200 },
    terms(),
    200,
  ],
  ['rates that the garage now enters without tax', { parts_json: [filter], mrp: 250 }, terms({ partTaxInclusive: false }), 250],
  ['a free package', { services_json: [service(500)], mrp: 0 }, terms(), 0],
  ['a package without its own price', { services_json: [service(500)] }, terms(), 590],
  ['a garage that no longer charges tax', { services_json: [service(500)], mrp: 590 }, terms({ isGstActive: false }), 500],
])('an order costs as much as its package: %s', (_, servicePackage, rateTerms, expected) => {
  expect(totalOf(orderRowsOfPackage(servicePackage, rateTerms), rateTerms)).toBe(expected);
});

it('merges the same item of two packages into one row if it costs the same, and removes each package again', () => {
  const first = orderRowsOfPackage({ parts_json: [filter], mrp: 270 }, terms());
  const second = orderRowsOfPackage({ parts_json: [{ ...filter, quantity: 1 }], mrp: 90 }, terms());
  const other = orderRowsOfPackage({ parts_json: [part(200)] }, terms());

  const cart = putIntoCart(putIntoCart(putIntoCart([], first.parts), second.parts), other.parts);
  expect(cart.map(({ quantity }) => quantity)).toEqual([4, 1]);
  expect(totalOf({ services: [], parts: cart }, terms())).toBe(270 + 90 + 236);

  const withoutFirst = takeFromCart(cart, first.parts);
  expect(withoutFirst.map(({ quantity, discount }) => [quantity, discount])).toEqual([
    [1, 10],
    [1, 0],
  ]);
  expect(takeFromCart(withoutFirst, second.parts)).toEqual(other.parts);
});

it('removes rows of a package even if the user has changed their price or quantity', () => {
  const { parts } = orderRowsOfPackage({ parts_json: [filter], mrp: 270 }, terms());
  const [row] = parts as [(typeof parts)[0]];
  const priced = { ...row, quantity: 5, discount: 4, part: { ...row.part, mrp: 120 } };
  expect(takeFromCart([priced], parts).map(({ quantity, discount }) => [quantity, toNumber(discount)])).toEqual([[2, 4]]);
  expect(takeFromCart([{ ...row, quantity: 2 }], parts)).toEqual([]);
  const own = { ...row, discount: 0, by_package: undefined };
  expect(takeFromCart([{ ...row, discount: 3, by_package: 3 }, own], parts)).toEqual([own]);
});
