import { expect, it } from 'vitest';
import type { PurchaseOrder, PurchaseOrderItem } from '#backend/purchase-orders';
import { enterPrice, lineOf } from '#rules/purchasing/purchase-line';
import { fieldsOf, itemsOf, type PurchaseFields } from './form';
import { mergedLines } from './merge';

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

const quantities = (fields: Partial<PurchaseFields>) =>
  itemsOf({ ...before, ...fields }, true).map(({ part_name, quantity }) => [part_name, quantity]);

it("takes over a colleague's changes to lines that the user hasn't changed", () => {
  const typed = { lines: [{ ...hornLine!, quantity: '40' }, tyreLine!, lineOf({ part_id: 5, part_name: 'Belt' }, 1, taxes)] };
  const stored = order([horn, { ...tyre, quantity: 2 }, bulb, item(6, 'Wiper', 3)]);
  const merged = mergedLines({ typed, before, stored }, true)!;
  expect(quantities(merged.typed)).toEqual([
    ['Horn', 40],
    ['Tyre', 2],
    ['Wiper', 3],
    ['Belt', 1],
  ]);
  expect(merged.conflicts).toEqual([]);
});

it("keeps the user's version of a line that both have changed, until the user decides", () => {
  const typed = { lines: [{ ...hornLine!, quantity: 6 }, enterPrice(tyreLine!, '50', true)] };
  const stored = order([
    { ...horn, quantity: 8 },
    { ...tyre, purchase_price: 99 },
    { ...bulb, quantity: 9 },
  ]);
  const merged = mergedLines({ typed, before, stored }, true)!;
  const conflicting = [{ name: 'Horn', now: '8' }, { name: 'Tyre' }, { name: 'Bulb', now: '9' }];
  expect(merged).toMatchObject({ conflicts: conflicting, typed, theirs: { lines: stored.lines } });

  // the form is merged again before the user has decided: meanwhile a colleague has ordered wipers
  const later = order([{ ...horn, quantity: 8 }, tyre, bulb, item(6, 'Wiper', 3)]);
  const again = mergedLines({ typed: merged.typed, before: { ...stored, ...merged.replaced }, stored: later }, true)!;
  expect(again.conflicts).toEqual([{ name: 'Horn', now: '8' }]);
  expect(quantities(again.typed)).toEqual([
    ['Horn', 6],
    ['Tyre', 36],
    ['Wiper', 3],
  ]);
});

it("doesn't report a conflict with the user's own changes if they were saved but the response was lost", () => {
  const typed = { lines: [{ ...hornLine!, quantity: '40' }, tyreLine!, bulbLine!] };
  const stored = order([{ ...horn, quantity: 40 }, tyre, bulb]);
  expect(mergedLines({ typed, before, stored }, true)).toMatchObject({ typed: { lines: stored.lines }, conflicts: [] });
});

it.each([50, 4])('keeps a quantity that the user has corrected after a save without a response: %s', (quantity) => {
  const sent = { ...before, lines: [{ ...hornLine!, quantity: '40' }, tyreLine!, bulbLine!] };
  const typed = { lines: [{ ...hornLine!, quantity: String(quantity) }, tyreLine!, bulbLine!] };
  const stored = order([{ ...horn, quantity: 40 }, { ...tyre, quantity: 2 }, bulb]);
  const merged = mergedLines({ typed, before, stored, sent }, true)!;
  expect(merged.conflicts).toEqual([]);
  expect(quantities(merged.typed).map(([, count]) => count)).toEqual([quantity, 2, 1]);
});
