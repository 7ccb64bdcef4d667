import { expect, it } from 'vitest';
import { wholeList } from '#shared/paged-list';
import { type PriceRow, PriceSheet } from './price-sheet';

const stored = (itemId: number, price: number): PriceRow => ({
  itemId,
  name: `Part ${itemId}`,
  priceId: 100 + itemId,
  former: price,
  price,
});
const picked = (itemId: number, price: number | '' = ''): PriceRow => ({ itemId, name: `Part ${itemId}`, former: price, price });

async function open(rows: PriceRow[], work?: ConstructorParameters<typeof PriceSheet>[1]) {
  const list = wholeList(() => Promise.resolve(rows));
  await list.reload();
  return { list, sheet: new PriceSheet(list, work) };
}
const prices = (rows: readonly PriceRow[]) => rows.map(({ itemId, price }) => [itemId, price]);

it('saves what was picked and what was changed, and nothing else', async () => {
  const { sheet } = await open([stored(1, 10), stored(2, 20), stored(3, 30)]);
  // one of the picked items comes with a price that nobody touches
  sheet.take([...sheet.rows(), picked(4, 40), picked(5)]);
  expect(sheet.priceless()?.itemId).toBe(5);
  sheet.type(sheet.rows()[4]!, '50');
  sheet.type(sheet.rows()[0]!, '11');
  sheet.type(sheet.rows()[1]!, '2');
  sheet.type(sheet.rows()[1]!, '20');
  expect(sheet.priceless()).toBeUndefined();
  expect(prices(sheet.unsaved)).toEqual([
    [4, 40],
    [5, '50'],
    [1, '11'],
  ]);
});

it('forgets prices that were given up, but not what was picked', async () => {
  const { sheet } = await open([stored(1, 10)]);
  sheet.take([...sheet.rows(), picked(2)]);
  sheet.type(sheet.rows()[0]!, '11');
  sheet.type(sheet.rows()[1]!, '22');
  sheet.revert();
  expect(prices(sheet.rows())).toEqual([
    [1, 10],
    [2, ''],
  ]);
  expect([sheet.isAllOpen(), sheet.hasTyped()]).toEqual([false, false]);
});

it('never shows a price that is not stored as if it were', async () => {
  const { sheet } = await open([stored(1, 10), stored(2, 20)]);
  const openRows = () => sheet.rows().flatMap((row) => (sheet.isOpen(row) ? row.itemId : []));
  sheet.edit(sheet.rows()[0]!);
  sheet.edit(sheet.rows()[1]!);
  expect(openRows()).toEqual([2]);
  sheet.type(sheet.rows()[1]!, '21');
  sheet.edit(sheet.rows()[0]!);
  expect(openRows()).toEqual([1, 2]);
  sheet.settle([sheet.rows()[1]!]);
  expect(openRows()).toEqual([]);
});

it('keeps what is not stored in sight under another list, and takes it up after a reload', async () => {
  const { sheet } = await open([stored(1, 10)]);
  sheet.take([...sheet.rows(), picked(2)]);
  sheet.type(sheet.rows()[0]!, '11');
  const { sheet: again } = await open([stored(3, 30)], sheet.work());
  expect(prices(again.rows())).toEqual([
    [3, 30],
    [2, ''],
    [1, '11'],
  ]);
  expect(again.isAllOpen()).toBe(true);
});

it('takes off the screen what is no longer chosen in the picker', async () => {
  const { list, sheet } = await open([stored(1, 10), stored(2, 20)]);
  sheet.take([picked(2), picked(3)]);
  sheet.take([picked(2)]);
  expect(prices(sheet.rows())).toEqual([[2, 20]]);
  await list.reload();
  expect(prices(sheet.rows())).toEqual([
    [1, 10],
    [2, 20],
  ]);
});
