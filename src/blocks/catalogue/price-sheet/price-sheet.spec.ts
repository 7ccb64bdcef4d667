import { expect, it } from 'vitest';
import { singlePageList } from '#shared/paged-list';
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
  const list = singlePageList(() => Promise.resolve(rows));
  await list.reload();
  return { list, sheet: new PriceSheet(list, work) };
}
const prices = (rows: readonly PriceRow[]) => rows.map(({ itemId, price }) => [itemId, price]);

it('saves only items that were just picked and changed prices', async () => {
  const { sheet } = await open([stored(1, 10), stored(2, 20), stored(3, 30)]);
  // one of the picked items already has a price, which the user doesn't change
  sheet.applySelection([...sheet.rows(), picked(4, 40), picked(5)]);
  expect(sheet.rowWithoutPrice()?.itemId).toBe(5);
  sheet.type(sheet.rows()[4]!, '50');
  sheet.type(sheet.rows()[0]!, '11');
  sheet.type(sheet.rows()[1]!, '2');
  sheet.type(sheet.rows()[1]!, '20');
  expect(sheet.rowWithoutPrice()).toBeUndefined();
  expect(prices(sheet.unsaved)).toEqual([
    [4, 40],
    [5, '50'],
    [1, '11'],
  ]);
});

it('discards changed prices, but keeps items that were just picked', async () => {
  const { sheet } = await open([stored(1, 10)]);
  sheet.applySelection([...sheet.rows(), picked(2)]);
  sheet.type(sheet.rows()[0]!, '11');
  sheet.type(sheet.rows()[1]!, '22');
  sheet.revert();
  expect(prices(sheet.rows())).toEqual([
    [1, 10],
    [2, ''],
  ]);
  expect([sheet.isAllOpen(), sheet.hasTyped()]).toEqual([false, false]);
});

it('reverts prices that were typed before the app was updated', async () => {
  // as the browser has stored it
  const work = '{"isAllOpen":true,"unsaved":[{"itemId":2,"name":"Part 2","former":40,"price":"55"}]}';
  const { sheet } = await open([stored(1, 10)], JSON.parse(work) as object);
  sheet.revert();
  expect(prices(sheet.rows())).toEqual([
    [1, 10],
    [2, 40],
  ]);
});

it('keeps the field of a changed price open until it is saved', async () => {
  const { sheet } = await open([stored(1, 10), stored(2, 20)]);
  const openRows = () => sheet.rows().flatMap((row) => (sheet.isOpen(row) ? row.itemId : []));
  sheet.edit(sheet.rows()[0]!);
  sheet.edit(sheet.rows()[1]!);
  expect(openRows()).toEqual([2]);
  sheet.type(sheet.rows()[1]!, '21');
  sheet.edit(sheet.rows()[0]!);
  expect(openRows()).toEqual([1, 2]);
  sheet.markSaved([sheet.rows()[1]!]);
  expect(openRows()).toEqual([]);
});

it('shows unsaved rows below any list, and restores them after a reload', async () => {
  const { sheet } = await open([stored(1, 10)]);
  sheet.applySelection([...sheet.rows(), picked(2)]);
  sheet.type(sheet.rows()[0]!, '11');
  const { sheet: again } = await open([stored(3, 30)], sheet.work());
  expect(prices(again.rows())).toEqual([
    [3, 30],
    [2, ''],
    [1, '11'],
  ]);
  expect(again.isAllOpen()).toBe(true);
});

it('hides rows that the user deselects in the picker, until the list is loaded again', async () => {
  const { list, sheet } = await open([stored(1, 10), stored(2, 20)]);
  sheet.applySelection([picked(2), picked(3)]);
  sheet.applySelection([picked(2)]);
  expect(prices(sheet.rows())).toEqual([[2, 20]]);
  await list.reload();
  expect(prices(sheet.rows())).toEqual([
    [1, 10],
    [2, 20],
  ]);
});
