/*
 * Brings the stock of a part below zero in two ways, by lowering the quantity of a past purchase
 * and by returning goods to the vendor, and expects a question with the resulting stock before
 * either is saved. The part, its purchase and its stock entry are set up through the API in this
 * order, because the later steps need the ids of the earlier ones. Both halves work on the same
 * purchase, so the return can offer just the one part that the correction has left.
 */
import type { PartRecord } from '#backend/catalogue';
import type { StockPurchase } from '#backend/stock-in';
import type { GarageVendor } from '#backend/vendors';
import { openWith } from './support/session';
import { entryOf, stockOf } from './support/stock';
import { dialog, expect, openAs, people, press, send, test } from './support/test';

test('the stock falls below zero only after a confirmation', async ({ page }) => {
  await openAs(page, people.anita);
  const [vendor] = await send<GarageVendor[]>(page, 'GET', 'oms/garage_vendor?garage_id=1');
  const { part_id } = await send<PartRecord>(page, 'POST', 'oms/part', {
    garage_id: 1,
    part_name: 'Tow bar',
    mrp: 150,
    purchase_price: 100,
  });
  const [purchase] = await send<StockPurchase[]>(page, 'POST', 'oms/stock_purchase/v1', {
    garage_id: 1,
    vendor_id: vendor!.garage_vendor_id,
    purchase_date: '2026-03-05T04:50:30',
    payment_amount: 500,
    expenses: [],
    purchase_items: [{ part_id, purchase_quantity: 5, purchase_price: 100, mrp_per_quantity: 150 }],
  });
  const { stock_master_id } = (await entryOf(page, part_id))!;
  const stock = () => stockOf(page, part_id);
  // Overwrites the running stock directly, which spares the test the orders that would otherwise
  // lower it.
  const setStock = (running_stock: number) => send(page, 'PUT', `oms/stock/${stock_master_id}`, { running_stock });
  const question = page.getByRole('alertdialog').filter({ hasText: 'The stock would go below 0' });

  // three of the five parts were sold, and then it turns out that only one had been delivered
  await setStock(2);
  await openWith(page, '/tabs/private/inventory-stock-in', { purchaseOrderId: purchase!.purchase_order_id });
  await press(page, 'Next');
  await page.getByLabel('Qty').fill('1');
  await press(page, 'Next');
  await press(page, 'Save');
  // The correction from 5 to 1 takes 4 parts from a stock of 2, so the question has to name 2 - 4
  // = -2.
  await expect(question).toContainText('Tow bar: -2');
  await press(page, 'Cancel');
  expect(await stock()).toBe(2);
  await press(page, 'Save');
  await press(page, 'Continue anyway');
  await press(page, 'Agree');
  await expect(page.getByText('Stock-in saved')).toBeVisible();
  expect(await stock()).toBe(-2);

  // Starting from 0, the return of one part gives -1, whatever the first half has left behind.
  await setStock(0);
  await openWith(page, '/vendor-part-return', { purchase_order_id: purchase!.purchase_order_id, screen: true });
  await press(page, 'Select parts to refund');
  await dialog(page).getByText('Tow bar (1)').click();
  await press(page, 'Choose');
  await page.getByRole('textbox', { name: 'Return qty' }).fill('1');
  await press(page, 'Return');
  await expect(question).toContainText('Tow bar: -1');
  await press(page, 'Continue anyway');
  await page.waitForURL('**/inventory/**');
  expect(await stock()).toBe(-1);
});
