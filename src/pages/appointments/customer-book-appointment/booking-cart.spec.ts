import { signal } from '@angular/core';
import { expect, it } from 'vitest';
import type { DiscountCode } from '#backend/discounts';
import type { ServicePackage } from '#backend/packages';
import { AppliedCode } from '#blocks/codes/applied-code';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { newRegistration } from '#rules/registration/registration';
import { type Booking, newBooking } from './booking';
import { BookingCart } from './booking-cart';

const garage = { garage_id: 3, garage_name: 'Ours', time_zone: 'Asia/Kolkata', is_tax_applicable: true };
const place = { garage, country: { country_code: 'IN', country_name: 'India', phone_code: '91' } };
const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18 };

const service = (service_id: number, price: number): ServiceLineItem => ({
  service: { service_id, service_display_name: `Service ${service_id}`, price },
  quantity: 1,
  discount: 0,
});
const part = (part_id: number, mrp: number): PartLineItem => ({
  part: { part_id, part_display_name: `Part ${part_id}`, mrp },
  quantity: 1,
  discount: 0,
});
/** A package with one service for 100 plus 18 tax, and a discount on the package. */
const packageWith = (discount = 0) => {
  const line = { service_id: 4, service_name: 'Wash', price: 118, unit_price: 100, quantity: 1, tax_inclusive: true, tax_category };
  return { service_package_id: 6, discount, services_json: [line], parts_json: [] } as unknown as ServicePackage;
};
const code = (changes: Partial<DiscountCode>): DiscountCode => ({
  discount_code_id: 11,
  discount_code: 'TEN',
  status: true,
  valid_from: '2020-01-01T00:00:00',
  garage_id: [3],
  unlimited: true,
  discount_type: 'PERCENTAGE',
  discount_value: 10,
  ...changes,
});
function cartOf(items: Partial<Booking>) {
  const booking = { ...newBooking(newRegistration({}, place)), time: { date: '2030-05-06', hour: '09' }, ...items };
  const cart = new BookingCart(signal<Booking>(booking), garage);
  return { cart, applied: new AppliedCode(cart) };
}

it('calculates the value without tax and counts each item only once', () => {
  const { cart } = cartOf({ packages: [packageWith()], services: [service(4, 130), service(5, 200)], parts: [part(4, 50)] });
  expect(cart.value()).toBe(350);
  expect(cart.services().map((row) => [row.service.service_id, row.quantity])).toEqual([
    [4, 2],
    [5, 1],
  ]);
});

it.each([
  ['10 percent', {}, 10, 20],
  ['10 percent, 15 at most', { max_discount: 15 }, 7.5, 15],
  ['50', { discount_type: 'AMOUNT' as const, discount_value: 50 }, 25, 50],
])('applies a code of %s to a service for 200', (_, changes, percent, value) => {
  const { cart, applied } = cartOf({ services: [service(5, 200)] });
  applied.apply(code(changes));
  const row = applied.discounted(cart.services()[0]!);
  expect([row.discount, row.discountValue]).toEqual([percent, value]);
});

it.each<[string, Partial<DiscountCode>, Partial<Booking>, string?]>([
  ['worth more than the whole booking', { discount_value: 120 }, {}, 'value'],
  [
    'worth more than the items that it applies to',
    { discount_type: 'AMOUNT', discount_value: 250, applicable_for: 'SERVICE', services_list: [5] },
    {},
    'value',
  ],
  ['worth less than the discount of the package', {}, { packages: [packageWith(31)] }, 'packages'],
  ['worth as much as the discount of the package', {}, { packages: [packageWith(30)] }],
  ['for a larger order', { minimum_order_amount: 201 }, {}, 'minimum'],
  ['for another customer', { customer_ids: [5] }, {}, 'customer'],
  ['for the weekday of the visit', { applicable_days: ['MONDAY'] }, {}],
  ['for another weekday', { applicable_days: ['TUESDAY'] }, {}, 'weekday'],
  ['that ends before the visit', { valid_till: '2030-05-05T18:29:59' }, {}, 'expired'],
])('accepts or refuses a code %s', (_, changes, items, refusal) => {
  expect(cartOf({ services: [service(5, 200)], ...items }).applied.refused(code(changes))).toBe(refusal);
});

it('refuses a buy-and-get code until the day of the visit is chosen', () => {
  const rule = { buy_type: 'SERVICE', buy_item_number: '0', buy_quantity: 1, get_type: 'SERVICE', get_item_number: '0' } as const;
  const gift = code({ discount_value: null, promotion_rule: { ...rule, get_quantity: 1, discount: 100 } });
  const items = { services: [service(5, 200)] };
  expect(cartOf({ ...items, time: { date: '', hour: '12' } }).applied.refused(gift)).toBe('day');
  expect(cartOf(items).applied.refused(gift)).toBeUndefined();
});
