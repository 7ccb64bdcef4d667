import { expect, it } from 'vitest';
import { refundOf } from './refund';
import type { SplitLine } from './split';

const line = (unit_price: number, quantity = 1, discount = 0, total_value = 18): SplitLine => ({
  unit_price,
  quantity,
  discount,
  tax_category: { total_value },
});
const paid = (paid_amount_customer: number) => ({ paid_amount_customer });

it.each<[string, SplitLine, object]>([
  ['a part without discount', line(100), { cost: 100, tax: 18, total: 118 }],
  ['10 % off', line(100, 1, 10), { cost: 90, tax: 16.2, total: 106.2 }],
  ['a service', line(500, 1, 10), { cost: 450, tax: 81, total: 531 }],
  ['a rate that included tax', line(84.7458, 3), { cost: 254.24, tax: 45.76, total: 300 }],
  ['no tax', line(100, 1, 10, 0), { cost: 90, tax: 0, total: 90 }],
  ['half a litre', line(12.4, 0.5), { cost: 6.2, tax: 1.12, total: 7.32 }],
])('refunds what was paid: %s', (_, returned, worth) => {
  expect(refundOf([returned], [], paid(1000)).lines).toEqual([worth]);
});

it('refunds the cost of the whole order in total, in however many returns', () => {
  // 3 x 1.853 + 7 x 0.335 is 7.90; rounding each piece would give 7.93
  const pieces = [...Array<SplitLine>(3).fill(line(1.853, 1, 0, 0)), ...Array<SplitLine>(7).fill(line(0.335, 1, 0, 0))];
  const refunds = pieces.map((piece, index) => refundOf([piece], pieces.slice(0, index), paid(7.9)).total);
  expect(refunds.reduce((sum, refund) => sum + Math.round(refund * 100), 0)).toBe(790);
  const { lines, total } = refundOf(pieces, [], paid(7.9));
  expect([total, lines.reduce((sum, refund) => sum + Math.round(refund.total * 100), 0)]).toEqual([7.9, 790]);
});

it('refunds no tax for a part without tax, even if others are returned with it', () => {
  const parts = Array.from({ length: 50 }, (_, index) => [line(84.7458 + index / 1000), line(0.125 + index / 1000, 1, 0, 0)]).flat();
  const taxes = refundOf(parts, [], paid(10_000)).lines.map(({ tax }) => tax);
  expect(taxes.filter((_, index) => index % 2)).toEqual(Array(50).fill(0));
});

it('refunds no more than was paid, over all returns', () => {
  const piece = line(100, 1, 0, 0);
  expect(refundOf([piece], [], paid(150)).total).toBe(100);
  expect(refundOf([piece], [piece], paid(150)).total).toBe(50);
});

it('gives each side of a split bill its own share', () => {
  const bill = { split_bill_enabled: true, invoice_id: 1, insurance_invoice_id: 2 };
  const insured = { ...line(100, 1, 0, 0), insurance_percentage: 80 };
  // the insurer covers 160 of 200, but the customer paid 30 of that as deductibles
  const order = { ...bill, paid_amount_customer: 70, paid_amount_insurance: 130 };
  expect(refundOf([insured], [], order)).toMatchObject({ customer: 20, insurer: 80, total: 100 });
  expect(refundOf([insured], [insured], order)).toMatchObject({ customer: 50, insurer: 50, total: 100 });
});
