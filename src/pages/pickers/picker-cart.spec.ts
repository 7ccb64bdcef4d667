import { expect, it } from 'vitest';
import type { PartLineItem } from '#rules/orders/cart';
import { PickerCart } from './picker-cart';

const gst = { tax_category_id: 7, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const row = (part_id: number, more: Partial<PartLineItem> = {}): PartLineItem => ({
  part: { part_id, part_display_name: `Part ${part_id}` },
  quantity: 1,
  discount: 0,
  ...more,
});
const ids = (rows: readonly PartLineItem[]) => rows.map(({ part }) => part.part_id);

it("keeps what was chosen through every new list, and the caller's list as it was", () => {
  const input = [row(1, { quantity: 4, discount: 10 }), row(2)];
  const cart = new PickerCart({ already_selected: input, tax_categories: [gst] });
  cart.remove(2);
  cart.add(row(3));
  cart.change(3, { quantity: 2.5 });
  cart.meet([row(9), row(1, { tax_category: gst })]);

  expect(cart.rows()).toEqual([row(1, { quantity: 4, discount: 10, tax_category: gst }), row(3, { quantity: 2.5 })]);
  expect(input).toEqual([row(1, { quantity: 4, discount: 10 }), row(2)]);
});

it('keeps the tax that was chosen by hand when a list brings the one of the item', () => {
  const reduced = { ...gst, tax_category_id: 8, total_value: 5 };
  const cart = new PickerCart({ already_selected: [row(1, { tax_category: reduced }), row(2)], tax_categories: [gst, reduced] });
  cart.meet([row(1, { tax_category: gst }), row(2, { tax_category: gst })]);
  expect(cart.rows().map(({ tax_category }) => tax_category)).toEqual([reduced, gst]);
});

it('chooses items known by their ids once, as soon as a list shows them', () => {
  const cart = new PickerCart({ already_selected: [row(1, { quantity: 2 })], already_selected_ids: [1, 2, 3] });
  cart.meet([row(1), row(2)]);
  expect(ids(cart.rows())).toEqual([1, 2]);
  cart.remove(2);
  cart.meet([row(1), row(2), row(3)]);
  expect(ids(cart.rows())).toEqual([1, 3]);
  expect(cart.rows()[0]!.quantity).toBe(2);
});

it('takes only the first of several rows of one part away', () => {
  const cart = new PickerCart({ already_selected: [row(1, { quantity: 5 }), row(1)] });
  expect(cart.byId().get(1)?.quantity).toBe(5);
  cart.remove(1);
  expect(cart.rows()).toEqual([row(1)]);
});

it('learns the tax category of an item that is newer than the list of the caller, unless that takes none at all', () => {
  const vat = { ...gst, tax_category_id: 8 };
  const cart = new PickerCart<PartLineItem>({ tax_categories: [gst] });
  expect([{ tax_category_id: 7 }, { tax_category_id: 8 }, {}].map((part) => cart.lacksTaxOf(part))).toEqual([false, true, false]);
  cart.learnTaxes([gst, vat]);
  expect(cart.newRow({ tax_category_id: 8 }).tax_category).toBe(vat);
  expect(new PickerCart<PartLineItem>({}).lacksTaxOf({ tax_category_id: 8 })).toBe(false);
});
