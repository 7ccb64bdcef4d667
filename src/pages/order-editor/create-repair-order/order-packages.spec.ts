import { expect, it } from 'vitest';
import type { CustomerAmcPackage } from '#backend/contracts';
import type { Order, OrderPackage } from '#backend/orders';
import type { ServicePackage } from '#backend/packages';
import { orderFromCart } from '#rules/orders/cart';
import { Cart } from './cart';
import { asOrdered, exchangePackages, toOrderPackage } from './order-packages';

const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const packageWith = (service_package_id: number, mrp: number, ...services: [id: number, unit_price: number][]) =>
  ({
    service_package_id,
    mrp,
    parts_json: [],
    services_json: services.map(([service_id, unit_price]) => ({ service_id, service_name: 'S', quantity: 1, unit_price, tax_category })),
  }) as unknown as ServicePackage;
const small = packageWith(1, 200, [1, 100], [2, 100]);
const large = packageWith(2, 300, [2, 100], [3, 200]);
const content = (cart: Cart) => cart.services.rows().map(({ service, quantity }) => [service.service_id, quantity]);
const total = (cart: Cart) => cart.totals().order.total;

function cartWith(service_id: number, price: number) {
  const cart = new Cart({ isGstActive: true });
  cart.services.setRows([{ service: { service_id, service_display_name: 'S', price }, quantity: 1, discount: 0, tax_category }]);
  return cart;
}

it('adds the prices of chosen packages, and costs the same as before when they are removed', () => {
  const cart = cartWith(2, 100);
  exchangePackages(cart, [], [small, large]);
  expect([content(cart), total(cart)]).toEqual([
    [
      [2, 1],
      [1, 1],
      [2, 2],
      [3, 1],
    ],
    618,
  ]);
  cart.services.entries()[3]!.setRate(150);
  exchangePackages(cart, [small, large], [large]);
  // a rate that was typed for a package that stays is kept
  expect(cart.services.rows().map(({ service }) => service.price)).toEqual([100, 100, 150]);
  exchangePackages(cart, [large], []);
  expect([content(cart), total(cart)]).toEqual([[[2, 1]], 118]);
});

const nothing = () => undefined;
const contract = { customer_package_id: 9, services: [], parts: [], discount_on_services: 10 } as unknown as CustomerAmcPackage;
it.each<[string, (cart: Cart) => unknown, (cart: Cart) => unknown]>([
  ['agreed with the customer', (cart) => cart.setCredit({ enabled: true, service_discount: 10 }), nothing],
  ['of a contract', (cart) => [cart.contract.setCurrent(contract), cart.contract.apply()], nothing],
  ['typed in the row', (cart) => cart.services.entries()[0]!.setDiscount(10), nothing],
  ['typed for all services in the meantime', nothing, (cart) => cart.services.discountAll(10)],
])('keeps a discount %s when packages are added and removed', (_, before, meanwhile) => {
  const cart = cartWith(2, 100);
  before(cart);
  exchangePackages(cart, [], [small, large]);
  const stored = new Cart({ isGstActive: true });
  stored.load(JSON.parse(JSON.stringify(orderFromCart(cart.services.rows(), [], cart.terms()))) as Order);
  meanwhile(stored);
  exchangePackages(stored, [small, large], [large]);
  exchangePackages(stored, [large], []);
  expect([content(stored), total(stored)]).toEqual([[[2, 1]], 106.2]);
});

it('merges a service of a package into an existing row if both have the agreed discount', () => {
  const cart = cartWith(2, 100);
  cart.setCredit({ enabled: true, service_discount: 10 });
  const plain = packageWith(7, 236, [2, 100], [3, 100]);
  exchangePackages(cart, [], [plain]);
  expect([content(cart), total(cart)]).toEqual([
    [
      [2, 2],
      [3, 1],
    ],
    318.6,
  ]);
  exchangePackages(cart, [plain], []);
  expect([content(cart), total(cart)]).toEqual([[[2, 1]], 106.2]);
});

it('removes the row of the right package, even on a split bill without discounts', () => {
  const cart = new Cart({ isGstActive: true });
  const other = packageWith(8, 250, [2, 100], [3, 200]);
  exchangePackages(cart, [], [small, other]);
  const shares = [100, 50, 80, 100];
  const rows = cart.services.rows().map((row, index) => ({ ...row, discount: 0, insurance_percentage: shares[index] }));
  const stored = new Cart({ isGstActive: true });
  stored.load(JSON.parse(JSON.stringify({ ...orderFromCart(rows, [], cart.terms()), split_bill_enabled: true })) as Order);
  exchangePackages(stored, [small, other], [other]);
  expect(stored.services.rows().map(({ insurance_percentage }) => insurance_percentage)).toEqual([80, 100]);
});

it('keeps other rows with the same service if the user has already removed the one of the package', () => {
  const cart = cartWith(2, 100);
  const other = packageWith(8, 250, [2, 100], [3, 200]);
  exchangePackages(cart, [], [small, other]);
  cart.services.entries()[2]!.remove();
  exchangePackages(cart, [small, other], [other]);
  expect([content(cart), total(cart)]).toEqual([
    [
      [2, 1],
      [2, 1],
      [3, 1],
    ],
    368,
  ]);
  cart.services.entries()[1]!.remove();
  exchangePackages(cart, [other], []);
  expect([content(cart), total(cart)]).toEqual([[[2, 1]], 118]);
});

it('removes what the package contained when it was ordered, even if it has changed since', () => {
  const cart = cartWith(2, 100);
  const bundle = packageWith(5, 236, [1, 300], [3, 100]);
  exchangePackages(cart, [], [bundle]);
  expect(total(cart)).toBe(354);
  const ordered = JSON.parse(JSON.stringify([toOrderPackage(bundle)])) as OrderPackage[];
  const today = packageWith(5, 500, [2, 100], [3, 400]);
  exchangePackages(cart, [asOrdered(today, ordered)], []);
  expect([content(cart), total(cart)]).toEqual([[[2, 1]], 118]);
  // older orders don't store the contents of a package
  expect(asOrdered(today, [{ package_id: 5, package_name: 'Bundle', price: 236 }])).toBe(today);
});

it('does not change parts that the parts desk is processing', () => {
  const cart = new Cart({ isIssuingParts: true });
  const pads = { part_id: 4, part_display_name: 'Pads', mrp: 100 };
  cart.parts.setRows([{ part: pads, quantity: 1, discount: 0, part_stock_status: 'IN_PROCESS' }]);
  const bundle = {
    ...packageWith(6, 100),
    parts_json: [{ part_id: 4, part_name: 'Pads', quantity: 1, unit_price: 100 }],
  } as ServicePackage;
  const quantities = () => cart.parts.rows().map(({ quantity }) => quantity);
  exchangePackages(cart, [], [bundle]);
  expect(quantities()).toEqual([1, 1]);
  exchangePackages(cart, [bundle], []);
  exchangePackages(cart, [bundle], []);
  expect(quantities()).toEqual([1]);
  // if the parts desk is processing the package's own part, no other row is removed in its place
  const own = { part: pads, quantity: 1, discount: 10 };
  cart.parts.setRows([own, { ...own, discount: 0, by_package: 0, part_stock_status: 'IN_PROCESS' }]);
  exchangePackages(cart, [bundle], []);
  expect(quantities()).toEqual([1, 1]);
  // choosing the package again doesn't add the part a second time, but a second package brings its own
  exchangePackages(cart, [], [bundle]);
  expect(quantities()).toEqual([1, 1]);
  exchangePackages(cart, [bundle], [bundle, { ...bundle, service_package_id: 7 }]);
  expect(quantities()).toEqual([1, 1, 1]);
});

it('does not add pieces to a service that is done', () => {
  const cart = cartWith(2, 100);
  cart.services.change((row) => ({ ...row, done: true }));
  const plain = packageWith(7, 118, [2, 100]);
  exchangePackages(cart, [], [plain]);
  expect(cart.services.rows().map(({ quantity, done }) => [quantity, !!done])).toEqual([
    [1, true],
    [1, false],
  ]);
  exchangePackages(cart, [plain], []);
  expect(cart.services.rows().map(({ quantity, done }) => [quantity, !!done])).toEqual([[1, true]]);
});

it('does not add pieces to a row that a contract pays for', () => {
  const cart = cartWith(1, 100);
  const items = [{ id: 1, item_name: 'S', quantity: 1, discount: 100 }];
  cart.contract.setCurrent({ customer_package_id: 9, services: items, parts: [] } as unknown as CustomerAmcPackage);
  cart.contract.apply();
  exchangePackages(cart, [], [small]);
  expect([content(cart), total(cart)]).toEqual([
    [
      [1, 1],
      [1, 1],
      [2, 1],
    ],
    200,
  ]);
  exchangePackages(cart, [small], []);
  expect([content(cart), total(cart)]).toEqual([[[1, 1]], 0]);
});
