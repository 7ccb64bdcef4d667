/*
 * Checks that a discount on a whole order is distributed correctly after its lines have changed.
 * The lines go through the function that `redistributeDiscount` returns, and then both the total
 * with 18 percent tax and the discount before tax are compared.
 */
import { expect, it } from 'vitest';
import { lineAmounts } from '#rules/money/line';
import { sumAmounts } from '#rules/money/totals';
import type { CodeDiscount } from './spread';
import { redistributeDiscount, orderDiscountOf } from './redistribute-discount';

const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const line = (unit_price: number, quantity: number, discount: number, own_discount?: number) => ({
  unit_price,
  quantity,
  discount,
  own_discount,
  tax_category,
});
const amount = (discount_value: number): CodeDiscount => ({ discount_type: 'AMOUNT', discount_value });
const percent = (discount_value: number, max_discount?: number): CodeDiscount => ({
  discount_type: 'PERCENTAGE',
  discount_value,
  max_discount,
});

/**
 * The own percent of a line: with 0 it still takes a share, with 10 the share comes off the price
 * that is left, and with undefined it takes none.
 */
const [ALL, OWN, NONE] = [0, 10, undefined];
// In the second case the lines cost 450 + 300 = 750 after their own discounts. 100 off leaves 650,
// or 767 with tax.
it.each<[string, CodeDiscount, (number | undefined)[], number, number, number]>([
  ['an amount of 100 stays 100', amount(100), [ALL, ALL], 4, 944, 100],
  ['an amount of 100 stays 100 if a line has its own discount, too', amount(100), [OWN, ALL], 3, 767, 100],
  ['an amount is limited to the price of the lines', amount(900), [ALL, OWN], 2, 0, 680],
  ['lines without a share do not change', amount(50), [NONE, ALL], 2, 767, 50],
  ['an amount of 150 is reduced to 100 if the lines now cost 100', amount(150), [NONE, ALL], 1, 590, 100],
  ['10 percent stay 10 percent', percent(10), [ALL, ALL], 4, 955.8, 90],
  ['10 percent, at most 60', percent(10, 60), [ALL, ALL], 5, 1109.2, 60],
])('distributes the discount on the order again: %s', (_, input, [ofService, ofPart], quantity, total, expected) => {
  // the previous shares (77) must not matter
  const lines = [line(500, 1, ofService === undefined ? 0 : 77, ofService), line(100, quantity, 77, ofPart)];
  const shared = lines.map(redistributeDiscount(lines, input));
  expect([sumAmounts(shared.map(lineAmounts)).total, orderDiscountOf(shared)]).toEqual([total, expected]);
});
