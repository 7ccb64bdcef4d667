import { expect, it } from 'vitest';
import { Cart } from './cart';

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
  ['of the order', (cart) => cart.discountOrder(30)],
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

it('gives the insurer what nobody else was given', () => {
  const cart = discountedCart();
  const shares = () => cart.split.shared([...cart.services.rows(), ...cart.parts.rows()]).map((one) => one.insurance_percentage);
  expect(shares()).toEqual([40, undefined]);
  cart.split.turnOn();
  expect(shares()).toEqual([40, 100]);
  // emptied, and not typed anew yet
  cart.services.entries()[0]!.set({ insurance_percentage: '' });
  expect(shares()).toEqual([0, 100]);
});
