import type { Page } from '@playwright/test';
import type { ExpenseEntry } from '#backend/ledgers';
import type { StockPurchase } from '#backend/stock-in';
import type { GarageVendor, VendorPrice } from '#backend/vendors';
import {
  answer,
  dialog,
  expect,
  failNext,
  loseAnswer,
  openAs,
  people,
  press,
  reload,
  says,
  searchField,
  seen,
  send,
  test,
} from './support/test';
import { sendPartsBack } from './support/vendor-credit';

async function createVendor(page: Page, vendor_name: string): Promise<number> {
  const { garage_vendor_id } = await send<GarageVendor>(page, 'POST', 'oms/garage_vendor', { garage_id: 1, vendor_name });
  return garage_vendor_id;
}

const unpaid = async (page: Page, id: number) =>
  (await send<{ expenses: ExpenseEntry[] }>(page, 'GET', `oms/expense/v2?garage_id=1&vendor_ids=${id}&expense_status=CREDIT`)).expenses;

test('the amount due to a vendor is the same on all pages, and payments settle the oldest purchases first', async ({
  page,
  pageErrors,
}) => {
  test.slow();
  await openAs(page, people.anita, '/tabs/menu-screen');
  await page.getByText('Vendors', { exact: true }).click();
  await press(page, 'Add vendor');
  await press(page, 'Save vendor');
  await says(page, 'Vendor name is required');
  await page.getByLabel('Vendor name *').fill('  Acme & Sons ');
  await reload(page, 'Acme & Sons');
  await expect(page.getByLabel('Vendor name *')).toHaveValue('  Acme & Sons ');
  await failNext(page, { method: 'POST', path: 'oms/garage_vendor', status: 500 });
  await press(page, 'Save vendor');
  await says(page, 'Something went wrong');
  await page.getByRole('button', { name: 'Save vendor' }).dblclick();
  await says(page, 'Vendor created successfully');
  await page.getByRole('searchbox').fill('acme & s');
  const acme = page.getByRole('button', { name: 'Acme & Sons', exact: true });
  await expect(acme).toHaveCount(1);

  const { garage_vendors } = await send<{ garage_vendors: GarageVendor[] }>(
    page,
    'GET',
    'oms/garage_vendor/v2?garage_id=1&vendor_name=Acme',
  );
  const { garage_vendor_id, vendor_name } = garage_vendors[0]!;
  expect(vendor_name).toBe('Acme & Sons');
  const purchase = { garage_id: 1, garage_vendor_id, expense_head: 'PART PURCHASE', expense_date: '2026-01-01T00:00:00' };
  const invoices = [
    { amount: 100, reference_id: 'INV-100' },
    // a stock-in stores the invoice number in this member
    { amount: 200, reference_number: 'INV-200' },
    { amount: 300, reference_id: 'INV-300' },
  ];
  for (const invoice of invoices) await send(page, 'POST', 'oms/expense', { ...purchase, ...invoice });
  await acme.click();
  const due = seen(page, 'ion-segment-button[value=DUE]');
  await expect(due).toContainText('600.00');

  await press(page, 'Clear due');
  const settlement = page.getByLabel('Settlement amount');
  const paymentTotal = seen(page, 'ion-footer .vm-total');
  await settlement.fill('700');
  await settlement.blur();
  await says(page, 'Paid amount cannot be greater than due amount');
  await expect(paymentTotal).toContainText('0.00');
  await settlement.fill('');
  await press(page, 'Clear due');
  await says(page, 'Please enter an amount to pay');
  await settlement.fill('250');
  const rows = seen(page, 'ion-card > .vm-item');
  for (const [index, left] of ['300.00', '50.00'].entries()) await expect(rows.nth(index).locator('.vm-due')).toContainText(left);
  await expect(rows.nth(2).getByLabel('Paying now')).toHaveValue('100.00');
  // the phone unloads the page while the user is in a banking app
  await reload(page, '"250"');
  await expect(settlement).toHaveValue('250.00');
  // a colleague pays the oldest purchase meanwhile
  const [oldest] = (await unpaid(page, garage_vendor_id)).slice(-1);
  await send(page, 'PUT', 'oms/expense/all', [{ ...oldest, paid_amount: 60, payment_mode: 'CASH' }]);
  await press(page, 'Clear due');
  await answer(page, 'Clear due');
  await says(page, 'A colleague has changed this.');
  await expect(settlement).toHaveValue('250.00');
  await expect(seen(page, '.vm-cell').filter({ hasText: 'Total due' })).toContainText('540.00');
  // the payment is stored, but the response is lost. After a reload, the app asks whether the same amount is another payment
  await loseAnswer(page, '**/oms/expense/all');
  await settlement.fill('90');
  const clear = async () => {
    await press(page, 'Clear due');
    await answer(page, 'Clear due');
  };
  await clear();
  await says(page, 'Check your internet connection');
  pageErrors.splice(0);
  await reload(page, '"90"');
  await expect(settlement).toHaveValue('90.00');
  await clear();
  await says(page, 'Your first attempt was saved after all');
  await answer(page, 'Cancel');
  await expect(settlement).toHaveValue('90.00');
  await settlement.fill('100');
  await clear();
  await says(page, 'Your first attempt was saved after all');
  await loseAnswer(page, '**/oms/expense/all');
  await answer(page, 'Save as another');
  await says(page, 'Check your internet connection');
  pageErrors.splice(0);
  // the due amount is updated, and the input stays
  await settlement.fill('400');
  await clear();
  await says(page, 'Your first attempt was saved after all');
  await answer(page, 'Cancel');
  await expect(seen(page, '.vm-cell').filter({ hasText: 'Total due' })).toContainText('350.00');
  await expect(settlement).toHaveValue('400.00');
  await settlement.fill('100');
  await clear();
  await says(page, 'Vendor dues are cleared, expenses are updated');
  await expect(due).toContainText('350.00');

  await page.goto('/vendor-due-amount');
  await expect(seen(page, 'ion-card').filter({ hasText: vendor_name })).toContainText('350.00');
  await page.getByRole('button', { name: vendor_name }).click();
  await page.getByRole('button', { name: 'INV-200' }).click();
  await press(page, 'Options');
  await press(page, 'Return payment');
  const returned = page.getByLabel('Return amount');
  await returned.fill('150.01');
  await press(page, 'Submit');
  await says(page, 'Return amount cannot be greater than paid amount');
  await returned.fill('40');
  await loseAnswer(page, '**/oms/outgoing_payment/v2');
  await press(page, 'Submit');
  await says(page, 'Check your internet connection');
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Submit' }).dblclick();
  await expect(page).toHaveURL(/tabs\/finance/);
  await page.goto('/vendor-due-amount');
  await expect(seen(page, 'ion-card').filter({ hasText: vendor_name })).toContainText('390.00');

  // the vendor also owes the garage money
  await sendPartsBack(page, garage_vendor_id, 40);
  const card = seen(page, 'ion-card').filter({ hasText: vendor_name });
  const open = () => card.getByRole('button', { name: 'Clear dues' }).click();
  await open();
  await page.getByRole('checkbox', { name: "Use the vendor's credit" }).check();
  await expect(settlement).toHaveValue('40.00');
  await settlement.fill('41');
  await press(page, 'Clear due');
  await says(page, "The vendor's credit is lower than this amount");
  await settlement.fill('40');
  await clear();
  await expect(card).toContainText('350.00');
  await open();
  await expect(settlement).toHaveValue('350.00');
  await expect(page.getByRole('checkbox', { name: "Use the vendor's credit" })).toHaveCount(0);
});

test('an overpaid delivery is shown at its vendor, and the money is returned to where it was paid from', async ({ page }) => {
  await openAs(page, people.anita, '/my-vendors');
  const id = await createVendor(page, 'Star Parts');
  await sendPartsBack(page, id, 40);
  const { part_id } = await send<{ part_id: number }>(page, 'POST', 'oms/part', { garage_id: 1, part_name: 'Rim', type: 'SPARE' });
  const delivery = (purchase_quantity: number, more: object = {}) => ({
    garage_id: 1,
    vendor_id: id,
    purchase_date: '2026-01-06T10:00:00',
    purchase_items: [{ part_id, purchase_quantity, purchase_price: 100, ...more }],
    expenses: [],
    payment_amount: 100 * purchase_quantity,
    tax_amount: 0,
  });
  const [row] = await send<StockPurchase[]>(page, 'POST', 'oms/stock_purchase/v1', delivery(3));
  const [{ expense_id } = {}] = await unpaid(page, id);
  await send(page, 'POST', 'oms/outgoing_payment/v2', [
    { expense_id, amount: 260, payment_channel: 'CASH', transaction_date: '2026-01-07T10:00:00' },
    { expense_id, amount: 40, payment_channel: 'CREDIT_POINT', transaction_date: '2026-01-08T10:00:00' },
  ]);
  const { purchase_order_id, stock_purchase_id } = row!;
  await send(page, 'PUT', 'oms/stock_purchase/v1', { ...delivery(2, { stock_purchase_id }), purchase_order_id });
  const rent = { garage_id: 1, garage_vendor_id: id, expense_head: 'RENT', expense_date: '2026-01-05T10:00:00', payment_mode: 'CASH' };
  await send(page, 'POST', 'oms/expense', { ...rent, amount: 500, paid_amount: 200 });

  await page.reload();
  await page.getByRole('button', { name: 'Star Parts', exact: true }).click();
  await expect(seen(page, 'ion-segment-button[value=DUE]')).toContainText('300.00');
  const rows = seen(page, 'app-purchase-row');
  await expect(rows).toContainText([/Overpaid\D*100\.00/, /RENT.*Credit\D*300\.00/s]);
  await rows.getByRole('button', { name: 'PART PURCHASE' }).click();
  await says(page, 'Change it in the stock-in');
  await page.getByLabel('Comment').fill('Comes on Friday');
  await press(page, 'Update expense');
  await says(page, 'Expense updated successfully');

  const card = seen(page, 'ion-card').filter({ hasText: 'Star Parts' });
  const openPurchase = async () => {
    await page.goto('/vendor-due-amount');
    await card.getByRole('button', { name: 'Star Parts' }).click();
    await card.getByRole('button', { name: 'PART PURCHASE' }).click();
  };
  const openReturn = async (amount: string) => {
    await press(page, 'Options');
    await press(page, 'Return payment');
    await expect(page.getByLabel('Return amount')).toHaveValue(amount);
  };
  await openPurchase();
  await openReturn('40');
  await expect(page.getByRole('checkbox', { name: "Return it to the vendor's credit" })).toBeChecked();
  await press(page, 'Submit');
  await expect(page).toHaveURL(/tabs\/finance/);
  await page.goto('/vendor-due-amount');
  await expect(card).toContainText(/300\.00.*Overpaid\D*60\.00/);
  await openPurchase();
  await openReturn('60');
  await page.getByLabel('Return amount').fill('300');
  await press(page, 'Submit');
  await says(page, 'Return amount cannot be greater than paid amount');
  await page.getByLabel('Return amount').fill('60');
  await press(page, 'Submit');
  await expect(page).toHaveURL(/tabs\/finance/);
  const vendors = await send<GarageVendor[]>(page, 'GET', 'oms/garage_vendor?garage_id=1');
  expect(vendors.find(({ garage_vendor_id }) => garage_vendor_id === id)).toMatchObject({ credit_amount: 40 });
  await page.goto('/vendor-due-amount');
  await expect(card).toContainText('300.00');
  await expect(card).not.toContainText('Overpaid');
});

test('the prices agreed with a vendor are saved together or not at all', async ({ page }) => {
  await openAs(page, people.anita, '/my-vendors');
  const id = await createVendor(page, 'Harbour Tyres');
  await page.reload();
  await page.getByRole('button', { name: 'Harbour Tyres', exact: true }).click();
  await press(page, 'Vendor pricing list');
  await press(page, 'Add part');
  const boxes = dialog(page).getByRole('checkbox');
  for (const index of [0, 1]) await boxes.nth(index).click();
  await press(page, 'Choose');
  const prices = page.getByLabel('Custom price').filter({ visible: true });
  await prices.first().fill('90.5');
  await press(page, 'Save all');
  await says(page, 'Please add custom price');
  await prices.last().fill('45');
  await page.getByRole('button', { name: 'Save all' }).dblclick();
  await says(page, 'Saved');
  const stored = await send<{ content: VendorPrice[] }>(page, 'GET', `oms/vendor_price?garage_id=1&vendor_id=${id}`);
  expect(stored.content.map(({ purchase_price }) => purchase_price).sort()).toEqual([45, 90.5]);
  await press(page, 'CSV upload');
  await expect(dialog(page).getByText('Harbour Tyres')).toBeVisible();

  await page.goto('/tabs/private/create-purchase-order');
  await page.getByRole('button', { name: 'Select vendor' }).click();
  const vendors = dialog(page).getByRole('radio');
  await press(page, 'Vendor');
  await page.getByLabel('Vendor name *').fill('Corner Shop');
  await press(page, 'Save vendor');
  await expect(vendors.filter({ hasText: 'Corner Shop' })).toBeChecked();
  await searchField(page).fill('harb');
  await expect(vendors).toHaveCount(1);
  await vendors.click();
  await press(page, 'Apply');
  // the parts with a price of this vendor come first
  await press(page, 'Part');
  await expect(dialog(page).locator('tbody tr')).toHaveCount(2);
});
