import { expect, it } from 'vitest';
import type { PartRecord } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import type { StockPurchase } from '#backend/stock-in';
import { quantityError, returnedItem, returnError, returnLines, returnTotals, typeQuantity } from './vendor-return';

const GST18 = { tax_category_id: 1, tax_name: 'GST', total_value: 18 } as TaxCategory;
const GST28 = { tax_category_id: 2, tax_name: 'GST', total_value: 28 } as TaxCategory;
const filter = { part_id: 7, part_name: 'Oil filter' } as PartRecord;
/** Purchased with 18 % tax, and sold with 28 %. */
const row = { part_id: 7, purchase_price: 118, purchase_tax_category_id: 1, tax_category_id: 2, tax_amount: 180 } as StockPurchase;
const lineOf = (changes: Partial<StockPurchase> = {}, taxes = [GST18, GST28]) =>
  returnLines(
    [
      { ...row, purchase_price: 90 },
      { ...row, ...changes },
    ],
    [{ part_id: 7, total: 10, returned: 4 }],
    [filter],
    taxes,
  )[0]!;

it.each([
  ['with the tax of the purchase', lineOf(), 36, 36],
  ['with the tax rate on the day of the purchase', lineOf({ tax_value: 0 }), 0, 0],
  ['whose tax category no longer exists', lineOf({}, [GST28]), 0, 0],
  ['of a purchase that was billed without tax', lineOf({ tax_amount: 0 }), 36, 0],
])('calculates the refund for two parts %s', (_, line, tax, taxTotal) => {
  const item = returnedItem(line, 2);
  expect(item).toMatchObject({ part_name: 'Oil filter', purchase_quantity: 2, total_amount_return: 236, tax_category_id: 1 });
  expect(item.total_tax).toBeCloseTo(tax);
  expect(returnTotals([{ line, item }])).toEqual({ total_amount: 236, tax_amount: taxTotal });
});

it.each([
  ['6', undefined, undefined],
  ['', undefined, 'One or more of the selected part has returned quantity not defined'],
  ['-1', 'Negative quantity not allowed', 'Negative quantity not allowed'],
  ['7', 'Returned quantity cannot be greater than purchase quantity', "You can't return more than was bought"],
])('with 6 of 10 left to return, the quantity "%s" has the error: %s; and when it is sent: %s', (typed, atOnce, whenSent) => {
  expect(quantityError(lineOf(), typed)).toBe(atOnce);
  expect(returnError(lineOf(), typed)).toBe(whenSent);
});

it('keeps the last valid quantity for the refund', () => {
  const before = typeQuantity(lineOf(), '2');
  expect(typeQuantity(lineOf(), '20', before)).toEqual({ typed: '20', quantity: 2 });
});
