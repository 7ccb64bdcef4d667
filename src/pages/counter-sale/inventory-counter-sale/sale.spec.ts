import { expect, it } from 'vitest';
import type { Garage } from '#core/session/records';
import type { TaxCategory } from '#backend/lists';
import type { UserCar } from '#backend/vehicles';
import type { Amount } from '#rules/money/rounding';
import type { PartLineItem } from '#rules/orders/cart';
import { Sale } from './sale';
import { saleError } from './sale-faults';

const GST: TaxCategory = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const GARAGE = { garage_id: 1, is_tax_applicable: true } as Garage;
const ravi = { user_id: 7, display_name: 'Ravi' };

const picked = (mrp: number | undefined, quantity = 1, part_id = 1): PartLineItem => ({
  quantity,
  discount: 0,
  tax_category: GST,
  part: { part_id, part_display_name: `Part ${part_id}`, mrp },
});
function sale(...rows: PartLineItem[]): Sale {
  const one = new Sale(GARAGE, {});
  one.sellTo(ravi);
  one.take(rows);
  return one;
}
const line = (of: Sale, index = 0) => of.lines()[index]!;

it.each([
  ['with tax in it', true, 118, 2, 10, { cost: 180, tax: 32.4, total: 212.4 }, { unit_price: 100, price: 236 }],
  ['without', false, 100, 3, 5, { cost: 285, tax: 51.3, total: 336.3 }, { unit_price: 100, price: 300 }],
])('prices a rate %s, and bills the same', (_, taxInclusive, rate, quantity, percent, totals, stored) => {
  const one = sale(picked(rate, quantity));
  one.taxInclusive.set(taxInclusive);
  line(one).setDiscount(percent);
  expect(one.totals()).toMatchObject(totals);
  expect(one.request()).toMatchObject({
    order_type: 'COUNTER_SALE',
    customer_id: 7,
    total_invoice_amount: totals.total,
    parts_estimate: totals.cost,
    parts_break_up: [{ ...stored, quantity, discount: percent, tax_inclusive: taxInclusive }],
  });
});

it.each<[string, 'setDiscount' | 'setDiscountValue', Amount, number, string?]>([
  ['an amount to the cent', 'setDiscountValue', 25, 12.5],
  ['an amount above the price of one unit', 'setDiscountValue', 120, 60],
  ['no amount above the price of all', 'setDiscountValue', 200.01, 0, 'Discount cannot be greater than part price'],
  ['nothing below 0', 'setDiscount', '-5', 0, 'Discount % cannot be negative'],
  ['nothing above 100 percent', 'setDiscount', 101, 0, 'Discount % cannot be greater than 100'],
])('takes off %s', (_, field, typed, percent, refusal) => {
  const one = sale(picked(100, 2), picked(80, 1, 2));
  line(one, 1).setDiscount(12.5);
  expect(line(one)[field](typed)).toBe(refusal);
  expect(one.lines().map(({ row }) => row().discount)).toEqual([percent, 12.5]);
});

it('shows lines that add up to the total', () => {
  const one = sale(picked(721.07), picked(1515.63, 1, 2));
  for (const each of one.lines()) each.setDiscount(50);
  expect([one.lines().map(one.shownOf), one.totals().total]).toEqual([[360.54, 757.81], 1118.35]);
});

it('takes no rate below 0 off the others while it is typed', () => {
  const one = sale(picked(118), picked(118, 1, 2));
  line(one).setRate('-50');
  expect(one.totals()).toMatchObject({ cost: 100, total: 118 });
});

it('gives the agreed discount to all parts and to those that follow, until somebody else buys', () => {
  const one = sale(picked(100), picked(100, 1, 2));
  one.giveCredit(5);
  line(one).setDiscount(20);
  one.take([...one.lines().map(({ given }) => given()), picked(100, 1, 3)]);
  const discounts = () => one.lines().map(({ row }) => row().discount);
  expect(discounts()).toEqual([20, 5, 5]);
  one.sellTo({ user_id: 8, display_name: 'Meera' });
  expect(discounts()).toEqual([20, 0, 0]);
});

it('takes a code as long as the sale is large enough for it, and no discount when that is taken off', () => {
  const one = sale(picked(118, 2), picked(118, 1, 2));
  line(one).setDiscount(5);
  const code = { discount_code_id: 4, discount_code: 'TEN', discount_type: 'PERCENTAGE' as const, discount_value: 10, max_discount: 15 };
  one.code.apply({ ...code, status: true, valid_from: '2024-01-01T00:00:00', minimum_order_amount: 300, garage_id: [1] });
  expect(one.lines().map(({ row }) => row().discount)).toEqual([5, 5]);
  expect(one.request()).toMatchObject({ discount_code_id: 4, parts_estimate: 285 });
  expect(saleError(one)).toBeUndefined();
  line(one).setQuantity(1);
  expect(saleError(one)).toContain('greater than minimum order value');
  one.code.remove();
  expect(one.request()).toMatchObject({ discount_code_id: null, total_invoice_amount: 236 });
});

it('takes no code for less than what was agreed with the customer', () => {
  const one = sale(picked(1180));
  one.giveCredit(10);
  const code = { discount_code_id: 4, discount_code: 'FIFTY', discount_type: 'AMOUNT' as const, discount_value: 50, unlimited: true };
  expect(one.code.take({ ...code, status: true, valid_from: '2024-01-01T00:00:00', garage_id: [1] })).toBe('beaten');
  expect(one.request()).toMatchObject({ discount_code_id: null, total_invoice_amount: 1062 });
});

const car = { user_car_id: 3 } as UserCar;
it.each<[string, (one: Sale) => void, string?]>([
  ['complete', () => undefined],
  ['without a customer', (one) => one.customer.set(undefined), 'Please select customer'],
  ['a new vehicle without its plate', (one) => one.newVehicle.set({ model_id: 2, reg_number: ' ' }), 'To add a vehicle'],
  ['a plate without its model', (one) => one.newVehicle.set({ reg_number: 'KA01' }), 'Please select brand and model'],
  ['an opened form for a vehicle', (one) => one.newVehicle.set({ reg_number: '' })],
  ['without parts', (one) => one.remove(line(one)), 'Please select at least one part'],
  ['without a rate', (one) => line(one).setRate(''), 'Part rate should not be empty.'],
  ['less than nothing to pay', (one) => line(one).setRate(-1), 'Rate cannot be negative'],
  ['no quantity', (one) => line(one).setQuantity('0'), 'Entered part quantity must be greater than 0'],
  ['without a tax', (one) => line(one).given.update((row) => ({ ...row, tax_category: undefined })), 'Tax % is missing'],
])('%s', (_, change, error) => {
  const one = sale(picked(100));
  change(one);
  if (error) expect(saleError(one)).toContain(error);
  else expect(saleError(one)).toBeUndefined();
});

it('begins with a customer only together with the vehicle, and goes on as it was after a reload', () => {
  expect(new Sale(GARAGE, { customer_data: ravi }).customer()).toBeUndefined();
  const one = new Sale(GARAGE, { customer_data: ravi, vehicle_data: car });
  one.take([picked(118, 2)]);
  line(one).setDiscountValue(10);
  const again = new Sale(GARAGE, { customer_data: ravi, vehicle_data: car, typed: structuredClone(one.draft()) });
  expect(again.request()).toEqual({ ...one.request(), order_fulfilment_date: expect.any(String) as string });
});
