import { expect, it } from 'vitest';
import type { WholeDiscount } from '#backend/orders';
import { lineAmounts } from '#rules/money/line';
import { sumAmounts } from '#rules/money/totals';
import { spreadAnew, type DiscountedOrder } from './spread-anew';

const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const service = (unit_price: number, discount = 0) => ({
  service_id: 1,
  service_name: 'Brakes',
  quantity: 1,
  price: 0,
  unit_price,
  discount,
  tax_category,
});
const part = (quantity: number) => ({
  part_id: 2,
  part_name: 'Filter',
  price: 0,
  quantity,
  unit_price: 100,
  discount: 0,
  tax_category,
});
const amount = (discount_value: number, more: Partial<WholeDiscount> = {}): WholeDiscount => ({
  discount_type: 'AMOUNT',
  discount_value,
  percent: 0,
  ...more,
});

const totalOf = ({ services_break_up = [], parts_break_up = [] }: DiscountedOrder) =>
  sumAmounts([...services_break_up, ...parts_break_up].map(lineAmounts)).total;

/** As it was saved, and as it is with another quantity of its part. */
function totals(whole_discount: WholeDiscount | undefined, own: number, before: number, after: number) {
  const saved = spreadAnew({ services_break_up: [service(500, own)], parts_break_up: [part(before)], whole_discount });
  const changed = spreadAnew({ ...saved, parts_break_up: saved.parts_break_up!.map((line) => ({ ...line, quantity: after })) });
  return [totalOf(saved), totalOf(changed)];
}

it.each<[string, WholeDiscount | undefined, number, number, number, number[]]>([
  ['100 off stay 100', amount(100), 0, 2, 4, [708, 944]],
  ['100 off stay 100 beside what a line was given', amount(100), 10, 2, 3, [649, 767]],
  ['no more comes off than there is', amount(900), 0, 5, 2, [118, 0]],
  ['10 percent are 10 percent', amount(10, { discount_type: 'PERCENTAGE' }), 0, 2, 4, [743.4, 955.8]],
  ['10 percent, at most 60', amount(10, { discount_type: 'PERCENTAGE', max_discount: 60 }), 0, 1, 5, [637.2, 1109.2]],
  ['50 off the named part', amount(50, { applicable_for: 'PART', parts_list: [2] }), 0, 1, 2, [649, 767]],
  ['an order without any', undefined, 0, 2, 4, [826, 1062]],
])('%s', (_, given, own, before, after, expected) => {
  expect(totals(given, own, before, after)).toEqual(expected);
});
