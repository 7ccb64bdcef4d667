import { expect, it } from 'vitest';
import type { PurchaseOrder, PurchaseOrderItem } from '#backend/purchase-orders';
import { enterPrice, lineOf } from '#rules/purchasing/purchase-line';
import { fieldsOf, itemsOf } from './form';
import { merged } from './merge';

const taxes = [{ tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] }];
const item = (part_id: number, part_name: string, quantity: number, purchase_price = 118): PurchaseOrderItem => ({
  part_id,
  part_name,
  quantity,
  purchase_price,
  purchase_tax_category_id: 1,
});
const [horn, tyre, bulb] = [item(1, 'Horn', 4), item(2, 'Tyre', 36), item(3, 'Bulb', 1)];
const order = (items: PurchaseOrderItem[], more: Partial<PurchaseOrder> = {}) =>
  fieldsOf({ taxes, purchaseOrder: { items, comment: 'soon', garage_vendor: { garage_vendor_id: 4 }, ...more } as PurchaseOrder }, true);
const before = order([horn, tyre, bulb]);
const [hornLine, tyreLine, bulbLine] = before.lines;

it('keeps what others changed in lines that nobody touched here', () => {
  const typed = { lines: [{ ...hornLine!, quantity: '40' }, tyreLine!, lineOf({ part_id: 5, part_name: 'Belt' }, 1, taxes)] };
  const stored = order([horn, { ...tyre, quantity: 2 }, bulb, item(6, 'Wiper', 3)]);
  const { typed: result, contested } = merged({ typed, before, stored }, true);
  expect(itemsOf({ ...stored, ...result }, true).map(({ part_name, quantity }) => [part_name, quantity])).toEqual([
    ['Horn', 40],
    ['Tyre', 2],
    ['Wiper', 3],
    ['Belt', 1],
  ]);
  expect(contested).toEqual([]);
});

it('names what both changed, and shows what is stored of it', () => {
  const typed = {
    comment: 'today',
    vendor: { garage_vendor_id: 5, garage_id: 1, vendor_name: 'Hosur Tyres' },
    lines: [enterPrice(hornLine!, '50', true), { ...tyreLine!, quantity: 40 }],
  };
  const stored = order(
    [
      { ...horn, quantity: 8 },
      { ...bulb, quantity: 9 },
    ],
    { comment: 'Monday', garage_vendor: undefined },
  );
  const { typed: result, contested } = merged({ typed, before, stored }, true);
  expect(contested).toEqual(['Vendor', 'Comment', 'Horn', 'Bulb', 'Tyre']);
  expect(result).toEqual({ comment: 'Monday\ntoday', lines: stored.lines });
});

it("takes what it stored itself, of which no answer came, for nobody else's", () => {
  const typed = { comment: 'today', lines: [{ ...hornLine!, quantity: '40' }, tyreLine!, bulbLine!] };
  const stored = order([{ ...horn, quantity: 40 }, tyre, bulb], { comment: 'today' });
  expect(merged({ typed, before, stored }, true)).toEqual({ typed: { comment: 'today', lines: stored.lines }, contested: [] });
});

it.each([
  ['tomorrow', 50],
  ['soon', 4],
])('keeps a correction of what it sent without an answer: %s, %s', (comment, quantity) => {
  const sent = { ...before, comment: 'today', lines: [{ ...hornLine!, quantity: '40' }, tyreLine!, bulbLine!] };
  const typed = { comment, lines: [{ ...hornLine!, quantity: String(quantity) }, tyreLine!, bulbLine!] };
  const stored = order([{ ...horn, quantity: 40 }, { ...tyre, quantity: 2 }, bulb], { comment: 'today' });
  const { typed: result, contested } = merged({ typed, before, stored, sent }, true);
  expect(contested).toEqual([]);
  expect([result.comment, ...itemsOf({ ...stored, ...result }, true).map(({ quantity }) => quantity)]).toEqual([comment, quantity, 2, 1]);
});
