import type { Page } from '@playwright/test';
import type { ExpenseEntry } from '#backend/ledgers';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { GarageVendor, VendorCreditNote } from '#backend/vendors';
import { openWith } from './support/session';
import { stockOf, taxOf } from './support/stock';
import { dialog, expect, failNext, loseAnswer, openAs, people, press, reload, seen, send, test } from './support/test';

const LIST = '/tabs/private/purchase-order-approval';

/** Returns a function that creates an order for ten units of a new part, at 118 each including 18 % tax. */
async function prepareOrder(page: Page, vendor_id: number) {
  const { part_id } = await send<{ part_id: number }>(page, 'POST', 'oms/part', { part_name: 'Cabin filter', mrp: 177, garage_id: 1 });
  const purchase_tax_category_id = await taxOf(page, 18);
  const price = { purchase_price: 118, purchase_price_tax: 100, purchase_price_tax_value: 18, purchase_tax_category_id };
  const items = [{ part_id, part_name: 'Cabin filter', quantity: 10, mrp: 177, ...price }];
  return () => send<PurchaseOrder>(page, 'POST', 'oms/purchase_order', { garage_id: 1, vendor_id, total_amount: 0, items });
}

test('purchase orders are approved, rejected and deleted, each only once and by one user', async ({ page }) => {
  await openAs(page, people.anita);
  const [vendor] = await send<GarageVendor[]>(page, 'GET', 'oms/garage_vendor?garage_id=1');
  const createOrder = await prepareOrder(page, vendor!.garage_vendor_id);
  const [approved, rejected, rejectedMeanwhile, deleted] = [
    await createOrder(),
    await createOrder(),
    await createOrder(),
    await createOrder(),
  ];
  const row = ({ purchase_order_id: id }: PurchaseOrder) => page.getByRole('button', { name: `#${id}` }).filter({ visible: true });
  const answer = (name: string) => page.locator('ion-alert').getByRole('button', { name }).dblclick();
  await page.goto(LIST);

  await row(approved).click();
  await failNext(page, { method: 'PUT', path: 'oms/purchase_order/status/:id', status: 500 });
  await press(page, 'Approve');
  await answer('Confirm');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await press(page, 'Approve');
  await answer('Confirm');
  await expect(row(approved)).toHaveCount(0);

  await row(rejected).click();
  await press(page, 'Reject');
  await page.getByLabel('Comment').fill('too dear');
  await press(page, 'Reject');
  await answer('Confirm');
  await expect(row(rejected)).toHaveCount(0);

  // a colleague rejects the order first
  await row(rejectedMeanwhile).click();
  await send(page, 'PUT', `oms/purchase_order/status/${rejectedMeanwhile.purchase_order_id}`, { status: 'REJECTED' });
  await press(page, 'Approve');
  await answer('Confirm');
  await expect(page.getByText('This purchase order has already been rejected')).toBeVisible();
  await expect(row(rejectedMeanwhile)).toHaveCount(0);

  const card = page.locator('.vm-card, tr').filter({ has: row(deleted) });
  await card.getByRole('button', { name: 'Options' }).click();
  await page.locator('ion-action-sheet').getByRole('button', { name: 'Delete' }).click();
  await answer('YES');
  await expect(page.getByText('Purchase order deleted successfully')).toBeVisible();
  await expect(row(deleted)).toHaveCount(0);

  await page.getByText('Rejected', { exact: true }).click();
  await row(rejected).click();
  await expect(page.getByText('Rejected comment: too dear')).toBeVisible();
  await page.getByText('Approved', { exact: true }).click();
  await page.getByPlaceholder('Search by PO number').fill(approved.purchase_reference_number!);
  await expect(page.getByRole('button', { name: '#' }).filter({ visible: true })).toHaveCount(1);
  await page.getByPlaceholder('Search by PO number').fill(String(approved.purchase_order_id));
  await expect(page.getByRole('button', { name: '#' }).filter({ visible: true })).toHaveCount(1);
  await row(approved).click();
  await expect(page.getByRole('button', { name: 'Stock in' })).toBeVisible();
});

test('in the old list, purchase orders are approved in a dialog, but not by users who only manage the stock', async ({ page }) => {
  await openAs(page, people.anita);
  const [vendor] = await send<GarageVendor[]>(page, 'GET', 'oms/garage_vendor?garage_id=1');
  const order = await (await prepareOrder(page, vendor!.garage_vendor_id))();
  const row = page.getByRole('button', { name: `#${order.purchase_order_id}` });

  await openAs(page, people.farida, LIST);
  await row.click();
  await expect(page.getByText('Cabin filter')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Approve' })).toHaveCount(0);

  await openAs(page, people.anita, '/purchase-order-approval');
  await row.click();
  // a colleague increases the quantity while the approver reads the order
  const { vendor_id, items } = order;
  const changes = { garage_id: 1, vendor_id, total_amount: 0, items: [{ ...items[0]!, quantity: 500 }] };
  await send(page, 'PUT', `oms/purchase_order/${order.purchase_order_id}`, changes);
  await press(page, 'Approve');
  await expect(page.getByText('A colleague has changed this')).toBeVisible();
  await expect(dialog(page)).toContainText('500');
  await press(page, 'Reject');
  await page.getByLabel('Comment').fill('too dear');
  await press(page, 'Close');
  await row.click();
  await press(page, 'Reject');
  await expect(page.getByLabel('Comment')).toHaveValue('too dear');
  await press(page, 'Reject');
  await page.locator('ion-alert').getByRole('button', { name: 'OK' }).dblclick();
  await expect(row).toHaveCount(0);
  await page.getByText('Rejected', { exact: true }).click();
  await expect(row).toBeVisible();
});

test('an approved purchase order is added to the stock only once, even if two users receive it', async ({ page }) => {
  await openAs(page, people.anita);
  const [vendor] = await send<GarageVendor[]>(page, 'GET', 'oms/garage_vendor?garage_id=1');
  const order = await (await prepareOrder(page, vendor!.garage_vendor_id))();
  const { purchase_order_id: id, items } = order;
  await send(page, 'PUT', `oms/purchase_order/status/${id}`, { status: 'APPROVED' });
  const receive = async () => {
    await press(page, 'Next');
    await expect(page.getByLabel('Qty')).toHaveValue('10');
    await press(page, 'Next');
    await expect(page.locator('app-review-step')).toContainText('1,180.00');
    await press(page, 'Save');
    await press(page, 'Agree');
  };

  await page.goto(LIST);
  await page.getByText('Approved', { exact: true }).click();
  await page.getByRole('button', { name: `#${id}` }).click();
  await press(page, 'Stock in');
  await receive();
  await page.waitForURL('**/inventory/**');
  // another user still has the page open on which the order isn't received yet
  await openWith(page, '/tabs/private/inventory-stock-in', { purchaseOrder: { ...order, status: 'APPROVED' } });
  await receive();
  await expect(page.getByText('This purchase order has already been stocked in')).toBeVisible();
  expect(await stockOf(page, items[0]!.part_id)).toBe(10);
});

test('delivered parts are returned to the vendor at their purchase price including tax', async ({ page, pageErrors }) => {
  await openAs(page, people.anita);
  const vendors = () => send<GarageVendor[]>(page, 'GET', 'oms/garage_vendor?garage_id=1');
  const { garage_vendor_id: vendor_id, credit_amount: owed = 0 } = (await vendors())[0]!;
  const order = await (await prepareOrder(page, vendor_id))();
  const { purchase_order_id, items } = order;
  const { part_id, part_name, purchase_price, purchase_tax_category_id } = items[0]!;
  const details = { garage_id: 1, vendor_id, purchase_order_id };
  await send(page, 'PUT', `oms/purchase_order/status/${purchase_order_id}`, { status: 'APPROVED' });
  await send(page, 'POST', 'oms/stock_purchase/v1', {
    ...details,
    purchase_date: '2026-12-24T08:00:00',
    expenses: [{ expense_head: 'FREIGHT', amount: 50 }],
    payment_amount: 1230,
    tax_amount: 180,
    purchase_items: [{ part_id, purchase_quantity: 10, purchase_price, purchase_tax_category_id, tax_value: 18, mrp_per_quantity: 177 }],
  });
  const sendBack = { ...details, total_amount: 472, items: [{ part_id, part_name, purchase_quantity: 4 }] };
  await send(page, 'POST', 'oms/vendor_credit_note', sendBack);

  await openWith(page, '/tabs/private/stock-purchase-history', { purchaseOrderData: order });
  await press(page, 'Vendor memo');
  const notes = seen(page, 'app-credit-notes').getByRole('button', { name: 'VM-' });
  await expect(notes).toHaveCount(1);
  await press(page, 'Create vendor memo');
  await press(page, 'Select parts to refund');
  await dialog(page).getByText('Cabin filter (6)').click();
  await press(page, 'Choose');
  await press(page, 'Return');
  await expect(page.getByText('One or more of the selected part has returned quantity not defined')).toBeVisible();
  const quantity = page.getByRole('textbox', { name: 'Return qty' });
  await quantity.fill('7');
  await quantity.blur();
  await expect(page.getByText('Returned quantity cannot be greater than purchase quantity')).toBeVisible();
  await quantity.fill('3');
  await reload(page, '"typed":"3"');
  await expect(seen(page, 'ion-footer')).toContainText('354.00');

  // a colleague has returned more parts meanwhile
  await send(page, 'POST', 'oms/vendor_credit_note', sendBack);
  await press(page, 'Return');
  await expect(page.getByText("You can't return more of Cabin filter than you bought")).toBeVisible();
  await quantity.fill('2');
  await expect(page.locator('ion-card', { has: quantity })).toContainText(/200\.00.*36\.00.*236\.00/s);
  // all remaining parts were returned, but the response was lost
  await loseAnswer(page, '**/oms/vendor_credit_note');
  await press(page, 'Return');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await quantity.fill('1');
  await press(page, 'Return');
  await expect(page.getByText('Your first attempt was saved after all')).toBeVisible();
  await press(page, 'Cancel');
  await expect(quantity).toHaveValue('1');
  await quantity.fill('2');
  await page.getByRole('button', { name: 'Return', exact: true }).dblclick();
  await page.waitForURL('**/inventory/**');
  expect(await stockOf(page, part_id)).toBe(0);
  expect((await vendors()).find(({ garage_vendor_id }) => garage_vendor_id === vendor_id)!.credit_amount).toBe(owed + 2 * 472 + 236);
  // the vendor memo belongs to the expense for the parts, not to the one for freight
  const ofOrder = `garage_id=1&purchase_order_id=${purchase_order_id}`;
  const { content } = await send<{ content: VendorCreditNote[] }>(page, 'GET', `oms/vendor_credit_note?${ofOrder}`);
  const { expenses } = await send<{ expenses: ExpenseEntry[] }>(page, 'GET', `oms/expense/v3?${ofOrder}`);
  expect(expenses.find(({ expense_id }) => expense_id === content[0]!.expense_id)).toMatchObject({ expense_head: 'PART PURCHASE' });

  await openWith(page, '/vendor-refund-history', { vendor_id });
  await notes.first().click();
  await expect(seen(page, 'ion-footer')).toContainText(/36\.00.*236\.00/s);
});
