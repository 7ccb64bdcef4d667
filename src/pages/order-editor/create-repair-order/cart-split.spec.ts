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
  ['of the order', (cart) => cart.discount.type(30)],
  ['of all services', (cart) => cart.services.discountAll(10)],
  ['of a row', (cart) => cart.parts.entries()[0]!.setDiscountValue(5)],
  ['that was agreed with the customer', (cart) => cart.setCredit({ enabled: true, part_discount: 10, service_discount: 10 })],
])('a shared bill takes no discount %s', (_, discount) => {
  const cart = discountedCart();
  discount(cart);
  expect(cart.totals().order.total).toBeLessThan(150);
  cart.split.turnOn();
  expect(cart.totals().order.total).toBe(150);
  cart.giveCredit();
  expect(cart.totals().order.total).toBe(150);
});

it.each(['before', 'after'])('gives a package its price back when insurance is switched off, chosen %s it was switched on', (time) => {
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
  // the discounts that somebody typed don't come back
  expect(cart.totals().order.total).toBe(230);
});

it('gives the insurer what nobody else was given', () => {
  const cart = discountedCart();
  const shares = () => cart.split.shared([...cart.services.rows(), ...cart.parts.rows()]).map((item) => item.insurance_percentage);
  expect(shares()).toEqual([40, undefined]);
  cart.split.turnOn();
  expect(shares()).toEqual([40, 100]);
  // emptied, and not typed anew yet
  cart.services.entries()[0]!.set({ insurance_percentage: '' });
  expect(shares()).toEqual([0, 100]);
});
