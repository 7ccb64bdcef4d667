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

it("keeps the selection when a new list is loaded, and does not change the caller's list", () => {
  const input = [row(1, { quantity: 4, discount: 10 }), row(2)];
  const cart = new PickerCart({ already_selected: input, tax_categories: [gst] });
  cart.remove(2);
  cart.add(row(3));
  cart.change(3, { quantity: 2.5 });
  cart.updateFrom([row(9), row(1, { tax_category: gst })]);

  expect(cart.rows()).toEqual([row(1, { quantity: 4, discount: 10, tax_category: gst }), row(3, { quantity: 2.5 })]);
  expect(input).toEqual([row(1, { quantity: 4, discount: 10 }), row(2)]);
});

it('keeps a tax that the user has chosen when a list contains the item with its own tax', () => {
  const reduced = { ...gst, tax_category_id: 8, total_value: 5 };
  const cart = new PickerCart({ already_selected: [row(1, { tax_category: reduced }), row(2)], tax_categories: [gst, reduced] });
  cart.updateFrom([row(1, { tax_category: gst }), row(2, { tax_category: gst })]);
  expect(cart.rows().map(({ tax_category }) => tax_category)).toEqual([reduced, gst]);
});

it('selects items that are given by their ids once, as soon as a list contains them', () => {
  const cart = new PickerCart({ already_selected: [row(1, { quantity: 2 })], already_selected_ids: [1, 2, 3] });
  cart.updateFrom([row(1), row(2)]);
  expect(ids(cart.rows())).toEqual([1, 2]);
  cart.remove(2);
  cart.updateFrom([row(1), row(2), row(3)]);
  expect(ids(cart.rows())).toEqual([1, 3]);
  expect(cart.rows()[0]!.quantity).toBe(2);
});

it('removes only the first of several rows of a part', () => {
  const cart = new PickerCart({ already_selected: [row(1, { quantity: 5 }), row(1)] });
  expect(cart.byId().get(1)?.quantity).toBe(5);
  cart.remove(1);
  expect(cart.rows()).toEqual([row(1)]);
});

it("adds a tax category that the caller's list lacks, unless the caller uses none at all", () => {
  const vat = { ...gst, tax_category_id: 8 };
  const cart = new PickerCart<PartLineItem>({ tax_categories: [gst] });
  expect([{ tax_category_id: 7 }, { tax_category_id: 8 }, {}].map((part) => cart.lacksTaxOf(part))).toEqual([false, true, false]);
  cart.addTaxes([gst, vat]);
  expect(cart.newRow({ tax_category_id: 8 }).tax_category).toBe(vat);
  expect(new PickerCart<PartLineItem>({}).lacksTaxOf({ tax_category_id: 8 })).toBe(false);
});
