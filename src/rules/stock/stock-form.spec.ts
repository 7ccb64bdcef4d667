import { describe, expect, it } from 'vitest';
import type { PartRecord } from '#backend/catalogue';
import type { StockHistoryEntry, StockMaster } from '#backend/stock';
import {
  recountStock,
  countStock,
  errorIn,
  isCorrected,
  remainingCorrection,
  netPrice,
  withSentCorrection,
  priceText,
  sellsBelowCost,
  type StockForm,
  stockForm,
  stockRequest,
} from './stock-form';

const part = { part_id: 7, type: 'PART', part_name: 'Brake pads', purchase_price: 118, mrp: 150.125, sku: 'BP' } as PartRecord;
const entry: StockMaster = {
  stock_master_id: 3,
  part_id: 7,
  garage_id: 1,
  part,
  active: false,
  running_stock: 10,
  alert_threshold: 4,
  capacity: 20.5,
  rack_id: 'A1',
  vendor_id: 5,
};
const typeStock = (typed: string, form: StockForm = stockForm(entry)): StockForm => ({
  ...form,
  stock: countStock(form, typed, { entry, movements: [] }),
});

it('activates the entry, and sends only changed members of its part', () => {
  const stored = { running_stock: 10, alert_threshold: 4, capacity: 20.5, rack_id: 'A1', vendor_id: 5, active: true };
  const details = { part_id: 7, garage_id: 1, type: 'PART' };
  expect(stockRequest(stockForm(entry), 1, entry)).toEqual({ ...details, ...stored });
  expect(stockRequest({ ...stockForm(), part, mrp: '160' }, 1)).toMatchObject({ mrp: 160, purchase_price: undefined });
  // the user has changed the price and then typed the stored one again
  expect(stockRequest({ ...stockForm(), part, mrp: '150.125' }, 1).mrp).toBeUndefined();
});

it.each([
  { min: '7.9', max: '7.5', expected: { alert_threshold: 7, capacity: 7.5 } },
  { min: '', max: '', expected: { alert_threshold: null, capacity: null } },
])('accepts $min as minimum and $max as maximum stock', ({ min: alert_threshold, max: capacity, expected }) =>
  expect(stockRequest({ ...stockForm(entry), alert_threshold, capacity }, 1, entry)).toMatchObject(expected),
);

it('removes the vendor only if the user clears it', () => {
  const form = stockForm(entry);
  expect(stockRequest({ ...form, vendor: null }, 1, entry).vendor_id).toBeNull();
  expect(stockRequest({ ...stockForm(), part }, 1).vendor_id).toBeUndefined();
});

describe('corrected stock', () => {
  const moved = (quantity: number, modified_by_type: StockHistoryEntry['modified_by_type'] = 'MANUAL'): StockHistoryEntry => ({
    date: '2025-12-24T10:00:00',
    modified_by_type,
    quantity: Math.abs(quantity),
    stock_flow: quantity < 0 ? 'STOCK_OUT' : 'STOCK_IN',
  });
  const now = (running_stock: number, ...movements: StockHistoryEntry[]) => ({ entry: { ...entry, running_stock }, movements });
  const stock = typeStock('12').stock!;

  it('includes parts that were sold or delivered since the stock was shown', () => {
    const form = typeStock('12');
    expect(stockRequest(form, 1, { ...entry, running_stock: 7 }).running_stock).toBe(9);
    expect(stockRequest(typeStock('10', form), 1, { ...entry, running_stock: 7 }).running_stock).toBe(7);
  });

  it.each([
    { what: 'nothing happened', stored: now(10), hasConflict: false, expected: 12 },
    { what: 'three were sold', stored: now(7, moved(-3, 'SYSTEM')), hasConflict: false, expected: 9 },
    { what: 'a colleague counted the same', stored: now(12, moved(2)), hasConflict: false, expected: 12 },
    { what: 'a colleague counted less', stored: now(9, moved(-1)), hasConflict: true, expected: 12 },
    { what: 'an audit found less', stored: now(9, moved(-1, 'STOCK_AUDIT')), hasConflict: true, expected: 12 },
  ])('is $expected when $what meanwhile', ({ stored, hasConflict, expected }) => {
    const remaining = remainingCorrection(stock, stored);
    expect(!!remaining && isCorrected(remaining, stored)).toBe(hasConflict);
    const sent = hasConflict ? recountStock(remaining!, stored) : remaining;
    expect(stockRequest({ ...stockForm(entry), stock: sent }, 1, stored.entry).running_stock).toBe(expected);
  });

  it.each([
    { what: 'was not stored', stored: now(10, moved(2)), expected: 12 },
    { what: 'was stored', stored: now(12, moved(2), moved(2)), expected: 12 },
    { what: 'was stored, and one was sold since', stored: now(11, moved(-1, 'SYSTEM'), moved(2), moved(2)), expected: 11 },
    { what: 'was stored, and another number typed', typed: '13', stored: now(12, moved(2), moved(2)), expected: 13 },
  ])('is applied only once if the first request $what', ({ typed = '12', stored, expected }) => {
    const seen = now(10, moved(2));
    const sentStock = withSentCorrection(countStock(stockForm(entry), '12', seen)!, seen);
    const remaining = remainingCorrection({ ...sentStock, typed }, stored);
    expect(!!remaining && isCorrected(remaining, stored)).toBe(false);
    expect(stockRequest({ ...stockForm(entry), stock: remaining }, 1, stored.entry).running_stock).toBe(expected);
  });

  it('is a conflict if a colleague has added the part meanwhile with another stock', () => {
    const first = countStock({ ...stockForm(), part }, '4')!;
    expect(remainingCorrection(first, now(4, moved(4)))).toBeUndefined();
    expect(isCorrected(remainingCorrection(first, now(7))!, now(7))).toBe(true);
  });
});

it.each([
  { typed: '', hasError: true },
  { typed: '-', hasError: true },
  { typed: '0', hasError: false },
  { typed: '-3', hasError: false },
])('has an error if the stock is $typed: $hasError', ({ typed, hasError }) => {
  expect(!!errorIn(typeStock(typed), entry)).toBe(hasError);
  expect(errorIn(stockForm())?.field).toBe('part');
});

describe('prices', () => {
  it.each([
    { price: 118, tax: 18, net: 100 },
    { price: 100, tax: 18, net: 84.75 },
    { price: 100, tax: 0, net: 100 },
    { price: undefined, tax: 18, net: undefined },
  ])('$price including $tax % tax is $net without tax', ({ price, tax, net }) => expect(netPrice(price, tax)).toBe(net));

  it.each([
    { typed: '84.75', stored: 118, expected: 100.01 },
    { typed: '84.75', stored: 100, expected: undefined },
    { typed: '', stored: 100, expected: null },
  ])(
    'adds tax to the typed price $typed, but sends nothing if the stored price of $stored was shown like that',
    ({ typed, stored, expected }) => {
      const form = { ...stockForm(entry), purchase_price: { typed, tax: 18 }, mrp: '' };
      const latest = { ...entry, part: { ...part, purchase_price: stored } };
      expect(stockRequest(form, 1, latest)).toMatchObject({ purchase_price: expected, mrp: null });
    },
  );

  it.each([
    { mrp: '80', stored: 150, isBelow: true },
    { mrp: '', stored: 150, isBelow: true },
    { mrp: undefined, stored: 80, isBelow: true },
    { mrp: undefined, stored: undefined, isBelow: false },
    { mrp: '100', stored: 150, isBelow: false },
  ])('warns if a part that costs 100 is sold for $mrp (stored: $stored): $isBelow', ({ mrp, stored, isBelow }) => {
    const details = { ...part, mrp: stored };
    expect(priceText(stockForm(), details, 18)).toBe('100');
    expect(sellsBelowCost({ ...stockForm(), mrp }, details, 18)).toBe(isBelow);
  });
});
