import type { Page } from '@playwright/test';
import type { ExpenseEntry } from '#backend/ledgers';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { StockPurchase } from '#backend/stock-in';
import { openWith } from './support/session';
import { stockOf } from './support/stock';
import { addFirst, dialog, expect, failNext, field, openAs, press, seen, send, test, waitForDraft } from './support/test';

const rowsOf = async (page: Page, id: number) =>
  (await send<{ stock_purchases: StockPurchase[] }>(page, 'GET', `oms/stock_purchase/${id}`)).stock_purchases;

async function chooseParts(page: Page) {
  await seen(page, '.vm-pick').getByText('Select vendor').click();
  await dialog(page).getByRole('radio').first().click();
  await press(page, 'Apply');
  await addFirst(page, 'Add part');
}

async function saveDelivery(page: Page) {
  await press(page, 'Save');
  await press(page, 'Agree');
  await expect(page.getByText('Stock-in saved')).toBeVisible();
}

test('a delivery can be corrected from the history until some of its parts were returned to the vendor', async ({ page }) => {
  await openAs(page, undefined, '/tabs/private/stokin-list');
  const [order] = (
    await send<{ purchase_order_responses: PurchaseOrder[] }>(page, 'GET', 'oms/purchase_order/v3?garage_id=1&page=0&statuses=COMPLETED')
  ).purchase_order_responses;
  const { purchase_order_id: id, vendor_id } = order!;
  const [first, ...others] = await rowsOf(page, id);
  const { part_id, purchase_quantity, purchase_price } = first!;
  const stock = await stockOf(page, part_id);
  const paidAmounts = async () =>
    (await send<{ expenses: ExpenseEntry[] }>(page, 'GET', `oms/expense/v3?garage_id=1&purchase_order_id=${id}`)).expenses.map(
      ({ paid_amount }) => paid_amount,
    );
  const paid = await paidAmounts();
  const loadPart = async () => (await send<object[]>(page, 'GET', `oms/part/all?garage_id=1&part_ids=${part_id}`))[0];
  const prices = { mrp: 9480, purchase_price: 9350 };
  await send(page, 'PUT', `oms/part/${part_id}`, prices);

  await press(page, `#${id}`);
  await expect(seen(page, '.vm-table tbody tr')).toHaveCount(1 + others.length);
  await press(page, 'Edit stock');
  await press(page, 'Next');
  await field(page, 'Qty').fill(String(purchase_quantity + 2));
  await press(page, 'Next');
  await saveDelivery(page);
  await expect(page).toHaveURL(/stokin-list/);
  const [corrected, ...untouched] = await rowsOf(page, id);
  expect(corrected).toMatchObject({ purchase_quantity: purchase_quantity + 2, purchase_price });
  const costs = (rows: StockPurchase[]) => rows.map((row) => [row.part_id, row.purchase_quantity, row.purchase_price]);
  expect(costs(untouched)).toEqual(costs(others));
  expect(await loadPart()).toMatchObject(prices);
  expect(await stockOf(page, part_id)).toBe(stock + 2);
  expect(await paidAmounts()).toEqual(paid);

  await press(page, 'Back');
  await expect(page).toHaveURL(/private\/inventory/);
  await page.goto('/tabs/private/stokin-list');
  await press(page, `#${id}`);
  const item = { part_id, part_name: '', purchase_price, purchase_quantity: 1, total_amount_return: purchase_price, total_tax: 0 };
  const [expense] = (await send<{ expenses: ExpenseEntry[] }>(page, 'GET', `oms/expense/v3?garage_id=1&purchase_order_id=${id}`)).expenses;
  await send(page, 'POST', 'oms/vendor_credit_note', {
    garage_id: 1,
    purchase_order_id: id,
    vendor_id,
    expense_id: expense!.expense_id,
    total_amount: purchase_price,
    tax_amount: 0,
    items: [item],
  });
  await failNext(page, { method: 'GET', path: 'oms/vendor_credit_note', status: 500 });
  await press(page, 'Edit stock');
  await expect(page.getByText('Something went wrong')).toBeVisible();
  await press(page, 'Edit stock');
  await expect(page.getByText('A vendor memo already exists for this part')).toBeVisible();
  await expect(page).toHaveURL(/stock-purchase-history/);
});

test('the old stock-in form subtracts the discount, and finds an invoice that was entered before', async ({ page }) => {
  test.slow();
  const enter = async (price: string) => {
    await chooseParts(page);
    await field(page, 'Vendor invoice number').fill('A & 7/2');
    await field(page, 'P.P (₹)').fill(price);
    await field(page, 'Selling price (₹)').fill('300');
  };
  await openAs(page, undefined, '/inventory-stock-in');
  await enter('150');
  await page.getByRole('switch', { name: 'Discount' }).first().click();
  await field(page, 'P.P w/o disc (₹)').fill('200');
  await field(page, 'Discount (%)').fill('10');
  await press(page, 'Expense');
  await dialog(page).getByRole('radio').first().click();
  await field(page, 'Amount (₹)').fill('20');
  await expect(seen(page, '.vm-total')).toContainText('200.00');
  // phones unload the page while the camera is open
  await waitForDraft(page, '"amount":"20"');
  await page.reload();
  await expect(seen(page, '.vm-total')).toContainText('200.00');
  await saveDelivery(page);

  await page.goto('/inventory-stock-in');
  await enter('1');
  await press(page, 'Save');
  await press(page, 'Edit existing stock-in');
  await expect(field(page, 'P.P (₹)')).toHaveValue('180.00');
  await field(page, 'New stock').fill('3');
  await expect(seen(page, '.vm-total')).toContainText('560.00');
  await saveDelivery(page);
  await expect(page).toHaveURL(/stokin-list|finance/);
  const rows = await send<StockPurchase[]>(page, 'GET', 'oms/stock_purchase/v2?garage_id=1&payment_reference_number=A%20%26%207%2F2');
  expect(rows).toMatchObject([{ purchase_quantity: 3, purchase_price: 180, payment_amount: 560 }]);
});

test("a foreign invoice is converted at the owner's exchange rate, of which each currency has only one", async ({ page }) => {
  const addRate = async (value: string) => {
    await press(page, 'Add');
    await field(page, 'Exchange rate').fill(value);
    await press(page, 'Save');
    await expect(page.getByText('Please select currency')).toBeVisible();
    await seen(page, '.vm-pick').getByText('Currency').click();
    await page.getByRole('radio', { name: 'US Dollar' }).click();
    await press(page, 'Apply');
    await press(page, 'Save');
  };
  await openAs(page, undefined, '/exchange-master');
  await addRate('3.75');
  await expect(page.getByText('1 USD = 0.267 INR | 1 INR = 3.75 USD')).toBeVisible();
  await addRate('4');
  await expect(page.getByText('This currency already has an exchange rate')).toBeVisible();

  await openWith(page, '/inventory-stock-in', {});
  await chooseParts(page);
  await page.getByRole('switch', { name: 'Stock in with currency conversion' }).first().click();
  await dialog(page).getByRole('radio', { name: 'US Dollar' }).click();
  await press(page, 'Select currency');
  await field(page, 'P.P ($)').fill('75');
  await expect(field(page, 'P.P (₹)')).toHaveValue('20.00');
  await press(page, 'Save');
  await press(page, 'Agree');
  await expect(page).toHaveURL(/exchange-master/);
  const [order] = (await send<{ purchase_order_responses: PurchaseOrder[] }>(page, 'GET', 'oms/purchase_order/v3?garage_id=1&page=0'))
    .purchase_order_responses;
  expect(order).toMatchObject({ currency: '$', conversion_rate: 3.75 });
});
