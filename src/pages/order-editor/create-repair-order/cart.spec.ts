import { expect, it } from 'vitest';
import type { CustomerAmcPackage } from '#backend/contracts';
import type { TaxCategory } from '#backend/lists';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import type { DiscountCode, PromotionRule } from '#backend/discounts';
import { onTopOf } from '#rules/money/discount';
import { rateOf } from '#rules/money/line';
import { usedQuantity } from '#rules/contracts/discounts';
import { rowError, STAYS_BILLED } from '#rules/orders/row-error';
import { cartFromOrder, orderFromCart, rowsFromLines } from '#rules/orders/cart';
import type { Order } from '#backend/orders';
import type { ServicePackage } from '#backend/packages';
import type { PartStockStatus } from '#backend/words';
import { Cart } from './cart';
import { discountError } from './order-faults';
import type { OrderForm } from './order-form';
import { exchangePackages } from './order-packages';

const gst = (total_value: number): TaxCategory => ({ tax_category_id: total_value, tax_name: 'GST', total_value, tax_component_list: [] });
const service = (price: number, service_id = 1, more: Partial<ServiceLineItem> = {}): ServiceLineItem => ({
  quantity: 1,
  discount: 0,
  tax_category: gst(18),
  service: { service_id, service_display_name: 'Wash', price },
  ...more,
});
const part = (mrp: number, part_id = 1, more: Partial<PartLineItem> = {}): PartLineItem => ({
  quantity: 1,
  discount: 0,
  tax_category: gst(18),
  part: { part_id, part_display_name: 'Filter', mrp },
  ...more,
});

/** A service of 118 with tax and a part of 100 without. */
function filled(setting: Partial<ConstructorParameters<typeof Cart>[0]> = {}) {
  const cart = new Cart({ isGstActive: true, ...setting });
  cart.services.taxInclusive.set(true);
  cart.parts.taxInclusive.set(false);
  cart.services.setRows([service(118)]);
  cart.parts.setRows([part(100)]);
  return cart;
}
/** The cart after a reload. */
function reopened(cart: Cart): Cart {
  const later = new Cart({ isGstActive: true });
  later.restore(JSON.parse(JSON.stringify(cart.draft())) as ReturnType<Cart['draft']>);
  return later;
}
const percents = ({ services, parts }: Cart) => [...services.rows(), ...parts.rows()].map(({ discount }) => discount);
const total = (cart: Cart) => cart.totals().order.total;

it('reads the rates of parts with tax and those of services without as long as the garage has not said how', () => {
  const cart = new Cart({ isGstActive: true });
  cart.services.setRows([service(100)]);
  cart.parts.setRows([part(118)]);
  expect([cart.services, cart.parts].map((list) => list.amounts()[0]!.total)).toEqual([118, 118]);
});

it('takes a fixed amount off before tax and follows every change of the cart', () => {
  const cart = filled();
  cart.discount.type('20');
  expect([percents(cart), total(cart)]).toEqual([[10, 10], 212.4]);
  cart.parts.entries()[0]!.setQuantity(3);
  expect([percents(cart), total(cart)]).toEqual([[5, 5], 448.4]);
  cart.services.taxInclusive.set(false);
  expect(cart.totals().order.discount).toBe(20);
  cart.parts.entries()[0]!.remove();
  cart.services.take([...cart.services.given(), service(82, 2)]);
  expect([percents(cart), cart.totals().order.discount]).toEqual([[10, 10], 20]);
});

it('leaves no row more than free when the cart becomes smaller than its discount', () => {
  const cart = filled();
  cart.discount.type(150);
  cart.parts.entries()[0]!.remove();
  expect([total(cart), cart.discount.refusal()]).toEqual([0, 'aboveHundred']);
});

it.each([
  ['A', '201', 'aboveHundred'],
  ['A', '-1', 'negative'],
  ['A', '31', 'aboveLimit'],
  ['P', '16', 'aboveLimit'],
  ['P', '15', undefined],
  ['A', '', undefined],
] as const)('discounts the order by %s %s: %s', (option, value, refusal) => {
  const cart = filled({ maxDiscount: 15 });
  cart.discount.option.set(option);
  expect(cart.discount.type(value)).toBe(refusal);
  expect(cart.discount.value()).toBe(refusal ? 0 : value);
});

it('gives all rows of a kind one percent, one discount for many rows at a time', () => {
  const cart = filled({ maxDiscount: 15 });
  cart.discount.type(20);
  expect(cart.services.discountAll('5')).toBeUndefined();
  expect([percents(cart), cart.discount.value()]).toEqual([[5, 0], 0]);
  cart.services.take([...cart.services.given(), service(50, 2)]);
  expect(percents(cart)).toEqual([5, 5, 0]);
  expect(cart.services.discountAll('16')).toBe('aboveLimit');
  expect(percents(cart)).toEqual([0, 0, 0]);
});

it('keeps the discounts of single rows until a percent for all of them is typed, be it 0', () => {
  const cart = filled();
  cart.services.take([...cart.services.given(), service(50, 2)]);
  cart.services.entries()[0]!.setDiscount(10);
  cart.services.discountAll('');
  cart.discount.type('');
  expect(percents(cart)).toEqual([10, 0, 0]);
  cart.services.discountAll('0');
  expect(percents(cart)).toEqual([0, 0, 0]);
});

it('gives the agreed discount to rows without one, also to those that come later', () => {
  const cart = filled();
  cart.parts.entries()[0]!.setDiscountValue(25);
  cart.setCredit({ enabled: true, service_discount: 7, part_discount: 8 });
  cart.parts.take([...cart.parts.given(), part(50, 2)]);
  expect(percents(cart)).toEqual([7, 25, 8]);
  expect(total(cart)).toBe(252.52);
});

it('leaves the rows of a stored order as they were sold when the customer has been agreed a discount', () => {
  const cart = filled();
  cart.load(orderFromCart(cart.services.rows(), cart.parts.rows(), cart.terms()) as Order);
  cart.setCredit({ enabled: true, service_discount: 7, part_discount: 8 });
  cart.parts.take([...cart.parts.given(), part(50, 2)]);
  expect(percents(cart)).toEqual([0, 0, 8]);
});

it('does not give the agreed discount again where somebody took it off', () => {
  const cart = filled();
  cart.setCredit({ enabled: true, service_discount: 7, part_discount: 8 });
  cart.services.entries()[0]!.setDiscount('0');
  cart.parts.entries()[0]!.setDiscountValue('');
  cart.parts.take([...cart.parts.given(), part(50, 2)]);
  expect(percents(cart).map(Number)).toEqual([0, 0, 8]);
});

it('completes what a picker hands back', () => {
  const cart = new Cart({ isGstActive: true });
  cart.setTaxes([gst(5)]);
  const priceless = { service: { service_id: 1, service_display_name: 'Wash' }, quantity: 1, discount: 0 };
  cart.services.take([priceless, service(10, 2, { insurance_percentage: 40 })]);
  cart.parts.take([part(10, 1, { tax_category: undefined, insurance_percentage: 40 }), part(10, 2)]);
  expect(cart.services.rows()).toMatchObject([
    { service: { price: 0 }, tax_category: { total_value: 5 }, insurance_percentage: 100 },
    { insurance_percentage: 40 },
  ]);
  expect(cart.parts.rows()).toMatchObject([{ tax_category: { total_value: 5 }, insurance_percentage: 40 }, { insurance_percentage: 100 }]);
});

it('takes the tax that an item has in the catalogue, but not over one that was chosen', () => {
  const cart = new Cart({ isGstActive: true });
  const row = (tax_category?: TaxCategory) =>
    part(100, 1, { part: { part_id: 1, part_display_name: 'A', tax_category_id: 5 }, tax_category });
  cart.parts.setRows([row(), row(gst(28)), part(100, 3, { tax_category: undefined })]);
  cart.setTaxes([gst(5), gst(28)]);
  expect(cart.parts.rows().map(({ tax_category }) => tax_category?.total_value)).toEqual([5, 28, undefined]);
});

it('keeps the entries of items that stay, so that their fields keep the cursor', () => {
  const cart = filled();
  const [entry] = cart.parts.entries();
  cart.parts.take([part(7, 2), { ...entry!.given(), quantity: 4 }]);
  expect(cart.parts.entries()[1]).toBe(entry);
  expect(entry!.row().quantity).toBe(4);
});

it("takes another customer's prices for what the catalogue offered, not for what was typed", () => {
  const cart = new Cart({ isGstActive: true });
  cart.parts.take([part(90, 1, { offered: 90 }), part(90, 2, { offered: 90 }), part(90, 3)]);
  const [untouched, typed, stored] = cart.parts.entries();
  typed!.setRate('85');
  for (const entry of [untouched, typed, stored]) entry!.offer(100);
  expect(cart.parts.rows().map((row) => rateOf(row))).toEqual([100, 85, 90]);
});

const contract = {
  customer_package_id: 9,
  service_id: 50,
  discount_on_services: 0,
  discount_on_parts: 10,
  services: [{ id: 1, item_name: 'Wash', quantity: 2, discount: 100 }],
  services_list: [{ service_id: 1, service_display_name: 'Wash', price: 118 }],
  parts: [],
} as unknown as CustomerAmcPackage;
const underContract = (cart: Cart, held = contract) => {
  cart.contract.hold(held);
  cart.contract.apply();
  return cart;
};

it('keeps free what the contract includes, whatever discount the order is given and loses', () => {
  const cart = underContract(filled());
  expect([percents(cart), total(cart)]).toEqual([[100, 10], 106.2]);
  cart.discount.type(20);
  // all of it comes off the part, which has its own discount already
  expect(cart.totals().parts.cost).toBe(70);
  cart.services.discountAll(5);
  cart.services.discountAll(0);
  expect([percents(cart), total(cart)]).toEqual([[100, 10], 106.2]);
  expect(cart.services.entries()[0]!.setQuantity(2)).toBeUndefined();
  expect(cart.services.entries()[0]!.setQuantity(3)).toContain('includes no more');
  expect([percents(cart), total(cart)]).toEqual([[0, 10], 460.2]);
});

it.each<[string, (cart: Cart) => unknown]>([
  ['by package', ({ services }) => services.setRows([service(118, 1, { discount: 6.879432 }), service(50, 2)])],
  ['by hand', ({ services }) => services.entries()[0]!.setDiscountValue(25)],
  ['by agreement', (cart) => cart.setCredit({ enabled: true, service_discount: 7, part_discount: 8 })],
  ['by contract', (cart) => underContract(cart, { ...contract, services: [], discount_on_services: 10, discount_on_parts: 5 })],
])('takes a discount for many rows off what is left after discounts %s, and leaves these alone', (_, give) => {
  const cart = filled();
  give(cart);
  const before = [percents(cart), total(cart)];
  const { services, parts } = cart.totals();
  const cost = services.cost + parts.cost;
  const off = () => cost - cart.totals().services.cost - cart.totals().parts.cost;

  cart.discount.type(5);
  expect(off()).toBeCloseTo(5, 1);
  cart.discount.option.set('P');
  expect(off()).toBeCloseTo(cost * 0.05, 1);
  cart.discount.type('');
  expect([percents(cart), total(cart)]).toEqual(before);
});

const otherItems = { ...contract, services: [], discount_on_services: 10, discount_on_parts: 5 };
it.each<[string, (cart: Cart) => unknown, number[]]>([
  ['by hand', ({ services }) => services.entries()[0]!.setDiscountValue(25), [0]],
  ['by agreement', (cart) => cart.setCredit({ enabled: true, service_discount: 7 }), [0]],
  ['by package', ({ services }) => services.setRows([service(100, 1, { discount: 20 })]), [20]],
  ['by contract', (cart) => underContract(cart, otherItems), [10]],
])('gives one percent for all services in place of what was given %s, beside package and contract', (_, give, [granted]) => {
  const cart = filled();
  give(cart);
  for (const percent of [10, 10, 5]) {
    cart.services.discountAll(percent);
    expect([percents(cart)[0], cart.services.percent()]).toEqual([onTopOf(granted, percent), percent]);
  }
  cart.services.discountAll(0);
  expect(percents(cart)[0]).toBe(granted);
});

it('shows the percent of a stored order again, and takes another one in its place', () => {
  const bundle = {
    package_id: 1,
    package_name: 'Bundle',
    price: 94.4,
    services_json: [{ service_id: 2, service_name: 'Wax', quantity: 1, unit_price: 100, price: 100, tax_category: gst(18) }],
  };
  const typed = filled();
  typed.services.taxInclusive.set(false);
  typed.services.setRows([service(100), service(100, 2, { discount: 20 })]);
  typed.services.discountAll(10);
  const cart = filled();
  cart.load({ ...orderFromCart(typed.services.rows(), typed.parts.rows(), typed.terms()), packages: [bundle] } as unknown as Order);
  expect([percents(cart), cart.services.percent()]).toEqual([[10, 28, 0], 10]);
  cart.services.take([...cart.services.given(), service(50, 3)]);
  expect([percents(cart), cart.services.percent()]).toEqual([[10, 28, 0, 0], 0]);
  expect([cart.services.discountAll(10), percents(cart)]).toEqual([undefined, [10, 28, 10, 0]]);
  cart.services.discountAll(5);
  expect(percents(cart)).toEqual([5, 24, 5, 0]);
  cart.services.discountAll(0);
  expect(percents(cart)).toEqual([0, 20, 0, 0]);

  const adviser = filled({ maxDiscount: 10 });
  adviser.load({
    services_break_up: [{ ...typed.services.rows()[0], service_id: 1, unit_price: 100, discount: 10 }],
    parts_break_up: [],
  } as unknown as Order);
  expect([adviser.services.discountAll(10), adviser.services.discountAll(11)]).toEqual([undefined, 'aboveLimit']);
});

const bundled = (service_package_id: number, mrp: number) =>
  ({
    service_package_id,
    mrp,
    services_json: [{ service_id: 1, service_name: 'Wash', quantity: 1, unit_price: 100, price: 100, tax_category: gst(18) }],
  }) as unknown as ServicePackage;
const lastPercent = ({ services }: Cart) => Number(services.rows().at(-1)!.discount);
const usedUp = { ...otherItems, services: [{ id: 1, item_name: 'Wash', quantity: 1, availed_quantity: 1, discount: 3 }] };
it.each<[string, (cart: Cart) => unknown, number, CustomerAmcPackage?, Partial<Order>?]>([
  ['beside a cheaper package', (cart) => exchangePackages(cart, [], [bundled(1, 94.4)]), 20],
  ['in two packages', (cart) => exchangePackages(cart, [], [bundled(1, 94.4), bundled(2, 70.8)]), 40],
  [
    'from a package, but more of it, and for less',
    (cart) => {
      cart.services.setRows([]);
      exchangePackages(cart, [], [bundled(1, 94.4)]);
      cart.services.entries()[0]!.setQuantity(3);
      cart.services.entries()[0]!.setDiscount(30);
    },
    20,
  ],
  [
    'from a package, at its full price',
    (cart) => {
      cart.services.setRows([]);
      exchangePackages(cart, [], [bundled(1, 94.4)]);
      cart.services.entries()[0]!.setDiscount(0);
    },
    0,
  ],
  ['under a contract', (cart) => underContract(cart, otherItems), 10, otherItems],
  ['under a contract whose discount nobody took', (cart) => cart, 0, { ...otherItems, discount_on_services: 20 }],
  ['under a contract that has no more of it', (cart) => cart, 0, usedUp],
  ['on the own sale of a contract', (cart) => cart, 0, otherItems, { amc_invoice: true }],
])('takes another percent for all services in place of the stored one, for an item %s', (_, give, granted, held, more) => {
  const cart = filled();
  cart.services.taxInclusive.set(false);
  cart.services.setRows([service(100)]);
  give(cart);
  const storedAgain = (before: Cart) => {
    const lines = orderFromCart(before.services.rows(), before.parts.rows(), before.terms());
    const order = JSON.parse(JSON.stringify({ ...lines, customer_amc_package_id: held?.customer_package_id, ...more })) as Order;
    const later = new Cart({ isGstActive: true });
    later.load(order);
    later.contract.hold(held, order);
    return later;
  };
  let stored = storedAgain(cart);
  for (const percent of [10, 10, 5]) {
    stored.services.discountAll(percent);
    stored = storedAgain(stored);
    expect([lastPercent(stored), stored.services.percent()]).toEqual([expect.closeTo(onTopOf(granted, percent)), percent]);
  }
  stored.services.discountAll(0);
  expect(lastPercent(stored)).toBeCloseTo(granted);
});

it("holds the user's limit for all discounts of a row together", () => {
  const cart = filled({ maxDiscount: 15 });
  cart.services.entries()[0]!.setDiscount(10);
  expect(cart.parts.discountAll(15)).toBeUndefined();
  cart.discount.option.set('P');
  expect([cart.discount.type(6), cart.discount.type(5)]).toEqual(['aboveLimitTogether', undefined]);
});

it('gives fewer pieces than there are for free, in a row of their own that the stored order still knows', () => {
  const used = { ...contract, services: [{ ...contract.services[0]!, availed_quantity: 1 }] };
  const cart = filled();
  cart.services.setRows([service(118, 1, { quantity: 2 })]);
  underContract(cart, used);
  const split = [
    [1, 100],
    [1, 0],
  ];
  const content = ({ services }: Cart) => services.rows().map(({ quantity, discount }) => [quantity, discount]);
  expect([content(cart), cart.contract.scarce()]).toEqual([split, [{ name: 'Wash', left: 1 }]]);
  cart.contract.apply();
  expect(content(cart)).toEqual(split);

  const lines = orderFromCart(cart.services.rows(), [], cart.terms());
  const stored = { ...lines, customer_amc_package_id: 9 } as unknown as Order;
  expect(usedQuantity(used.services[0]!, stored.services_break_up)).toBe(1);
  const reopened = new Cart({ isGstActive: true });
  reopened.services.setRows(cartFromOrder(stored, true).selected_services);
  reopened.contract.applied.set(9);
  reopened.contract.hold({ ...used, services: [{ ...used.services[0]!, availed_quantity: 2 }] }, stored);
  expect(reopened.services.rows().map(({ by_contract }) => by_contract)).toEqual(['included', undefined]);
  // somebody else took the last one meanwhile
  reopened.contract.hold({ ...used, services: [{ ...used.services[0]!, availed_quantity: 3 }] }, stored);
  expect(content(reopened)).toEqual([
    [1, 0],
    [1, 0],
  ]);
});

it('leaves a part in one row once the parts desk has moved it on', () => {
  const items = [{ id: 1, item_name: 'Filter', quantity: 1, discount: 100 }];
  const rowsWith = (part_stock_status?: PartStockStatus) => {
    const cart = filled({ isIssuingParts: true });
    cart.parts.setRows([part(100, 1, { quantity: 2, part_stock_status })]);
    return underContract(cart, { ...contract, parts: items })
      .parts.rows()
      .map(({ discount }) => discount);
  };
  expect([undefined, 'RESERVED' as const, 'PROCURED' as const].map(rowsWith)).toEqual([[100, 0], [100, 0], [0]]);
});

it('asks for the discount of the contract whenever that has more to give', () => {
  const cart = underContract(filled());
  const [wash] = cart.services.entries();
  expect(cart.contract.isForgotten()).toBe(false);
  wash!.setQuantity(3);
  // two of the three are left
  expect([percents(cart), cart.contract.isForgotten()]).toEqual([[0, 10], true]);
  wash!.setQuantity(1);
  expect([percents(cart), cart.contract.isForgotten()]).toEqual([[0, 10], true]);
  cart.contract.apply();
  cart.parts.take([...cart.parts.given(), part(50, 2)]);
  expect([percents(cart), cart.contract.isForgotten()]).toEqual([[100, 10, 0], true]);
  cart.contract.apply();
  expect([percents(cart), cart.contract.isForgotten()]).toEqual([[100, 10, 10], false]);
});

it('begins with what the contract includes, once', () => {
  const cart = new Cart({ isGstActive: true });
  cart.services.taxInclusive.set(true);
  cart.parts.setRows([part(100)]);
  const offer = (to: Cart) => {
    to.contract.hold(contract);
    to.contract.offer();
    return to.services.rows().length;
  };
  expect(offer(cart)).toBe(1);
  expect(cart.contract.isForgotten()).toBe(true);
  cart.services.entries()[0]!.remove();
  const again = new Cart({ isGstActive: true });
  again.restore(cart.draft());
  expect([offer(cart), offer(again)]).toEqual([0, 0]);
});

it("lets go of another vehicle's contract, and of one that ended", () => {
  for (const end of [undefined, { ...contract, customer_package_id: 10 }]) {
    const cart = new Cart({ isGstActive: true });
    cart.restore(underContract(filled()).draft());
    expect(percents(cart)).toEqual([100, 10]);
    cart.contract.hold(end);
    expect([percents(cart), cart.contract.applied()]).toEqual([[0, 0], undefined]);
  }
});

it('gives the agreed discount on no contract that is sold', () => {
  const cart = filled();
  cart.services.setRows([service(118, 50), service(118)]);
  cart.contract.hold(contract);
  cart.setCredit({ enabled: true, service_discount: 7 });
  expect(percents(cart)).toEqual([0, 7, 0]);
});

const code = (more: Partial<DiscountCode> = {}): DiscountCode => ({
  discount_code_id: 5,
  discount_code: 'TEN',
  status: true,
  valid_from: '2024-01-01T00:00:00',
  garage_id: [1],
  discount_type: 'PERCENTAGE',
  discount_value: 10,
  ...more,
});

it('reckons a code anew with each change, and takes every discount off with it', () => {
  const cart = filled();
  cart.discount.type(20);
  cart.code.apply(code({ discount_type: 'AMOUNT', discount_value: 50 }));
  expect([cart.discount.value(), percents(cart), total(cart)]).toEqual([0, [25, 25], 177]);
  cart.parts.entries()[0]!.setQuantity(4);
  expect([percents(cart), cart.totals().order.discount]).toEqual([[10, 10], 50]);
  cart.parts.discountAll(30);
  expect(percents(cart)).toEqual([10, 10]);
  cart.code.remove();
  expect([percents(cart), total(cart)]).toEqual([[0, 0], 590]);
});

/** Two items of 2,000.00 with tax each, which cost 3,384.00 together in their package. */
function withPackage() {
  const cart = new Cart({ isGstActive: true });
  const terms = { quantity: 1, unit_price: 2000 / 1.18, tax_category: gst(18), tax_inclusive: true, discount: 0, price: 2000 };
  const contents = {
    services_json: [{ ...terms, service_id: 1, service_name: 'Wash' }],
    parts_json: [{ ...terms, part_id: 1, part_name: 'Filter' }],
  };
  exchangePackages(cart, [], [{ ...contents, service_package_id: 3, mrp: 3384 } as unknown as ServicePackage]);
  return cart;
}
it.each<[string, Partial<DiscountCode>, number]>([
  ['5 %', { discount_value: 5 }, 3214.8],
  ['100 before tax', { discount_type: 'AMOUNT', discount_value: 100 }, 3266],
  ['5 %, at most 50 before tax', { discount_value: 5, max_discount: 50 }, 3325],
  ['5 % off the part alone', { discount_value: 5, applicable_for: 'PART', parts_list: [1] }, 3299.4],
])('takes a code off what is left after the discount of a package, which stays without it: %s', (_, terms, expected) => {
  const cart = withPackage();
  expect(total(cart)).toBe(3384);
  cart.code.apply(code(terms));
  expect(total(cart)).toBe(expected);

  const stored = new Cart({ isGstActive: true });
  stored.services.setRows(rowsFromLines(orderFromCart(cart.services.rows(), [], cart.terms()), cart.terms()).services);
  stored.parts.setRows(rowsFromLines(orderFromCart([], cart.parts.rows(), cart.terms()), cart.terms()).parts);
  stored.code.load({ discount_code_id: 5, discount_code: 'TEN' });
  stored.code.recognize(code(terms));
  expect(total(stored)).toBe(expected);

  for (const item of [cart, stored]) {
    item.code.remove();
    expect(total(item)).toBe(3384);
  }
});

it('refuses a code for more than what a package leaves to pay', () => {
  const { code: applied } = withPackage();
  const worth = (discount_value: number) => applied.refused(code({ discount_type: 'AMOUNT', discount_value }));
  expect([worth(2868), worth(2867)]).toEqual(['value', undefined]);
});

it('lets a code take the place of typed discounts, but not of agreed ones', () => {
  const cart = filled();
  cart.setCredit({ enabled: true, service_discount: 20, part_discount: 20 });
  cart.parts.entries()[0]!.setDiscount(30);
  cart.code.apply(code());
  expect(percents(cart)).toEqual([28, 28]);
  cart.code.remove();
  expect(percents(cart)).toEqual([20, 20]);
});

/** 30 % of 200 before tax, given in one way or another. */
it.each<[string, (cart: Cart) => unknown, Partial<DiscountCode>, ('beaten' | undefined)?]>([
  ['in the rows', ({ services, parts }) => [services, parts].map(({ entries }) => entries()[0]!.setDiscount(30)), {}, 'beaten'],
  ['on the whole order', (cart) => cart.discount.type(60), {}, 'beaten'],
  ['on all services', ({ services }) => services.discountAll(60), {}, 'beaten'],
  ['on another row than the code', ({ parts }) => parts.discountAll(60), { applicable_for: 'SERVICE', services_list: [1] }],
  ['on the whole order beside a code for one row', (cart) => cart.discount.type(60), { applicable_for: 'PART', parts_list: [1] }, 'beaten'],
  ['as much as the code', (cart) => cart.discount.type(60), { discount_value: 60 }],
  ['beside a code that only brings points', (cart) => cart.discount.type(60), { discount_value: 0 }],
])('takes no code that makes the order dearer than what is given: %s', (_, give, terms, refusal) => {
  const cart = filled();
  give(cart);
  const before = [percents(cart), cart.discount.value(), total(cart)];
  expect(cart.code.take(code({ discount_type: 'AMOUNT', discount_value: 50, ...terms }))).toBe(refusal);
  expect(cart.code.mark()?.discount_code).toBe(refusal ? undefined : 'TEN');
  if (refusal) expect([percents(cart), cart.discount.value(), total(cart)]).toEqual(before);
});

it.each<[string, (cart: Cart) => Cart]>([
  ['at once', (cart) => cart],
  ['after a reload', reopened],
])('lets a code go once the order has grown and the discount whose place it took is worth more: %s', (_, later) => {
  const typed = filled();
  typed.discount.option.set('P');
  typed.discount.type(20);
  expect(typed.code.take(code({ discount_type: 'AMOUNT', discount_value: 50 }))).toBeUndefined();
  const cart = later(typed);
  expect([cart.code.giveWay(), percents(cart)]).toEqual([undefined, [25, 25]]);
  cart.parts.entries()[0]!.setQuantity(4);
  expect([cart.code.giveWay(), cart.code.mark(), percents(cart)]).toEqual(['beaten', undefined, [20, 20]]);
});

it.each<['A' | 'P', number, number]>([
  ['A', 40, 210],
  ['P', 20, 200],
])('leaves the discount of the whole order, %s %d, where the code only brings points', (option, value, grown) => {
  const cart = filled();
  cart.services.entries()[0]!.setDiscount(50);
  cart.discount.option.set(option);
  cart.discount.type(value);
  const before = total(cart);
  expect(cart.code.take(code({ discount_value: undefined, is_discount_in_loyalty: true }))).toBeUndefined();
  expect(total(cart)).toBe(before);
  cart.parts.entries()[0]!.setQuantity(2);
  expect(cart.totals().order.cost).toBe(grown);
});

it('leaves rows that a code does not name their own discounts', () => {
  const cart = filled();
  cart.services.entries()[0]!.setDiscount(7);
  cart.code.apply(code({ applicable_for: 'PART', parts_list: [1] }));
  cart.services.take([...cart.services.given(), service(50, 2)]);
  expect([percents(cart), cart.code.isIdle()]).toEqual([[7, 0, 10], false]);
  cart.parts.setRows([]);
  expect(cart.code.isIdle()).toBe(true);
});

it('keeps the discounts of a stored order until its cart changes, though its code is another one by now', () => {
  const cart = new Cart({ isGstActive: true });
  cart.services.setRows([service(100, 1, { discount: 10 }), service(100, 2, { discount: 10 })]);
  cart.code.load({ discount_code_id: 5, discount_code: 'TEN' });
  expect(percents(cart)).toEqual([10, 10]);
  cart.code.recognize(code({ discount_value: 15, status: false }));
  expect([percents(cart), cart.code.lapse()]).toEqual([[10, 10], undefined]);
  const later = reopened(cart);
  expect(percents(later)).toEqual([10, 10]);
  later.services.entries()[0]!.setQuantity(2);
  expect(percents(later)).toEqual([15, 15]);
});

it('asks anew what a buy-and-get code gives when the cart changes, and takes no late answer', () => {
  const cart = filled();
  const rule = {
    buy_type: 'SERVICE',
    buy_item_number: '0',
    buy_quantity: 1,
    get_type: 'PART',
    get_item_number: '0',
    get_quantity: 1,
  } as const;
  cart.code.apply(code({ discount_value: undefined, promotion_rule: { ...rule, discount: 50 } }));
  const requested = cart.code.unpriced()!;
  const answer = (discount: number) => ({ parts_break_up: [{ ...cart.code.toPrice().parts_break_up[0]!, discount }] });
  cart.code.answer(requested, answer(50));
  expect([percents(cart), cart.code.unpriced(), cart.code.isIdle()]).toEqual([[0, 50], undefined, false]);
  cart.parts.entries()[0]!.setQuantity(2);
  cart.code.answer(requested, answer(50));
  expect(cart.code.unpriced()).toBeDefined();
  cart.code.answer(cart.code.unpriced()!, answer(25));
  expect(percents(cart)).toEqual([0, 25]);
  cart.parts.entries()[0]!.setQuantity(1);
  cart.code.answer(cart.code.unpriced()!, answer(0));
  expect([percents(cart), cart.code.isIdle()]).toEqual([[0, 0], true]);
  cart.code.drop();
  expect(percents(cart)).toEqual([0, 0]);

  cart.discount.type(20);
  expect(cart.code.take(code({ discount_value: undefined, promotion_rule: { ...rule, discount: 50 } }))).toBeUndefined();
  cart.code.answer(cart.code.unpriced()!, answer(50));
  expect([cart.code.giveWay(), percents(cart)]).toEqual([undefined, [0, 50]]);
  cart.parts.entries()[0]!.setQuantity(2);
  cart.code.answer(cart.code.unpriced()!, answer(5));
  expect([cart.code.giveWay(), cart.discount.value()]).toEqual(['beaten', 20]);

  // the backend may refuse what the cart has let pass
  cart.code.apply(code({ discount_value: undefined, promotion_rule: { ...rule, discount: 50 } }));
  const later = reopened(cart);
  later.code.withdraw();
  expect([later.code.mark(), later.discount.value()]).toEqual([undefined, 20]);

  // what was typed beside the code stands in place of what the code had taken the place of
  cart.parts.entries()[0]!.setDiscount(40);
  cart.code.withdraw();
  expect([cart.code.mark(), cart.discount.value(), percents(cart)]).toEqual([undefined, 0, [0, 40]]);
});

it("takes the gifts of a stored order off with their code, and leaves a package's discounts", () => {
  const cart = new Cart({ isGstActive: true });
  cart.parts.setRows([part(100, 1, { discount: 16.6667, quantity: 3 }), part(100, 2, { discount: 7.26 }), part(100, 3, { discount: 50 })]);
  cart.code.load({ discount_code_id: 5, discount_code: 'TEN' });
  const rule = {
    buy_type: 'SERVICE',
    buy_item_number: '0',
    buy_quantity: 1,
    get_type: 'PART',
    get_item_number: '0',
    get_quantity: 2,
  } as const;
  cart.code.recognize(code({ discount_value: undefined, promotion_rule: { ...rule, discount: 50 } }));
  expect(percents(cart)).toEqual([16.6667, 7.26, 50]);
  cart.code.remove();
  expect(percents(cart)).toEqual([0, 7.26, 0]);
});

it('tells when a draft with a code is taken up for somebody who may not use it', () => {
  const cart = new Cart({ customerId: 7 });
  cart.code.apply(code({ customer_ids: [7] }));
  const other = new Cart({ customerId: 8 });
  other.restore(cart.draft());
  expect([cart.code.lapse(), other.code.lapse()]).toEqual([undefined, 'customer']);
});

/** Three filters of which one came back, and two belts. Together they were given 80. */
const withReturn = () => {
  const line = { quantity: 3, unit_price: 200, price: 600, discount: 10, own_discount: 0, tax_category: gst(18), insurance_percentage: 0 };
  const filter = { ...line, part_id: 1, part_name: 'Filter' };
  const belt = { ...line, part_id: 2, part_name: 'Belt', quantity: 2, unit_price: 100, price: 200 };
  const whole_discount = { discount_type: 'AMOUNT', discount_value: 80 };
  return { services_break_up: [], parts_break_up: [filter, belt], whole_discount, billed_lines: [filter] } as unknown as Order;
};
const linesOf = (cart: Cart) => orderFromCart(cart.services.rows(), cart.parts.rows(), cart.terms()).parts_break_up;

it.each<[string, number | undefined, (cart: Cart) => unknown]>([
  ['nothing', 10, () => undefined],
  ['less on the whole order', 5, (cart) => cart.discount.type(70)],
  ['nothing on the whole order', 0, (cart) => cart.discount.type('')],
  ['less than what came back has of it', 0, (cart) => cart.discount.type(50)],
  ['another percent for all parts', 20, (cart) => cart.parts.discountAll(20)],
  ['a code', 5, (cart) => cart.code.apply(code({ discount_type: 'AMOUNT', discount_value: 70 }))],
  ['a code for 15 %, at most 80', 10, (cart) => cart.code.apply(code({ discount_value: 15, max_discount: 80 }))],
  ['an agreement', 10, (cart) => cart.setCredit({ enabled: true, part_discount: 30 })],
  ['a contract', 19, (cart) => underContract(cart).discount.type(78)],
  ['rates with tax', 11.8, (cart) => cart.parts.taxInclusive.set(true)],
  ['a shared bill', 0, (cart) => cart.split.turnOn()],
  ['a reload', 10, (cart) => cart.restore(JSON.parse(JSON.stringify(cart.draft())) as ReturnType<Cart['draft']>)],
  ['a package less', undefined, (cart) => exchangePackages(cart, [{ parts_json: linesOf(cart) } as unknown as ServicePackage], [])],
])('what came back stays as it was billed, and the rest takes what is left: %s', (_, discount, change) => {
  const [cart, order] = [new Cart({ isGstActive: true }), withReturn()];
  cart.load(order);
  change(cart);
  const [filter, belt] = linesOf(cart);
  const { tax_inclusive: _asEntered, price: _shown, ...line } = filter!;
  expect(order.parts_break_up[0]).toMatchObject(JSON.parse(JSON.stringify(line)) as object);
  expect(belt?.discount).toBe(discount);
  expect(cart.parts.amounts()[0]).toMatchObject({ cost: 540, tax: 97.2 });
});

it('more of what came back takes no more off the order than was given, and is a row of its own', () => {
  const cart = new Cart({ isGstActive: true });
  cart.load(withReturn());
  const [filter] = cart.parts.entries();
  filter!.setQuantity(6);
  expect(filter!.settleQuantity()).toContain('a row of their own');
  cart.parts.entries()[0]!.setQuantity(7);
  cart.parts.entries()[0]!.settleQuantity();
  expect(linesOf(cart).map(({ quantity }) => quantity)).toEqual([3, 4, 2]);
  cart.parts.entries()[1]!.setQuantity(3);
  expect(linesOf(cart).map(({ part_id, quantity, discount }) => [part_id, quantity, discount])).toEqual([
    [1, 3, 10],
    [1, 3, 2.5],
    [2, 2, 2.5],
  ]);
  expect(cart.totals().order.discount).toBe(80);
  // a share of nothing is one all the same: it grows when the order is given more
  cart.discount.type(60);
  expect(linesOf(cart).map(({ discount, own_discount }) => [discount, own_discount])).toEqual([
    [10, 0],
    [0, 0],
    [0, 0],
  ]);
});

it.each([
  ['less than what came back has of it', 'A', 50, true],
  ['more than the others cost', 'A', 261, true],
  ['all that they cost', 'A', 260, false],
  ['what came back has', 'A', 60, false],
  ['a percent', 'P', 5, false],
] as const)('says what came back has of the discount on the whole order: %s', (_, option, value, isRefused) => {
  const cart = new Cart({ isGstActive: true });
  cart.load(withReturn());
  cart.discount.option.set(option);
  cart.discount.value.set(value);
  const form = { cart, may: { price: true }, isInvoice: true } as unknown as OrderForm;
  expect(discountError(form)).toBe(
    isRefused ? 'Returned items keep 60.00 of the discount. The others can take up to 200.00 more.' : undefined,
  );
});

it('leaves a bill of which all came back the percent that it was given', () => {
  const cart = new Cart({ isGstActive: true });
  const [filter] = withReturn().parts_break_up;
  cart.load({ ...withReturn(), parts_break_up: [filter!], whole_discount: { discount_type: 'PERCENTAGE', discount_value: 10 } });
  const form = { cart, may: { price: true }, isInvoice: true } as unknown as OrderForm;
  expect(discountError(form)).toBeUndefined();
  cart.discount.type(20);
  expect(discountError(form)).toContain('take no other discount');
});

it('takes no code that is for nothing but what came back', () => {
  const cart = new Cart({ isGstActive: true });
  cart.load({ ...withReturn(), whole_discount: undefined });
  cart.parts.entries()[1]!.remove();
  expect(cart.code.take(code({ discount_value: 10 }))).toBe('items');
});

it.each<[string, Partial<DiscountCode>, string?]>([
  ['more than the others cost', { discount_type: 'AMOUNT', discount_value: 181 }, 'value'],
  ['as much as they cost', { discount_type: 'AMOUNT', discount_value: 180 }],
  ['for a larger order', { minimum_order_amount: 201 }, 'minimum'],
  ['for an order like this', { minimum_order_amount: 200 }],
])('counts what came back for no new code, but for the one with which it was billed: %s', (_, terms, refusal) => {
  const cart = new Cart({ isGstActive: true });
  cart.load({ ...withReturn(), whole_discount: undefined });
  expect(cart.code.refused(code(terms))).toBe(refusal);
  cart.load({ ...withReturn(), discount_code_id: 5, whole_discount: terms });
  expect(cart.code.refused(code(terms))).toBeUndefined();
});

it.each([
  [1, 'returned', undefined],
  [2, undefined, 100],
])('takes no code whose gift came back: part %d', (gift, refusal, discount) => {
  const cart = new Cart({ isGstActive: true });
  cart.load({ ...withReturn(), whole_discount: undefined });
  const promotion_rule = { buy_type: 'PART', buy_item_number: '0', get_type: 'PART', get_item_number: 'X', discount: 100 } as PromotionRule;
  expect(cart.code.take(code({ discount_type: null, discount_value: null, promotion_rule }))).toBeUndefined();
  const lines = linesOf(cart).map((line) => ({ ...line, discount: line.part_id === gift ? 100 : 0 }));
  cart.code.answer(cart.code.unpriced()!, { parts_break_up: lines });
  expect(cart.code.giveWay()).toBe(refusal);
  expect([!!cart.code.mark(), linesOf(cart)[0]!.discount]).toEqual([!refusal, 10]);
  if (discount) expect(linesOf(cart)[1]!.discount).toBe(discount);
});

it('adds more of what came back to what the part has on another row', () => {
  const cart = new Cart({ isGstActive: true });
  const [filter] = withReturn().parts_break_up;
  cart.load({ ...withReturn(), parts_break_up: [filter!, { ...filter!, quantity: 2 }] });
  cart.parts.entries()[0]!.setQuantity(4);
  cart.parts.entries()[0]!.settleQuantity();
  expect(linesOf(cart).map(({ quantity }) => quantity)).toEqual([3, 1, 2]);
});

it('takes the tax of what came back though the garage has switched taxes off since, and more of it, not less', () => {
  const cart = new Cart({ isGstActive: false });
  cart.load(withReturn());
  expect([linesOf(cart)[0]!.tax_category, cart.totals().order.tax]).toEqual([gst(18), 97.2]);
  const [filter] = cart.parts.entries();
  const error = (quantity: number) => (filter!.setQuantity(quantity), rowError(filter!.row(), true));
  expect([4, 3].map(error)).toEqual([undefined, undefined]);
  expect(error(2.5)).toBe(STAYS_BILLED);
});
