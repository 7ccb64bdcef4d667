import type { Page } from '@playwright/test';
import type { PartRecord } from '#backend/catalogue';
import type { Page as ListPage } from '#backend/paging';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { GarageVendor } from '#backend/vendors';
import { findOrders } from './support/orders';
import { openWith } from './support/session';
import { chooseFile, dialog, expect, failNext, loseAnswer, openAs, people, press, reload, seen, send, test } from './support/test';

const PICTURE = 'e2e/support/vin-code.png';

async function stored(page: Page): Promise<PurchaseOrder[]> {
  const path = 'oms/purchase_order/v3?garage_id=1&page=0&status=CREATED';
  return (await send<ListPage<PurchaseOrder, 'purchase_order_responses'>>(page, 'GET', path)).purchase_order_responses;
}

/** Changes only the comment. The first attempt to save fails. */
async function changeComment(page: Page, address: string, purchaseOrder: PurchaseOrder): Promise<void> {
  await page.waitForURL('**/dashboard');
  await openWith(page, address, { purchaseOrder });
  await page.getByLabel('Comment').fill('Changed');
  await failNext(page, { method: 'PUT', path: 'oms/purchase_order/:id', status: 500 });
  await press(page, 'Update order');
  await expect(page.locator('ion-toast')).toBeVisible();
  await press(page, 'Update order');
  await page.waitForURL('**/dashboard');
}

test('a purchase order is created only once with the entered price, and can be changed while it waits for approval', async ({
  page,
  pageErrors,
}) => {
  const lines = seen(page, 'app-purchase-line');

  await openAs(page, people.anita, '/tabs/private/create-purchase-order/new');
  const before = await stored(page);
  await press(page, 'Part');
  await expect(page.getByText('Please select vendor to continue')).toBeVisible();
  await press(page, 'Vendor * Select vendor');
  await dialog(page).getByText('Metro Spares').click();
  await press(page, 'Apply');
  await press(page, 'Part');
  await dialog(page).getByRole('checkbox').first().click();
  await dialog(page).getByRole('checkbox').nth(1).click();
  await press(page, 'Select 2 part(s)');
  await expect(lines).toHaveCount(2);

  const first = lines.first();
  await first.getByLabel('Order qty').fill('1');
  await first.getByRole('button', { name: 'One more' }).click();
  await page.getByRole('switch', { name: 'Tax' }).click();
  await first.getByRole('button', { name: 'Tax %' }).click();
  await dialog(page).getByText('18%').click();
  await press(page, 'Apply');
  await first.getByLabel('Purchase price (without tax)').fill('100');
  await expect(first).toContainText('118.00');
  await press(page, 'Create order');
  await expect(page.getByText('Quantity should not be empty')).toBeVisible();
  await lines.nth(1).getByRole('button', { name: 'Remove' }).click();
  await press(page, 'Yes');
  await expect(lines).toHaveCount(1);

  await first.getByRole('button', { name: 'Add photo' }).click();
  await chooseFile(page, 'Load from library', PICTURE);
  await expect(first.locator('img')).toBeVisible();

  // the input is saved after a delay
  await page.getByLabel('Comment').fill('By Monday');
  await reload(page, 'By Monday');
  await expect(first).toContainText('118.00');

  await loseAnswer(page, '**/oms/purchase_order?*');
  await press(page, 'Create order');
  await expect(page.getByRole('button', { name: 'Create order' })).toBeEnabled();
  await press(page, 'Create order');
  await expect(page.getByText('Order created successfully')).toBeVisible();
  pageErrors.splice(0);
  const [order, ...others] = await stored(page);
  expect(others).toHaveLength(before.length);
  expect(order).toMatchObject({ comment: 'By Monday', garage_vendor: { vendor_name: 'Metro Spares' } });
  expect(order!.items).toMatchObject([{ quantity: 2, purchase_price: 118, purchase_price_tax: 100, image_link: expect.any(String) }]);

  await changeComment(page, '/tabs/private/create-purchase-order/edit', order!);
  expect((await stored(page))[0]).toMatchObject({ comment: 'Changed', items: [{ purchase_price: 118, purchase_price_tax: 100 }] });
});

test('parts for a repair order are linked to it, unlinked only after a confirmation, and ordered on the old page', async ({ page }) => {
  const lines = seen(page, 'app-purchase-line');

  await openAs(page, people.anita, '/inventory-purchase-order/new');
  await press(page, 'Repair order Select repair order');
  const row = dialog(page).getByRole('radio').first();
  const number = /#(\d+)/.exec((await row.textContent())!)![1]!;
  const completed = await findOrders(page, 'statuses=COMPLETED');
  await dialog(page).getByRole('searchbox').fill(String(completed[0]!.external_order_id));
  await expect(dialog(page).getByText('No data found')).toBeVisible();
  await dialog(page).getByRole('searchbox').fill(number);
  await expect(dialog(page).getByRole('radio')).toHaveCount(1);
  await row.click();
  await expect(lines.first()).toBeVisible();
  await press(page, `Repair order #${number}`);
  await dialog(page).getByRole('button', { name: 'Close' }).click();
  await press(page, 'No');
  await expect(lines.first()).toBeVisible();

  await press(page, 'Vendor * Select vendor');
  await dialog(page).getByText('Hosur Tyres').click();
  for (const line of await lines.all()) await line.getByLabel('Purchase price').fill('250');
  const sent = page.waitForRequest((request) => request.method() === 'POST' && request.url().includes('/oms/purchase_order'));
  await press(page, 'Create order');
  expect((await sent).postDataJSON()).toMatchObject({
    external_order_id: Number(number),
    items: expect.arrayContaining([expect.objectContaining({ purchase_price: 250 })]),
  });
  await expect(page.getByText('Order created successfully')).toBeVisible();

  const [order] = await stored(page);
  await changeComment(page, '/edit-purchase-order/1', order!);
  expect((await stored(page))[0]).toMatchObject({ comment: 'Changed', items: order!.items });
});

test('when two users change the same purchase order, the changes of both are kept', async ({ page }) => {
  const stock = { garage_id: 1, mrp: 200 };
  await openAs(page, people.anita);
  const vendors = await send<GarageVendor[]>(page, 'GET', 'oms/garage_vendor?garage_id=1');
  const { garage_vendor_id: vendor_id } = vendors.find(({ vendor_name }) => vendor_name === 'Metro Spares')!;
  const horn = await send<PartRecord>(page, 'POST', 'oms/part', { ...stock, part_name: 'Disc horn', purchase_price: 13 });
  const tyre = await send<PartRecord>(page, 'POST', 'oms/part', { ...stock, part_name: 'Spare tyre', purchase_price: 70 });
  const order = (horns: number, tyres: number) => ({
    garage_id: 1,
    vendor_id,
    total_amount: 0,
    items: [
      { part_id: horn.part_id, part_name: 'Disc horn', quantity: horns, purchase_price: 11, vendor_specific: true },
      { part_id: tyre.part_id, part_name: 'Spare tyre', quantity: tyres, purchase_price: 70 },
    ],
  });
  const purchaseOrder = await send<PurchaseOrder>(page, 'POST', 'oms/purchase_order', order(4, 36));
  const changeAsColleague = (horns: number, tyres: number) =>
    send(page, 'PUT', `oms/purchase_order/${purchaseOrder.purchase_order_id}`, order(horns, tyres));
  const first = seen(page, 'app-purchase-line').first();

  await openWith(page, '/tabs/private/create-purchase-order/edit', { purchaseOrder });
  await first.getByLabel('Order qty').fill('40');
  // a price that was agreed with one vendor doesn't apply to another
  await press(page, 'Vendor * Metro Spares');
  await dialog(page).getByText('Hosur Tyres').click();
  await press(page, 'Apply');
  await expect(first.getByLabel('Purchase price')).toHaveValue(/^13(\.00)?$/);
  await changeAsColleague(5, 2);
  await press(page, 'Update order');
  await expect(page.getByText('Saved now: 5 (Disc horn)')).toBeVisible();
  await press(page, 'Cancel');
  await expect(first.getByLabel('Order qty')).toHaveValue('40');
  await changeAsColleague(6, 3);
  await press(page, 'Update order');
  await expect(page.getByText('Saved now: 6 (Disc horn)')).toBeVisible();
  await press(page, 'Keep mine');
  await page.waitForURL('**/dashboard');
  expect((await stored(page))[0]).toMatchObject({
    garage_vendor: { vendor_name: 'Hosur Tyres' },
    items: [{ quantity: 40 }, { quantity: 3 }],
  });
});
