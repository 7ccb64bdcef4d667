/*
 * Checks how an amount or a percentage given on the whole order is spread over a service line and
 * a part line. The lines start with old shares, as `spreadAnew` has to calculate from
 * `own_discount` and overwrite `discount`.
 */
import { expect, it } from 'vitest';
import { lineAmounts } from '#rules/money/line';
import { sumAmounts } from '#rules/money/totals';
import type { CodeDiscount } from './spread';
import { spreadAnew, takenByWhole } from './spread-anew';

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

const [ALL, OWN, NONE] = [0, 10, undefined];
// In the last case the lines cost 1000, so at most 60 means 6 percent instead of 10. That leaves
// 940, or 1109.20 with tax.
it.each<[string, CodeDiscount, (number | undefined)[], number, number, number]>([
  ['100 stay 100', amount(100), [ALL, ALL], 4, 944, 100],
  ['100 stay 100 beside what a line has by itself', amount(100), [OWN, ALL], 3, 767, 100],
  ['no more comes off than there is', amount(900), [ALL, OWN], 2, 0, 680],
  ['what the whole does not cover stays as it is', amount(50), [NONE, ALL], 2, 767, 50],
  ['50 off what costs 100 by now', amount(150), [NONE, ALL], 1, 590, 100],
  ['10 percent are 10 percent', percent(10), [ALL, ALL], 4, 955.8, 90],
  ['10 percent, at most 60', percent(10, 60), [ALL, ALL], 5, 1109.2, 60],
])('%s', (_, input, [ofService, ofPart], quantity, total, taken) => {
  // whatever their shares were before
  const lines = [line(500, 1, ofService === undefined ? 0 : 77, ofService), line(100, quantity, 77, ofPart)];
  // The percent is calculated once from all the lines, so `spreadAnew` must get the complete list
  // before its result is applied to each line.
  const shared = lines.map(spreadAnew(lines, input));
  expect([sumAmounts(shared.map(lineAmounts)).total, takenByWhole(shared)]).toEqual([total, taken]);
});
