import { expect, it } from 'vitest';
import type { Garage } from '#core/session/records';
import type { TaxCategory } from '#backend/lists';
import type { UserCar } from '#backend/vehicles';
import type { Amount } from '#rules/money/rounding';
import type { PartLineItem } from '#rules/orders/cart';
import { Sale } from './sale';
import { saleError } from './sale-errors';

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
  const counterSale = new Sale(GARAGE, {});
  counterSale.sellTo(ravi);
  counterSale.setPickedRows(rows);
  return counterSale;
}
const line = (of: Sale, index = 0) => of.lines()[index]!;

it.each([
  ['including tax', true, 118, 2, 10, { cost: 180, tax: 32.4, total: 212.4 }, { unit_price: 100, price: 236 }],
  ['before tax', false, 100, 3, 5, { cost: 285, tax: 51.3, total: 336.3 }, { unit_price: 100, price: 300 }],
])('calculates the totals of a rate %s, and stores the same totals', (_, taxInclusive, rate, quantity, percent, totals, stored) => {
  const counterSale = sale(picked(rate, quantity));
  counterSale.taxInclusive.set(taxInclusive);
  line(counterSale).setDiscount(percent);
  expect(counterSale.totals()).toMatchObject(totals);
  expect(counterSale.request()).toMatchObject({
    order_type: 'COUNTER_SALE',
    customer_id: 7,
    total_invoice_amount: totals.total,
    parts_estimate: totals.cost,
    parts_break_up: [{ ...stored, quantity, discount: percent, tax_inclusive: taxInclusive }],
  });
});

it.each<[string, 'setDiscount' | 'setDiscountValue', Amount, number, string?]>([
  ['an amount is taken off exactly', 'setDiscountValue', 25, 12.5],
  ['an amount above the price of one unit is allowed', 'setDiscountValue', 120, 60],
  ['an amount above the price of all units is refused', 'setDiscountValue', 200.01, 0, 'Discount cannot be greater than part price'],
  ['a negative discount is refused', 'setDiscount', '-5', 0, 'Discount % cannot be negative'],
  ['more than 100 percent is refused', 'setDiscount', 101, 0, 'Discount % cannot be greater than 100'],
])('limits the discount of a line: %s', (_, field, typed, percent, refusal) => {
  const counterSale = sale(picked(100, 2), picked(80, 1, 2));
  line(counterSale, 1).setDiscount(12.5);
  expect(line(counterSale)[field](typed)).toBe(refusal);
  expect(counterSale.lines().map(({ row }) => row().discount)).toEqual([percent, 12.5]);
});

it('rounds the amounts of the lines so that they add up to the total', () => {
  const counterSale = sale(picked(721.07), picked(1515.63, 1, 2));
  for (const each of counterSale.lines()) each.setDiscount(50);
  expect([counterSale.lines().map(counterSale.shownTotalOf), counterSale.totals().total]).toEqual([[360.54, 757.81], 1118.35]);
});

it('ignores a negative rate in the total while the user is typing it', () => {
  const counterSale = sale(picked(118), picked(118, 1, 2));
  line(counterSale).setRate('-50');
  expect(counterSale.totals()).toMatchObject({ cost: 100, total: 118 });
});

it('gives the agreed discount to existing and new parts until the customer changes', () => {
  const counterSale = sale(picked(100), picked(100, 1, 2));
  counterSale.giveCredit(5);
  line(counterSale).setDiscount(20);
  counterSale.setPickedRows([...counterSale.lines().map(({ entered }) => entered()), picked(100, 1, 3)]);
  const discounts = () => counterSale.lines().map(({ row }) => row().discount);
  expect(discounts()).toEqual([20, 5, 5]);
  counterSale.sellTo({ user_id: 8, display_name: 'Meera' });
  expect(discounts()).toEqual([20, 0, 0]);
});

it('accepts a code only for its minimum value, and removes all discounts together with it', () => {
  const counterSale = sale(picked(118, 2), picked(118, 1, 2));
  line(counterSale).setDiscount(5);
  const code = { discount_code_id: 4, discount_code: 'TEN', discount_type: 'PERCENTAGE' as const, discount_value: 10, max_discount: 15 };
  counterSale.code.apply({ ...code, status: true, valid_from: '2024-01-01T00:00:00', minimum_order_amount: 300, garage_id: [1] });
  expect(counterSale.lines().map(({ row }) => row().discount)).toEqual([5, 5]);
  expect(counterSale.request()).toMatchObject({ discount_code_id: 4, parts_estimate: 285 });
  expect(saleError(counterSale)).toBeUndefined();
  line(counterSale).setQuantity(1);
  expect(saleError(counterSale)).toContain('greater than minimum order value');
  counterSale.code.remove();
  expect(counterSale.request()).toMatchObject({ discount_code_id: null, total_invoice_amount: 236 });
});

it('refuses a code that gives less than the discount agreed with the customer', () => {
  const counterSale = sale(picked(1180));
  counterSale.giveCredit(10);
  const code = { discount_code_id: 4, discount_code: 'FIFTY', discount_type: 'AMOUNT' as const, discount_value: 50, unlimited: true };
  expect(counterSale.code.tryToApply({ ...code, status: true, valid_from: '2024-01-01T00:00:00', garage_id: [1] })).toBe('beaten');
  expect(counterSale.request()).toMatchObject({ discount_code_id: null, total_invoice_amount: 1062 });
});

const car = { user_car_id: 3 } as UserCar;
it.each<[string, (counterSale: Sale) => void, string?]>([
  ['everything is complete', () => undefined],
  ['no customer', (counterSale) => counterSale.customer.set(undefined), 'Please select customer'],
  ['a new vehicle without its plate', (counterSale) => counterSale.newVehicle.set({ model_id: 2, reg_number: ' ' }), 'To add a vehicle'],
  ['a plate without its model', (counterSale) => counterSale.newVehicle.set({ reg_number: 'KA01' }), 'Please select brand and model'],
  ['an empty form for a new vehicle', (counterSale) => counterSale.newVehicle.set({ reg_number: '' })],
  ['no parts', (counterSale) => counterSale.remove(line(counterSale)), 'Please select at least one part'],
  ['no rate', (counterSale) => line(counterSale).setRate(''), 'Part rate should not be empty.'],
  ['a negative rate', (counterSale) => line(counterSale).setRate(-1), 'Rate cannot be negative'],
  ['no quantity', (counterSale) => line(counterSale).setQuantity('0'), 'Entered part quantity must be greater than 0'],
  ['no tax', (counterSale) => line(counterSale).entered.update((row) => ({ ...row, tax_category: undefined })), 'Tax % is missing'],
])('checks a sale before it is stored: %s', (_, change, error) => {
  const counterSale = sale(picked(100));
  change(counterSale);
  if (error) expect(saleError(counterSale)).toContain(error);
  else expect(saleError(counterSale)).toBeUndefined();
});

it('starts with a customer only if there is a vehicle, too, and restores everything after a reload', () => {
  expect(new Sale(GARAGE, { customer_data: ravi }).customer()).toBeUndefined();
  const counterSale = new Sale(GARAGE, { customer_data: ravi, vehicle_data: car });
  counterSale.setPickedRows([picked(118, 2)]);
  line(counterSale).setDiscountValue(10);
  const again = new Sale(GARAGE, { customer_data: ravi, vehicle_data: car, typed: structuredClone(counterSale.draft()) });
  expect(again.request()).toEqual({ ...counterSale.request(), order_fulfilment_date: expect.any(String) as string });
});
