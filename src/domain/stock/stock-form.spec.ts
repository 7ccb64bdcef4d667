/*
 * Checks how what is typed into the stock form turns into a request, mostly by changing one field
 * of a form made from a single stored entry. The cases of corrected stock go through countStock,
 * nextTry and stockRequest in that order, as a save does, with a later state of the entry standing
 * for what others did meanwhile.
 */
import { describe, expect, it } from 'vitest';
import type { PartRecord } from '../../backend/catalogue';
import type { StockHistoryEntry, StockMaster } from '../../backend/stock';
import { countStock, faultIn, netPrice, nextTry, priceText, sellsBelowCost, type StockForm, stockForm, stockRequest } from './stock-form';

/**
 * The price is 100 without 18 % tax, which the price cases rely on. The third decimal of `mrp`
 * would be lost if an untouched price were rounded on its way back.
 */
const part = { part_id: 7, type: 'PART', part_name: 'Brake pads', purchase_price: 118, mrp: 150.125, sku: 'BP' } as PartRecord;
const entry: StockMaster = {
  ...{ stock_master_id: 3, part_id: 7, garage_id: 1, part, active: false },
  ...{ running_stock: 10, alert_threshold: 4, capacity: 20.5, rack_id: 'A1', vendor_id: 5 },
};
/**
 * Types into the field as a user would. Passing an earlier form keeps the stock it has seen and
 * the correction it has sent.
 */
const typeStock = (typed: string, form: StockForm = stockForm(entry)): StockForm => ({ ...form, stock: countStock(form, typed, entry) });

it('sends back what nobody touched, and makes the entry active', () => {
  expect(stockRequest(stockForm(entry), 1, entry)).toMatchObject({
    ...{ running_stock: 10, alert_threshold: 4, capacity: 20.5, rack_id: 'A1', vendor_id: 5, active: true },
    ...{ purchase_price: 118, mrp: 150.125, sku: 'BP' },
  });
});

// Only the least is cut to a whole number, and an emptied field becomes null, not 0.
it.each([
  { min: '7.9', max: '7.5', expected: { alert_threshold: 7, capacity: 7.5 } },
  { min: '', max: '', expected: { alert_threshold: null, capacity: null } },
])('takes "$min" and "$max" for the least and the most', ({ min: alert_threshold, max: capacity, expected }) =>
  expect(stockRequest({ ...stockForm(entry), alert_threshold, capacity }, 1, entry)).toMatchObject(expected),
);

it('forgets the vendor only when somebody clears it', () => {
  const form = stockForm(entry);
  expect(stockRequest({ ...form, vendor: null }, 1, entry).vendor_id).toBeNull();
  // A new part whose vendor was never touched sends undefined, which differs from the null of a
  // cleared one.
  expect(stockRequest({ ...stockForm(), part }, 1).vendor_id).toBeUndefined();
});

describe('corrected stock', () => {
  // The quantity carries no sign, so the direction of a correction is told by `stock_flow` alone.
  const corrected = (quantity: number): StockHistoryEntry => ({
    ...{ date: '2025-12-24T10:00:00', modified_by_type: 'MANUAL', quantity: Math.abs(quantity) },
    stock_flow: quantity < 0 ? 'STOCK_OUT' : 'STOCK_IN',
  });

  it('counts what came and went since it was seen', () => {
    const form = typeStock('12');
    // 12 typed over a seen 10 is a change of +2, so with 7 left by now the request holds 9.
    expect(stockRequest(form, 1, { ...entry, running_stock: 7 }).running_stock).toBe(9);
    // Typing the seen 10 again drops the correction altogether, so the 7 stays.
    expect(stockRequest(typeStock('10', form), 1, { ...entry, running_stock: 7 }).running_stock).toBe(7);
  });

  it.each([
    { what: 'was not stored', movements: [corrected(2)], stored: 10, expected: 12 },
    { what: 'was stored', movements: [corrected(2), corrected(2)], stored: 12, expected: 12 },
    { what: 'was stored, and one was sold since', movements: [corrected(2), corrected(2)], stored: 11, expected: 11 },
  ])('is applied once when the first try $what', ({ movements, stored, expected }) => {
    // One correction of +2 was there before, so the first try remembers a change of 2 and a count
    // of 1.
    const first = nextTry(typeStock('12').stock!, [corrected(2)]);
    // A second +2 in the history proves the first try was stored: the seen stock rises to 12 and
    // the change left is 0. With still one, the change stays 2.
    const second = nextTry(first, movements);
    const latest = { ...entry, running_stock: stored };
    expect(stockRequest({ ...stockForm(entry), stock: second }, 1, latest).running_stock).toBe(expected);
  });

  it('may be typed anew after a first try that was stored', () => {
    const first = nextTry(typeStock('12').stock!, []);
    const again = typeStock('13', { ...stockForm(entry), stock: first });
    // The stored +2 moves the seen stock from 10 to 12, which leaves +1 of the typed 13.
    const form = { ...again, stock: nextTry(again.stock!, [corrected(2)]) };
    expect(stockRequest(form, 1, { ...entry, running_stock: 12 }).running_stock).toBe(13);
  });
});

it.each([
  { typed: '', isFault: true },
  { typed: '-', isFault: true },
  { typed: '0', isFault: false },
  { typed: '-3', isFault: false },
])('takes "$typed" for a stock: $isFault', ({ typed, isFault }) => {
  expect(!!faultIn(typeStock(typed), entry)).toBe(isFault);
  // The missing part is reported before the missing stock.
  expect(faultIn(stockForm())?.field).toBe('part');
});

describe('prices', () => {
  it.each([
    { price: 118, tax: 18, net: 100 },
    { price: 100, tax: 18, net: 84.75 },
    { price: 100, tax: 0, net: 100 },
    { price: undefined, tax: 18, net: undefined },
  ])('$price with $tax % tax are $net without', ({ price, tax, net }) => expect(netPrice(price, tax)).toBe(net));

  it('adds the tax to a typed one, to the cent', () => {
    // 84.75 is what 100 comes to without tax, yet it leads back to 100.01. That is why an
    // untouched price must be sent as stored and not worked out again.
    const form = { ...stockForm(entry), purchase_price: { typed: '84.75', tax: 18 }, mrp: '' };
    expect(stockRequest(form, 1, entry)).toMatchObject({ purchase_price: 100.01, mrp: null });
  });

  // An undefined `mrp` means an untouched field, where the stored price counts; an empty one
  // overrides it. A price equal to the cost is not below it.
  it.each([
    { mrp: '80', stored: 150, isBelow: true },
    { mrp: '', stored: 150, isBelow: true },
    { mrp: undefined, stored: 80, isBelow: true },
    { mrp: undefined, stored: undefined, isBelow: false },
    { mrp: '100', stored: 150, isBelow: false },
  ])('warns of selling for "$mrp" or $stored what costs 100: $isBelow', ({ mrp, stored, isBelow }) => {
    const about = { ...part, mrp: stored };
    expect(priceText(stockForm(), about, 18)).toBe('100');
    expect(sellsBelowCost({ ...stockForm(), mrp }, about, 18)).toBe(isBelow);
  });
});
