import { describe, expect, it } from 'vitest';
import type { PurchaseOrderItem } from '#backend/purchase-orders';
import {
  withVendorPrice,
  chooseTax,
  enteredPrice,
  enterPrice,
  errorIn,
  grossPriceOf,
  itemOf,
  itemWithTaxes,
  lineOf,
  linesOfOrder,
  linesOfRepairOrder,
  netPriceOf,
  oneLess,
  oneMore,
  withSoleTax,
} from './purchase-line';

const tax = (tax_category_id: number, total_value: number) => ({ tax_category_id, tax_name: 'GST', total_value, tax_component_list: [] });
const taxes = [tax(1, 18), tax(2, 5), tax(3, 0)];
const part = (more: Partial<PurchaseOrderItem> = {}) => ({ part_id: 7, part_name: 'Oil filter', ...more });
const taxed = lineOf(part({ purchase_price: 118, purchase_tax_category_id: 1 }), 2, taxes);
const prices = (lines: ReturnType<typeof linesOfOrder>) => lines.map((line) => [netPriceOf(line), grossPriceOf(line)]);

describe('A part that is to be ordered', () => {
  it('costs its last price, or the price without tax that the user types', () => {
    expect(prices([taxed, enterPrice(taxed, '33.33', true), enterPrice(taxed, '', true)])).toEqual([
      [100, 118],
      ['33.33', 39.3294],
      ['', undefined],
    ]);
    const odd = lineOf(part({ purchase_price: 100, purchase_tax_category_id: 1 }), 1, taxes);
    expect(itemWithTaxes(odd, true)).toMatchObject({ purchase_price: 100, purchase_tax_category_id: 1 });
  });

  it('keeps its price with another tax; if the garage is not registered for taxes, the price has to be entered again', () => {
    const untaxed = lineOf(part({ purchase_price: 105 }), 1, taxes);
    expect(
      prices([chooseTax(untaxed, taxes[1]!, true), chooseTax(untaxed, taxes[2]!, true), chooseTax(untaxed, taxes[1]!, false)]),
    ).toEqual([
      [100, 105],
      [105, 105],
      [undefined, undefined],
    ]);
  });

  it('gets the tax of the garage if there is only one', () => {
    const sole = taxes.slice(0, 1);
    const listed = withSoleTax(lineOf(part({ purchase_price: 118 }), 1, sole), sole);
    const typed = withSoleTax(enterPrice(lineOf(part(), 1, sole), 100, false), sole);
    expect(prices([listed, typed])).toEqual([
      [100, 118],
      [100, 118],
    ]);
    // the price of a part without a tax category includes no tax
    expect([listed, typed].map((line) => enteredPrice(line, false))).toEqual([118, 100]);
  });

  it('gets the price of another vendor, or else the usual price, unless the user has typed one', () => {
    const agreed = lineOf(part({ purchase_price: 11, vendor_specific: true }), 1, taxes);
    const typed = withVendorPrice(enterPrice(agreed, '12', false), { agreed: 9, usual: 13 });
    const elsewhere = withVendorPrice(agreed, { usual: 13 });
    const back = withVendorPrice(elsewhere, { agreed: 11, usual: 13 });
    const own = withVendorPrice(lineOf(part({ purchase_price: 13 }), 1, taxes), { agreed: 11 });
    const [stored] = linesOfOrder({ items: [part({ purchase_price: 13, quantity: 1 }) as PurchaseOrderItem] }, taxes).map((line) =>
      withVendorPrice(line, { agreed: 11 }),
    );
    expect([typed, elsewhere, back, own, stored!].map((line) => [line.price, line.part.vendor_specific])).toEqual([
      ['12', false],
      [13, false],
      [11, true],
      [11, true],
      [13, false],
    ]);
  });

  it('is sent without its tax if the order has no taxes, and is not changed by that', () => {
    const before = structuredClone(taxed);
    expect(itemWithTaxes(taxed, false)).toEqual({
      ...part({ quantity: 2, purchase_price: 100, purchase_price_tax: 100 }),
      purchase_tax_category_id: null,
      purchase_price_tax_value: null,
    });
    expect(taxed).toEqual(before);
  });

  it.each([
    [{ quantity: 0 }, 'Quantity should not be empty'],
    [{ quantity: '', tax: undefined }, 'Quantity should not be empty'],
    [{ tax: undefined, price: undefined }, 'Tax % is missing for some of the parts.'],
    [{ price: '' }, 'Purchase price should not be empty'],
    [{ price: 0 }, undefined],
    [{ tax: taxes[2] }, undefined],
  ])('with %j has the error: %s', (changes, message) => {
    expect(errorIn({ ...taxed, ...changes }, true, ['quantity', 'tax', 'price'])).toBe(message);
  });
});

describe('A stored order', () => {
  const item = (purchase_price: number, purchase_tax_category_id?: number): PurchaseOrderItem => ({
    ...part(),
    quantity: 1,
    purchase_price,
    purchase_tax_category_id,
  });

  it('keeps the prices without tax when taxes are switched off and on again', () => {
    const [line] = linesOfOrder({ items: [item(118, 1)] }, taxes);
    expect([true, false, true].map((on) => enteredPrice(line!, on))).toEqual([100, 100, 100]);
    expect([true, false].map((on) => itemWithTaxes(line!, on).purchase_price)).toEqual([118, 100]);
    expect(prices([enterPrice(line!, 200, false)])).toEqual([[200, 236]]);
  });

  it('keeps its lines if only some have a tax', () => {
    const lines = linesOfOrder({ items: [item(118, 1), item(100)] }, taxes, new Map([[7, part({ purchase_tax_category_id: 1 })]]));
    expect(lines.map((line) => errorIn(line, true, ['tax']))).toEqual([undefined, undefined]);
    expect(lines.map((line) => itemWithTaxes(line, true))).toMatchObject([
      { purchase_price: 118, purchase_tax_category_id: 1 },
      { purchase_price: 100, purchase_tax_category_id: null },
    ]);
  });

  it('without taxes suggests those of its parts', () => {
    const lines = linesOfOrder({ items: [item(100)] }, taxes, new Map([[7, part({ purchase_tax_category_id: 1 })]]));
    expect([...prices(lines), enteredPrice(lines[0]!, false)]).toEqual([[100, 118], 100]);
  });

  it('keeps its taxes if it is saved on a page without taxes', () => {
    // on such a page, prices include tax
    const wholeLine = (orderItem: PurchaseOrderItem) => ({ ...linesOfOrder({ items: [orderItem] }, taxes)[0]!, isWhole: true });
    const line = wholeLine(item(118, 1));
    expect(itemOf(enterPrice({ ...line, quantity: '5' }, '120', false))).toEqual({ ...item(120, 1), quantity: 5 });
    expect(itemOf(enterPrice(line, '', false)).purchase_price).toBeNull();
    const priced = wholeLine({ ...item(278.48, 1), purchase_price_tax: 236, purchase_price_tax_value: null });
    expect(itemOf(enterPrice(priced, '320.34', false))).toMatchObject({ purchase_price: 320.34, purchase_price_tax: 271.4746 });
    expect(itemOf({ ...priced, quantity: 2 })).toMatchObject({ purchase_price: 278.48, purchase_price_tax: 236 });
  });
});

it('a purchase for a repair order contains each part once, with its total quantity, and each name and number once', () => {
  const lines = linesOfRepairOrder([
    { part_id: 1, part_name: 'Bulb', part_number: 'H4', quantity: 2 },
    { part_id: 2, part_name: 'Belt', quantity: 1 },
    { part_id: 3, part_name: 'H7 Bulb', part_number: 'H7', quantity: 4 },
    { part_id: 4, part_name: 'Bulb', part_number: 'H4', quantity: 9 },
    { part_id: 2, part_name: 'Belt', quantity: 2 },
  ]);
  expect(lines.map(({ part: { part_name, part_number }, quantity }) => [part_name, part_number, quantity])).toEqual([
    ['Bulb', 'H4', 2],
    ['Belt', undefined, 3],
    ['Bulb', 'H7', 4],
  ]);
});

it('buttons change quantities by one', () => {
  expect([1, 0, '', -2, 0.5].map((quantity) => [oneMore(quantity), oneLess(quantity)])).toEqual([
    [2, 0],
    [1, 0],
    [1, ''],
    [-2, -2],
    [1.5, 0],
  ]);
});
