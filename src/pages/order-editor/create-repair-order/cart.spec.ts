import { expect, it } from 'vitest';
import type { CustomerAmcPackage } from '#backend/contracts';
import type { TaxCategory } from '#backend/lists';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import type { DiscountCode, PromotionRule } from '#backend/discounts';
import { combinePercents } from '#rules/money/discount';
import { rateOf } from '#rules/money/line';
import { usedQuantity } from '#rules/contracts/discounts';
import { rowError, STAYS_BILLED } from '#rules/orders/row-error';
import { cartFromOrder, orderFromCart, rowsFromLines } from '#rules/orders/cart';
import type { Order } from '#backend/orders';
import type { ServicePackage } from '#backend/packages';
import type { PartStockStatus } from '#backend/value-types';
import { Cart } from './cart';
import { discountError } from './order-errors';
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

/** A service of 118 including tax and a part of 100 before tax. */
function filled(setting: Partial<ConstructorParameters<typeof Cart>[0]> = {}) {
  const cart = new Cart({ isGstActive: true, ...setting });
  cart.services.taxInclusive.set(true);
  cart.parts.taxInclusive.set(false);
  cart.services.setRows([service(118)]);
  cart.parts.setRows([part(100)]);
  return cart;
}
/** The cart after the page was reloaded. */
function reopened(cart: Cart): Cart {
  const later = new Cart({ isGstActive: true });
  later.restore(JSON.parse(JSON.stringify(cart.draft())) as ReturnType<Cart['draft']>);
  return later;
}
const percents = ({ services, parts }: Cart) => [...services.rows(), ...parts.rows()].map(({ discount }) => discount);
const total = (cart: Cart) => cart.totals().order.total;

it('by default, rates of parts include tax and rates of services do not', () => {
  const cart = new Cart({ isGstActive: true });
  cart.services.setRows([service(100)]);
  cart.parts.setRows([part(118)]);
  expect([cart.services, cart.parts].map((list) => list.amounts()[0]!.total)).toEqual([118, 118]);
});

it('takes a fixed discount off before tax, and recalculates it when the cart changes', () => {
  const cart = filled();
  cart.discount.enter('20');
  expect([percents(cart), total(cart)]).toEqual([[10, 10], 212.4]);
  cart.parts.entries()[0]!.setQuantity(3);
  expect([percents(cart), total(cart)]).toEqual([[5, 5], 448.4]);
  cart.services.taxInclusive.set(false);
  expect(cart.totals().order.discount).toBe(20);
  cart.parts.entries()[0]!.remove();
  cart.services.setPickedRows([...cart.services.enteredRows(), service(82, 2)]);
  expect([percents(cart), cart.totals().order.discount]).toEqual([[10, 10], 20]);
});

it('limits the discount to 100 percent when the cart costs less than the discount', () => {
  const cart = filled();
  cart.discount.enter(150);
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
] as const)('checks a discount on the order: option %s, value "%s", refusal %s', (option, value, refusal) => {
  const cart = filled({ maxDiscount: 15 });
  cart.discount.option.set(option);
  expect(cart.discount.enter(value)).toBe(refusal);
  expect(cart.discount.value()).toBe(refusal ? 0 : value);
});

it('replaces the discount on the order by a percent for all services, including new ones', () => {
  const cart = filled({ maxDiscount: 15 });
  cart.discount.enter(20);
  expect(cart.services.discountAll('5')).toBeUndefined();
  expect([percents(cart), cart.discount.value()]).toEqual([[5, 0], 0]);
  cart.services.setPickedRows([...cart.services.enteredRows(), service(50, 2)]);
  expect(percents(cart)).toEqual([5, 5, 0]);
  expect(cart.services.discountAll('16')).toBe('aboveLimit');
  expect(percents(cart)).toEqual([0, 0, 0]);
});

it('keeps the discounts of single rows until the user types a percent for all rows, even if that is 0', () => {
  const cart = filled();
  cart.services.setPickedRows([...cart.services.enteredRows(), service(50, 2)]);
  cart.services.entries()[0]!.setDiscount(10);
  cart.services.discountAll('');
  cart.discount.enter('');
  expect(percents(cart)).toEqual([10, 0, 0]);
  cart.services.discountAll('0');
  expect(percents(cart)).toEqual([0, 0, 0]);
});

it('gives the agreed discount to rows without a discount, including new ones', () => {
  const cart = filled();
  cart.parts.entries()[0]!.setDiscountValue(25);
  cart.setCredit({ enabled: true, service_discount: 7, part_discount: 8 });
  cart.parts.setPickedRows([...cart.parts.enteredRows(), part(50, 2)]);
  expect(percents(cart)).toEqual([7, 25, 8]);
  expect(total(cart)).toBe(252.52);
});

it('does not give the agreed discount to the rows of a stored order', () => {
  const cart = filled();
  cart.load(orderFromCart(cart.services.rows(), cart.parts.rows(), cart.terms()) as Order);
  cart.setCredit({ enabled: true, service_discount: 7, part_discount: 8 });
  cart.parts.setPickedRows([...cart.parts.enteredRows(), part(50, 2)]);
  expect(percents(cart)).toEqual([0, 0, 8]);
});

it('does not give the agreed discount again if the user has removed it', () => {
  const cart = filled();
  cart.setCredit({ enabled: true, service_discount: 7, part_discount: 8 });
  cart.services.entries()[0]!.setDiscount('0');
  cart.parts.entries()[0]!.setDiscountValue('');
  cart.parts.setPickedRows([...cart.parts.enteredRows(), part(50, 2)]);
  expect(percents(cart).map(Number)).toEqual([0, 0, 8]);
});

it('adds missing prices, taxes and shares to the rows from a picker', () => {
  const cart = new Cart({ isGstActive: true });
  cart.setTaxes([gst(5)]);
  const priceless = { service: { service_id: 1, service_display_name: 'Wash' }, quantity: 1, discount: 0 };
  cart.services.setPickedRows([priceless, service(10, 2, { insurance_percentage: 40 })]);
  cart.parts.setPickedRows([part(10, 1, { tax_category: undefined, insurance_percentage: 40 }), part(10, 2)]);
  expect(cart.services.rows()).toMatchObject([
    { service: { price: 0 }, tax_category: { total_value: 5 }, insurance_percentage: 100 },
    { insurance_percentage: 40 },
  ]);
  expect(cart.parts.rows()).toMatchObject([{ tax_category: { total_value: 5 }, insurance_percentage: 40 }, { insurance_percentage: 100 }]);
});

it('uses the tax of an item from the catalogue, unless the user has chosen another one', () => {
  const cart = new Cart({ isGstActive: true });
  const row = (tax_category?: TaxCategory) =>
    part(100, 1, { part: { part_id: 1, part_display_name: 'A', tax_category_id: 5 }, tax_category });
  cart.parts.setRows([row(), row(gst(28)), part(100, 3, { tax_category: undefined })]);
  cart.setTaxes([gst(5), gst(28)]);
  expect(cart.parts.rows().map(({ tax_category }) => tax_category?.total_value)).toEqual([5, 28, undefined]);
});

it('keeps the entries of existing items, so that their fields keep the focus', () => {
  const cart = filled();
  const [entry] = cart.parts.entries();
  cart.parts.setPickedRows([part(7, 2), { ...entry!.entered(), quantity: 4 }]);
  expect(cart.parts.entries()[1]).toBe(entry);
  expect(entry!.row().quantity).toBe(4);
});

it("applies another customer's prices, but keeps rates that the user has typed", () => {
  const cart = new Cart({ isGstActive: true });
  cart.parts.setPickedRows([part(90, 1, { offered: 90 }), part(90, 2, { offered: 90 }), part(90, 3)]);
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
const underContract = (cart: Cart, currentContract = contract) => {
  cart.contract.setCurrent(currentContract);
  cart.contract.apply();
  return cart;
};

it('keeps the included items of a contract free, whatever discounts are added and removed', () => {
  const cart = underContract(filled());
  expect([percents(cart), total(cart)]).toEqual([[100, 10], 106.2]);
  cart.discount.enter(20);
  // the whole amount is taken off the part, which already has its own discount
  expect(cart.totals().parts.cost).toBe(70);
  cart.services.discountAll(5);
  cart.services.discountAll(0);
  expect([percents(cart), total(cart)]).toEqual([[100, 10], 106.2]);
  expect(cart.services.entries()[0]!.setQuantity(2)).toBeUndefined();
  expect(cart.services.entries()[0]!.setQuantity(3)).toContain("doesn't include more");
  expect([percents(cart), total(cart)]).toEqual([[0, 10], 460.2]);
});

it.each<[string, (cart: Cart) => unknown]>([
  ['of a package', ({ services }) => services.setRows([service(118, 1, { discount: 6.879432 }), service(50, 2)])],
  ['typed in a row', ({ services }) => services.entries()[0]!.setDiscountValue(25)],
  ['agreed with the customer', (cart) => cart.setCredit({ enabled: true, service_discount: 7, part_discount: 8 })],
  ['of a contract', (cart) => underContract(cart, { ...contract, services: [], discount_on_services: 10, discount_on_parts: 5 })],
])('applies a discount on the order after discounts %s, which stay unchanged', (_, give) => {
  const cart = filled();
  give(cart);
  const before = [percents(cart), total(cart)];
  const { services, parts } = cart.totals();
  const cost = services.cost + parts.cost;
  const off = () => cost - cart.totals().services.cost - cart.totals().parts.cost;

  cart.discount.enter(5);
  expect(off()).toBeCloseTo(5, 1);
  cart.discount.option.set('P');
  expect(off()).toBeCloseTo(cost * 0.05, 1);
  cart.discount.enter('');
  expect([percents(cart), total(cart)]).toEqual(before);
});

const otherItems = { ...contract, services: [], discount_on_services: 10, discount_on_parts: 5 };
it.each<[string, (cart: Cart) => unknown, number[]]>([
  ['typed in a row', ({ services }) => services.entries()[0]!.setDiscountValue(25), [0]],
  ['agreed with the customer', (cart) => cart.setCredit({ enabled: true, service_discount: 7 }), [0]],
  ['of a package', ({ services }) => services.setRows([service(100, 1, { discount: 20 })]), [20]],
  ['of a contract', (cart) => underContract(cart, otherItems), [10]],
])(
  'with a percent for all services, replaces typed and agreed discounts, but adds to those of packages and contracts: %s',
  (_, give, [granted]) => {
    const cart = filled();
    give(cart);
    for (const percent of [10, 10, 5]) {
      cart.services.discountAll(percent);
      expect([percents(cart)[0], cart.services.percent()]).toEqual([combinePercents(granted, percent), percent]);
    }
    cart.services.discountAll(0);
    expect(percents(cart)[0]).toBe(granted);
  },
);

it('shows the percent for all services of a stored order, and replaces it by another one', () => {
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
  cart.services.setPickedRows([...cart.services.enteredRows(), service(50, 3)]);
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
  ['that is also in a cheaper package', (cart) => exchangePackages(cart, [], [bundled(1, 94.4)]), 20],
  ['that is also in two cheaper packages', (cart) => exchangePackages(cart, [], [bundled(1, 94.4), bundled(2, 70.8)]), 40],
  [
    'from a package, with a higher quantity and discount',
    (cart) => {
      cart.services.setRows([]);
      exchangePackages(cart, [], [bundled(1, 94.4)]);
      cart.services.entries()[0]!.setQuantity(3);
      cart.services.entries()[0]!.setDiscount(30);
    },
    20,
  ],
  [
    'from a package, without its discount',
    (cart) => {
      cart.services.setRows([]);
      exchangePackages(cart, [], [bundled(1, 94.4)]);
      cart.services.entries()[0]!.setDiscount(0);
    },
    0,
  ],
  ['with the discount of a contract', (cart) => underContract(cart, otherItems), 10, otherItems],
  ['of a vehicle whose contract is not applied', (cart) => cart, 0, { ...otherItems, discount_on_services: 20 }],
  ['that a contract has used up', (cart) => cart, 0, usedUp],
  ['on the sale of a contract', (cart) => cart, 0, otherItems, { amc_invoice: true }],
])('replaces the stored percent for all services, for an item %s', (_, give, granted, currentContract, more) => {
  const cart = filled();
  cart.services.taxInclusive.set(false);
  cart.services.setRows([service(100)]);
  give(cart);
  const storedAgain = (before: Cart) => {
    const lines = orderFromCart(before.services.rows(), before.parts.rows(), before.terms());
    const order = JSON.parse(JSON.stringify({ ...lines, customer_amc_package_id: currentContract?.customer_package_id, ...more })) as Order;
    const later = new Cart({ isGstActive: true });
    later.load(order);
    later.contract.setCurrent(currentContract, order);
    return later;
  };
  let stored = storedAgain(cart);
  for (const percent of [10, 10, 5]) {
    stored.services.discountAll(percent);
    stored = storedAgain(stored);
    expect([lastPercent(stored), stored.services.percent()]).toEqual([expect.closeTo(combinePercents(granted, percent)), percent]);
  }
  stored.services.discountAll(0);
  expect(lastPercent(stored)).toBeCloseTo(granted);
});

it("applies the user's limit to all discounts of a row together", () => {
  const cart = filled({ maxDiscount: 15 });
  cart.services.entries()[0]!.setDiscount(10);
  expect(cart.parts.discountAll(15)).toBeUndefined();
  cart.discount.option.set('P');
  expect([cart.discount.enter(6), cart.discount.enter(5)]).toEqual(['aboveLimitTogether', undefined]);
});

it('splits a row if the contract includes only some of its pieces, and recognizes these in the stored order', () => {
  const used = { ...contract, services: [{ ...contract.services[0]!, availed_quantity: 1 }] };
  const cart = filled();
  cart.services.setRows([service(118, 1, { quantity: 2 })]);
  underContract(cart, used);
  const split = [
    [1, 100],
    [1, 0],
  ];
  const content = ({ services }: Cart) => services.rows().map(({ quantity, discount }) => [quantity, discount]);
  expect([content(cart), cart.contract.exceededItems()]).toEqual([split, [{ name: 'Wash', left: 1 }]]);
  cart.contract.apply();
  expect(content(cart)).toEqual(split);

  const lines = orderFromCart(cart.services.rows(), [], cart.terms());
  const stored = { ...lines, customer_amc_package_id: 9 } as unknown as Order;
  expect(usedQuantity(used.services[0]!, stored.services_break_up)).toBe(1);
  const reopened = new Cart({ isGstActive: true });
  reopened.services.setRows(cartFromOrder(stored, true).selected_services);
  reopened.contract.applied.set(9);
  reopened.contract.setCurrent({ ...used, services: [{ ...used.services[0]!, availed_quantity: 2 }] }, stored);
  expect(reopened.services.rows().map(({ by_contract }) => by_contract)).toEqual(['included', undefined]);
  // another order has used the last one in the meantime
  reopened.contract.setCurrent({ ...used, services: [{ ...used.services[0]!, availed_quantity: 3 }] }, stored);
  expect(content(reopened)).toEqual([
    [1, 0],
    [1, 0],
  ]);
});

it('does not split the row of a part that the parts desk is processing', () => {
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

it('reports that the contract has an unused discount', () => {
  const cart = underContract(filled());
  const [wash] = cart.services.entries();
  expect(cart.contract.hasUnusedDiscount()).toBe(false);
  wash!.setQuantity(3);
  // the contract still includes two of the three
  expect([percents(cart), cart.contract.hasUnusedDiscount()]).toEqual([[0, 10], true]);
  wash!.setQuantity(1);
  expect([percents(cart), cart.contract.hasUnusedDiscount()]).toEqual([[0, 10], true]);
  cart.contract.apply();
  cart.parts.setPickedRows([...cart.parts.enteredRows(), part(50, 2)]);
  expect([percents(cart), cart.contract.hasUnusedDiscount()]).toEqual([[100, 10, 0], true]);
  cart.contract.apply();
  expect([percents(cart), cart.contract.hasUnusedDiscount()]).toEqual([[100, 10, 10], false]);
});

it('adds the items of a contract to a new order only once', () => {
  const cart = new Cart({ isGstActive: true });
  cart.services.taxInclusive.set(true);
  cart.parts.setRows([part(100)]);
  const offer = (to: Cart) => {
    to.contract.setCurrent(contract);
    to.contract.addIncludedItems();
    return to.services.rows().length;
  };
  expect(offer(cart)).toBe(1);
  expect(cart.contract.hasUnusedDiscount()).toBe(true);
  cart.services.entries()[0]!.remove();
  const again = new Cart({ isGstActive: true });
  again.restore(cart.draft());
  expect([offer(cart), offer(again)]).toEqual([0, 0]);
});

it("removes the discounts of another vehicle's contract, and of one that has ended", () => {
  for (const end of [undefined, { ...contract, customer_package_id: 10 }]) {
    const cart = new Cart({ isGstActive: true });
    cart.restore(underContract(filled()).draft());
    expect(percents(cart)).toEqual([100, 10]);
    cart.contract.setCurrent(end);
    expect([percents(cart), cart.contract.applied()]).toEqual([[0, 0], undefined]);
  }
});

it('does not give the agreed discount on the sale of a contract', () => {
  const cart = filled();
  cart.services.setRows([service(118, 50), service(118)]);
  cart.contract.setCurrent(contract);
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

it('recalculates a code with each change, and removes all discounts together with it', () => {
  const cart = filled();
  cart.discount.enter(20);
  cart.code.apply(code({ discount_type: 'AMOUNT', discount_value: 50 }));
  expect([cart.discount.value(), percents(cart), total(cart)]).toEqual([0, [25, 25], 177]);
  cart.parts.entries()[0]!.setQuantity(4);
  expect([percents(cart), cart.totals().order.discount]).toEqual([[10, 10], 50]);
  cart.parts.discountAll(30);
  expect(percents(cart)).toEqual([10, 10]);
  cart.code.remove();
  expect([percents(cart), total(cart)]).toEqual([[0, 0], 590]);
});

/** Two items of 2,000.00 each, including tax. Their package costs 3,384.00. */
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
])('applies a code after the discount of a package, which stays when the code is removed: %s', (_, terms, expected) => {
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

it('refuses a code that exceeds the price of the package', () => {
  const { code: applied } = withPackage();
  const worth = (discount_value: number) => applied.refused(code({ discount_type: 'AMOUNT', discount_value }));
  expect([worth(2868), worth(2867)]).toEqual(['value', undefined]);
});

it('replaces typed discounts by a code, but keeps agreed ones', () => {
  const cart = filled();
  cart.setCredit({ enabled: true, service_discount: 20, part_discount: 20 });
  cart.parts.entries()[0]!.setDiscount(30);
  cart.code.apply(code());
  expect(percents(cart)).toEqual([28, 28]);
  cart.code.remove();
  expect(percents(cart)).toEqual([20, 20]);
});

/** 30 % of 200 before tax, given in different ways. */
it.each<[string, (cart: Cart) => unknown, Partial<DiscountCode>, ('beaten' | undefined)?]>([
  ['a discount in the rows', ({ services, parts }) => [services, parts].map(({ entries }) => entries()[0]!.setDiscount(30)), {}, 'beaten'],
  ['a discount on the order', (cart) => cart.discount.enter(60), {}, 'beaten'],
  ['a discount on all services', ({ services }) => services.discountAll(60), {}, 'beaten'],
  [
    'a discount on another row than the code is kept',
    ({ parts }) => parts.discountAll(60),
    { applicable_for: 'SERVICE', services_list: [1] },
  ],
  [
    'a discount on the order, and a code for one row',
    (cart) => cart.discount.enter(60),
    { applicable_for: 'PART', parts_list: [1] },
    'beaten',
  ],
  ['a discount of the same amount is replaced', (cart) => cart.discount.enter(60), { discount_value: 60 }],
  ['a code that only gives loyalty points is accepted', (cart) => cart.discount.enter(60), { discount_value: 0 }],
])('refuses a code that gives less than the existing discount: %s', (_, give, terms, refusal) => {
  const cart = filled();
  give(cart);
  const before = [percents(cart), cart.discount.value(), total(cart)];
  expect(cart.code.tryToApply(code({ discount_type: 'AMOUNT', discount_value: 50, ...terms }))).toBe(refusal);
  expect(cart.code.reference()?.discount_code).toBe(refusal ? undefined : 'TEN');
  if (refusal) expect([percents(cart), cart.discount.value(), total(cart)]).toEqual(before);
});

it.each<[string, (cart: Cart) => Cart]>([
  ['immediately', (cart) => cart],
  ['after a reload', reopened],
])('restores the discount that a code has replaced when it becomes worth more than the code: %s', (_, later) => {
  const typed = filled();
  typed.discount.option.set('P');
  typed.discount.enter(20);
  expect(typed.code.tryToApply(code({ discount_type: 'AMOUNT', discount_value: 50 }))).toBeUndefined();
  const cart = later(typed);
  expect([cart.code.removeIfBeaten(), percents(cart)]).toEqual([undefined, [25, 25]]);
  cart.parts.entries()[0]!.setQuantity(4);
  expect([cart.code.removeIfBeaten(), cart.code.reference(), percents(cart)]).toEqual(['beaten', undefined, [20, 20]]);
});

it.each<['A' | 'P', number, number]>([
  ['A', 40, 210],
  ['P', 20, 200],
])('keeps the discount on the order (%s %d) with a code that only gives loyalty points', (option, value, grown) => {
  const cart = filled();
  cart.services.entries()[0]!.setDiscount(50);
  cart.discount.option.set(option);
  cart.discount.enter(value);
  const before = total(cart);
  expect(cart.code.tryToApply(code({ discount_value: undefined, is_discount_in_loyalty: true }))).toBeUndefined();
  expect(total(cart)).toBe(before);
  cart.parts.entries()[0]!.setQuantity(2);
  expect(cart.totals().order.cost).toBe(grown);
});

it('keeps the discounts of rows that a code does not apply to', () => {
  const cart = filled();
  cart.services.entries()[0]!.setDiscount(7);
  cart.code.apply(code({ applicable_for: 'PART', parts_list: [1] }));
  cart.services.setPickedRows([...cart.services.enteredRows(), service(50, 2)]);
  expect([percents(cart), cart.code.hasNoEffect()]).toEqual([[7, 0, 10], false]);
  cart.parts.setRows([]);
  expect(cart.code.hasNoEffect()).toBe(true);
});

it('keeps the discounts of a stored order until its cart changes, even if the code has changed since', () => {
  const cart = new Cart({ isGstActive: true });
  cart.services.setRows([service(100, 1, { discount: 10 }), service(100, 2, { discount: 10 })]);
  cart.code.load({ discount_code_id: 5, discount_code: 'TEN' });
  expect(percents(cart)).toEqual([10, 10]);
  cart.code.recognize(code({ discount_value: 15, status: false }));
  expect([percents(cart), cart.code.invalidReason()]).toEqual([[10, 10], undefined]);
  const later = reopened(cart);
  expect(percents(later)).toEqual([10, 10]);
  later.services.entries()[0]!.setQuantity(2);
  expect(percents(later)).toEqual([15, 15]);
});

it('requests the discount of a buy-and-get code again when the cart changes, and ignores late responses', () => {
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
  const responseWith = (discount: number) => ({ parts_break_up: [{ ...cart.code.toPrice().parts_break_up[0]!, discount }] });
  cart.code.applyPrices(requested, responseWith(50));
  expect([percents(cart), cart.code.unpriced(), cart.code.hasNoEffect()]).toEqual([[0, 50], undefined, false]);
  cart.parts.entries()[0]!.setQuantity(2);
  cart.code.applyPrices(requested, responseWith(50));
  expect(cart.code.unpriced()).toBeDefined();
  cart.code.applyPrices(cart.code.unpriced()!, responseWith(25));
  expect(percents(cart)).toEqual([0, 25]);
  cart.parts.entries()[0]!.setQuantity(1);
  cart.code.applyPrices(cart.code.unpriced()!, responseWith(0));
  expect([percents(cart), cart.code.hasNoEffect()]).toEqual([[0, 0], true]);
  cart.code.drop();
  expect(percents(cart)).toEqual([0, 0]);

  cart.discount.enter(20);
  expect(cart.code.tryToApply(code({ discount_value: undefined, promotion_rule: { ...rule, discount: 50 } }))).toBeUndefined();
  cart.code.applyPrices(cart.code.unpriced()!, responseWith(50));
  expect([cart.code.removeIfBeaten(), percents(cart)]).toEqual([undefined, [0, 50]]);
  cart.parts.entries()[0]!.setQuantity(2);
  cart.code.applyPrices(cart.code.unpriced()!, responseWith(5));
  expect([cart.code.removeIfBeaten(), cart.discount.value()]).toEqual(['beaten', 20]);

  // the backend may refuse a code that the cart has accepted
  cart.code.apply(code({ discount_value: undefined, promotion_rule: { ...rule, discount: 50 } }));
  const later = reopened(cart);
  later.code.withdraw();
  expect([later.code.reference(), later.discount.value()]).toEqual([undefined, 20]);

  // a discount typed while the code was applied takes precedence over those that the code had replaced
  cart.parts.entries()[0]!.setDiscount(40);
  cart.code.withdraw();
  expect([cart.code.reference(), cart.discount.value(), percents(cart)]).toEqual([undefined, 0, [0, 40]]);
});

it('removes the discounts of a buy-and-get code from a stored order, and keeps those of packages', () => {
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

it('reports a code in a draft that the current customer may not use', () => {
  const cart = new Cart({ customerId: 7 });
  cart.code.apply(code({ customer_ids: [7] }));
  const other = new Cart({ customerId: 8 });
  other.restore(cart.draft());
  expect([cart.code.invalidReason(), other.code.invalidReason()]).toEqual([undefined, 'customer']);
});

/** Three filters, one of which was returned, and two belts. The discount on the whole order is 80. */
const withReturn = () => {
  const line = { quantity: 3, unit_price: 200, price: 600, discount: 10, own_discount: 0, tax_category: gst(18), insurance_percentage: 0 };
  const filter = { ...line, part_id: 1, part_name: 'Filter' };
  const belt = { ...line, part_id: 2, part_name: 'Belt', quantity: 2, unit_price: 100, price: 200 };
  const whole_discount = { discount_type: 'AMOUNT', discount_value: 80 };
  return { services_break_up: [], parts_break_up: [filter, belt], whole_discount, billed_lines: [filter] } as unknown as Order;
};
const linesOf = (cart: Cart) => orderFromCart(cart.services.rows(), cart.parts.rows(), cart.terms()).parts_break_up;

it.each<[string, number | undefined, (cart: Cart) => unknown]>([
  ['no change', 10, () => undefined],
  ['a lower discount on the order', 5, (cart) => cart.discount.enter(70)],
  ['no discount on the order', 0, (cart) => cart.discount.enter('')],
  ['a discount below the share of returned items', 0, (cart) => cart.discount.enter(50)],
  ['another percent for all parts', 20, (cart) => cart.parts.discountAll(20)],
  ['a code', 5, (cart) => cart.code.apply(code({ discount_type: 'AMOUNT', discount_value: 70 }))],
  ['a code for 15 %, at most 80', 10, (cart) => cart.code.apply(code({ discount_value: 15, max_discount: 80 }))],
  ['a discount agreed with the customer', 10, (cart) => cart.setCredit({ enabled: true, part_discount: 30 })],
  ['a contract', 19, (cart) => underContract(cart).discount.enter(78)],
  ['rates including tax', 11.8, (cart) => cart.parts.taxInclusive.set(true)],
  ['a split bill', 0, (cart) => cart.split.turnOn()],
  ['a reload', 10, (cart) => cart.restore(JSON.parse(JSON.stringify(cart.draft())) as ReturnType<Cart['draft']>)],
  ['a removed package', undefined, (cart) => exchangePackages(cart, [{ parts_json: linesOf(cart) } as unknown as ServicePackage], [])],
])('keeps returned items as they were billed, and applies changes to the others: %s', (_, discount, change) => {
  const [cart, order] = [new Cart({ isGstActive: true }), withReturn()];
  cart.load(order);
  change(cart);
  const [filter, belt] = linesOf(cart);
  const { tax_inclusive: _asEntered, price: _shown, ...line } = filter!;
  expect(order.parts_break_up[0]).toMatchObject(JSON.parse(JSON.stringify(line)) as object);
  expect(belt?.discount).toBe(discount);
  expect(cart.parts.amounts()[0]).toMatchObject({ cost: 540, tax: 97.2 });
});

it('puts additional pieces of a returned item into their own row, without a higher discount on the order', () => {
  const cart = new Cart({ isGstActive: true });
  cart.load(withReturn());
  const [filter] = cart.parts.entries();
  filter!.setQuantity(6);
  expect(filter!.settleQuantity()).toContain('have their own row');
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
  // a row whose share is 0 still takes part: the share grows with the order's discount
  cart.discount.enter(60);
  expect(linesOf(cart).map(({ discount, own_discount }) => [discount, own_discount])).toEqual([
    [10, 0],
    [0, 0],
    [0, 0],
  ]);
});

it.each([
  ['a discount below the share of returned items', 'A', 50, true],
  ['more than the other items cost', 'A', 261, true],
  ['the share of returned items and all that the others cost', 'A', 260, false],
  ['exactly the share of returned items', 'A', 60, false],
  ['a percent', 'P', 5, false],
] as const)('checks the discount on the order against the share of returned items: %s', (_, option, value, isRefused) => {
  const cart = new Cart({ isGstActive: true });
  cart.load(withReturn());
  cart.discount.option.set(option);
  cart.discount.value.set(value);
  const form = { cart, may: { price: true }, isInvoice: true } as unknown as OrderForm;
  expect(discountError(form)).toBe(
    isRefused ? 'Returned items keep 60.00 of the discount. The others can take up to 200.00 more.' : undefined,
  );
});

it('keeps the percent on a bill if all its items were returned', () => {
  const cart = new Cart({ isGstActive: true });
  const [filter] = withReturn().parts_break_up;
  cart.load({ ...withReturn(), parts_break_up: [filter!], whole_discount: { discount_type: 'PERCENTAGE', discount_value: 10 } });
  const form = { cart, may: { price: true }, isInvoice: true } as unknown as OrderForm;
  expect(discountError(form)).toBeUndefined();
  cart.discount.enter(20);
  expect(discountError(form)).toContain("discount can't be changed");
});

it('refuses a code that only applies to returned items', () => {
  const cart = new Cart({ isGstActive: true });
  cart.load({ ...withReturn(), whole_discount: undefined });
  cart.parts.entries()[1]!.remove();
  expect(cart.code.tryToApply(code({ discount_value: 10 }))).toBe('items');
});

it.each<[string, Partial<DiscountCode>, string?]>([
  ['more than the other items cost', { discount_type: 'AMOUNT', discount_value: 181 }, 'value'],
  ['as much as the other items cost', { discount_type: 'AMOUNT', discount_value: 180 }],
  ['a minimum above the value of the other items', { minimum_order_amount: 201 }, 'minimum'],
  ['a minimum equal to the value of the other items', { minimum_order_amount: 200 }],
])('ignores returned items when it checks a new code, but not for the code of the stored bill: %s', (_, terms, refusal) => {
  const cart = new Cart({ isGstActive: true });
  cart.load({ ...withReturn(), whole_discount: undefined });
  expect(cart.code.refused(code(terms))).toBe(refusal);
  cart.load({ ...withReturn(), discount_code_id: 5, whole_discount: terms });
  expect(cart.code.refused(code(terms))).toBeUndefined();
});

it.each([
  [1, 'returned', undefined],
  [2, undefined, 100],
])('refuses a buy-and-get code only if it gives a discount on a returned part: part %d', (gift, refusal, discount) => {
  const cart = new Cart({ isGstActive: true });
  cart.load({ ...withReturn(), whole_discount: undefined });
  const promotion_rule = { buy_type: 'PART', buy_item_number: '0', get_type: 'PART', get_item_number: 'X', discount: 100 } as PromotionRule;
  expect(cart.code.tryToApply(code({ discount_type: null, discount_value: null, promotion_rule }))).toBeUndefined();
  const lines = linesOf(cart).map((line) => ({ ...line, discount: line.part_id === gift ? 100 : 0 }));
  cart.code.applyPrices(cart.code.unpriced()!, { parts_break_up: lines });
  expect(cart.code.removeIfBeaten()).toBe(refusal);
  expect([!!cart.code.reference(), linesOf(cart)[0]!.discount]).toEqual([!refusal, 10]);
  if (discount) expect(linesOf(cart)[1]!.discount).toBe(discount);
});

it('adds additional pieces of a returned part to its other row', () => {
  const cart = new Cart({ isGstActive: true });
  const [filter] = withReturn().parts_break_up;
  cart.load({ ...withReturn(), parts_break_up: [filter!, { ...filter!, quantity: 2 }] });
  cart.parts.entries()[0]!.setQuantity(4);
  cart.parts.entries()[0]!.settleQuantity();
  expect(linesOf(cart).map(({ quantity }) => quantity)).toEqual([3, 1, 2]);
});

it('keeps the tax of returned items after taxes were switched off, and allows a higher, but no lower quantity', () => {
  const cart = new Cart({ isGstActive: false });
  cart.load(withReturn());
  expect([linesOf(cart)[0]!.tax_category, cart.totals().order.tax]).toEqual([gst(18), 97.2]);
  const [filter] = cart.parts.entries();
  const error = (quantity: number) => (filter!.setQuantity(quantity), rowError(filter!.row(), true));
  expect([4, 3].map(error)).toEqual([undefined, undefined]);
  expect(error(2.5)).toBe(STAYS_BILLED);
});
