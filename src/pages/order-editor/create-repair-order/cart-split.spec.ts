import { expect, it } from 'vitest';
import type { ServicePackage } from '#backend/packages';
import { Cart } from './cart';
import { exchangePackages } from './order-packages';

const row = { quantity: 1, discount: 0 };
const wash = { ...row, service: { service_id: 1, service_display_name: 'Wash', price: 100 } };
const pads = { ...row, part: { part_id: 2, part_display_name: 'Pads', mrp: 50 } };

function discountedCart() {
  const cart = new Cart({});
  cart.services.setRows([{ ...wash, insurance_percentage: 40 }]);
  cart.parts.setRows([pads]);
  return cart;
}

it.each<[string, (cart: Cart) => unknown]>([
  ['on the order', (cart) => cart.discount.enter(30)],
  ['on all services', (cart) => cart.services.discountAll(10)],
  ['on a row', (cart) => cart.parts.entries()[0]!.setDiscountValue(5)],
  ['agreed with the customer', (cart) => cart.setCredit({ enabled: true, part_discount: 10, service_discount: 10 })],
])('ignores a discount %s when the bill is split', (_, discount) => {
  const cart = discountedCart();
  discount(cart);
  expect(cart.totals().order.total).toBeLessThan(150);
  cart.split.turnOn();
  expect(cart.totals().order.total).toBe(150);
  cart.giveCredit();
  expect(cart.totals().order.total).toBe(150);
});

it.each(['before', 'after'])(
  'restores the price of a package when the bill is no longer split, if the package was chosen %s the split',
  (time) => {
    const cart = discountedCart();
    const services_json = [{ service_id: 3, service_name: 'Polish', quantity: 1, unit_price: 100, price: 100 }];
    const polish = { service_package_id: 1, mrp: 80, services_json, parts_json: [] } as unknown as ServicePackage;
    const choose = () => exchangePackages(cart, [], [polish]);
    if (time === 'before') choose();
    cart.services.entries()[0]!.setDiscount(50);
    cart.split.turnOn();
    if (time === 'after') choose();
    expect(cart.totals().order.total).toBe(250);
    expect(cart.split.leavesOutDiscounts()).toBe(true);
    cart.split.isOn.set(false);
    // discounts that the user had typed don't come back
    expect(cart.totals().order.total).toBe(230);
  },
);

it('lets the insurer pay the rows that have no share', () => {
  const cart = discountedCart();
  const shares = () => cart.split.withShares([...cart.services.rows(), ...cart.parts.rows()]).map((item) => item.insurance_percentage);
  expect(shares()).toEqual([40, undefined]);
  cart.split.turnOn();
  expect(shares()).toEqual([40, 100]);
  // the user has emptied the field and not typed a new share yet
  cart.services.entries()[0]!.set({ insurance_percentage: '' });
  expect(shares()).toEqual([0, 100]);
});
