import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type { PartRecord } from '#backend/catalogue';
import type { ExpenseEntry } from '#backend/ledgers';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { StockPurchase } from '#backend/stock-in';
import type { GarageVendor } from '#backend/vendors';
import { openWith } from './support/session';
import { stockOf, taxOf } from './support/stock';
import {
  chooseFile,
  dialog,
  expect,
  failNext,
  loseAnswer,
  openAs,
  people,
  press,
  says,
  send,
  beforeNextChange,
  test,
} from './support/test';

const STOCK_IN = '/tabs/private/inventory-stock-in';
/** The content of the code in the picture. */
const CODE = 'MA3EYD81S00123456';

const rows = (page: Page) => page.locator('app-part-row');
const footer = (page: Page) => page.locator('ion-footer:not(ion-modal *)').filter({ visible: true });

async function addExpense(page: Page, head: string, amount: string): Promise<void> {
  await press(page, 'Expense');
  await dialog(page).getByText(head).click();
  const row = page.locator('app-purchase-expenses .vm-item').filter({ hasText: head });
  await row.getByLabel('Amount').fill(amount);
  await row.getByRole('button', { name: 'Tax %' }).click();
  await dialog(page).getByText('18 %').first().click();
  await press(page, 'Apply');
}

async function scan(page: Page): Promise<void> {
  await press(page, 'Scan barcode');
  await chooseFile(page, 'Choose picture', 'e2e/support/vin-code.png');
}

test('a delivery is added to the stock only once despite interruptions, and corrected later', async ({ page, pageErrors }) => {
  await openAs(page, people.anita, '/tabs/private/inventory/444');
  const pad = { garage_id: 1, part_name: 'Brake pad X1', part_number: CODE, type: 'SPARE', is_generic: true, vehicles: [] };
  const tax_category_id = await taxOf(page, 18);
  const prices = { purchase_price: 59, mrp: 200, tax_category_id, purchase_tax_category_id: tax_category_id };
  const { part_id } = await send<PartRecord>(page, 'POST', 'oms/part', { ...pad, ...prices });
  // another vendor has an invoice with the same number
  const other = (await send<GarageVendor[]>(page, 'GET', 'oms/garage_vendor?garage_id=1')).at(-1)!;
  const bolt = await send<PartRecord>(page, 'POST', 'oms/part', { garage_id: 1, part_name: 'Bolt M8', type: 'SPARE' });
  await send(page, 'POST', 'oms/stock_purchase/v1', {
    garage_id: 1,
    vendor_id: other.garage_vendor_id,
    purchase_date: '2026-01-05T10:00:00',
    purchase_items: [{ part_id: bolt.part_id, purchase_quantity: 1, purchase_price: 5 }],
    expenses: [],
    payment_amount: 5,
    tax_amount: 0,
    payment_reference_number: 'B/77',
  });

  await press(page, 'Stock in');
  await press(page, 'Next');
  await press(page, 'Add part');
  await expect(page.getByText('Please select vendor to continue')).toBeVisible();
  // waits, because the step buttons also ignore the second click of a double click
  await page.waitForTimeout(350);
  await page.getByRole('button', { name: 'Vendor invoice' }).first().click();
  await press(page, 'Vendor * Select vendor');
  await dialog(page).getByRole('radio').first().click();
  await press(page, 'Apply');
  await page.getByLabel('Vendor invoice number').fill('B/77');
  await press(page, 'Next');

  await scan(page);
  await expect(rows(page)).toContainText('Brake pad X1');
  await scan(page);
  await expect(page.getByText('Part already selected')).toBeVisible();
  await expect(rows(page).getByLabel('Qty')).toHaveValue('2');
  await press(page, 'One more');
  await rows(page).getByLabel('Purchase price (without tax)').fill('100');
  await expect(footer(page)).toContainText('354.00');
  await expect(rows(page)).toContainText('(3)');

  await addExpense(page, 'ELECTRICITY', '100');
  await expect(footer(page)).toContainText('472.00');

  // the input is restored after a reload and at the next visit
  await page.reload();
  await expect(footer(page)).toContainText('472.00');
  await press(page, 'Back');
  // the owner raises the selling price meanwhile
  await send(page, 'PUT', `oms/part/${part_id}`, { mrp: 240 });
  await press(page, 'Stock in');
  await page.getByText('Continue where you left off').click();
  await expect(page.getByLabel('Vendor invoice number')).toHaveValue('B/77');
  await press(page, 'Next');
  await expect(rows(page).getByLabel('Selling price')).toHaveValue('240.00');
  await press(page, 'Next');
  await expect(page.locator('app-review-step')).toContainText('3 X 100.00');
  await press(page, 'Paid');

  await failNext(page, { method: 'POST', path: 'oms/stock_purchase/v1', status: 500 });
  await press(page, 'Save');
  await press(page, 'Agree');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  expect(await stockOf(page, part_id)).toBe(0);
  await loseAnswer(page, '**/api/oms/stock_purchase/v1');
  await press(page, 'Save');
  await press(page, 'Agree');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  // the purchase was stored, but neither this form nor the next one that continues its draft knows it
  await press(page, 'Back');
  await press(page, 'Leave');
  await press(page, 'Stock in');
  await page.getByText('Continue where you left off').click();
  await press(page, 'Next');
  await press(page, 'Next');
  await press(page, 'Save');
  await expect(page.getByText('Vendor invoice B/77 is already stocked in!')).toBeVisible();
  await press(page, 'Continue anyway');
  await press(page, 'Agree');
  await expect(page.getByText('Stock-in saved')).toBeVisible();
  expect(await stockOf(page, part_id)).toBe(3);
  expect(await send(page, 'GET', `oms/part/all?garage_id=1&part_ids=${part_id}`)).toMatchObject([{ mrp: 240, purchase_price: 118 }]);

  const [row] = await send<StockPurchase[]>(page, 'GET', 'oms/stock_purchase/v2?garage_id=1&payment_reference_number=B/77');
  const { purchase_order_id } = row!;
  await openWith(page, STOCK_IN, { purchaseOrderId: purchase_order_id });
  await press(page, 'Next');
  await expect(footer(page)).toContainText('472.00');
  await addExpense(page, 'RENT', '50');
  await press(page, 'Next');
  await expect(page.locator('app-payment-and-comments')).toContainText(/Paid.*472.00.*Due.*59.00/);

  // a colleague corrects the quantity just before the request arrives
  const stored = () => send<{ expenses: ExpenseEntry[] }>(page, 'GET', `oms/stock_purchase/${purchase_order_id}`);
  const { vendor_id, purchase_date } = row!;
  const { expenses } = await stored();
  const recounted = { ...row, purchase_quantity: 2 };
  const details = { garage_id: 1, purchase_order_id, vendor_id, purchase_date, payment_amount: 354 };
  await beforeNextChange(page, '**/api/oms/stock_purchase/v1', () =>
    send(page, 'PUT', 'oms/stock_purchase/v1', { ...details, purchase_items: [recounted], expenses }),
  );
  await press(page, 'Save');
  await press(page, 'Agree');
  await expect(page.getByText('A colleague has changed this.')).toBeVisible();
  await expect(page.locator('app-review-step')).toContainText('2 X 100.00');
  await expect(footer(page)).toContainText(/413.00.*Overpaid.*118.00/);

  await loseAnswer(page, '**/api/oms/stock_purchase/v1');
  await press(page, 'Save');
  await press(page, 'Agree');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await press(page, 'Save');
  await press(page, 'Agree');
  await expect(page.getByText('Stock-in saved')).toBeVisible();
  expect(await stockOf(page, part_id)).toBe(2);
  expect((await stored()).expenses.map(({ expense_head, amount }) => [expense_head, amount])).toEqual([
    ['ELECTRICITY', 118],
    ['RENT', 59],
  ]);

  // a payment that is added meanwhile doesn't count as a conflict
  await openWith(page, STOCK_IN, { purchaseOrderId: purchase_order_id });
  await press(page, 'Next');
  await press(page, 'Next');
  await expect(page.locator('app-payment-and-comments')).toContainText('59.00');
  const { expense_id } = (await stored()).expenses.find(({ expense_head }) => expense_head === 'RENT')!;
  await send(page, 'POST', 'oms/outgoing_payment/v2', [{ expense_id, amount: 9, payment_channel: 'CASH' }]);
  await press(page, 'Save');
  await press(page, 'Agree');
  await expect(page.getByText('Stock-in saved')).toBeVisible();
});

test('receiving more than was ordered needs a confirmation, and completes the purchase order', async ({ page }) => {
  await openAs(page, people.anita, STOCK_IN);
  const [order] = await send<PurchaseOrder[]>(page, 'GET', 'oms/purchase_order/v2?garage_id=1&status=APPROVED');
  const [item] = order!.items;
  const before = await stockOf(page, item!.part_id);
  // the selling price has increased since the order
  await send(page, 'PUT', `oms/part/${item!.part_id}`, { mrp: 9480 });
  await openWith(page, STOCK_IN, { purchaseOrder: order });
  await expect(page.getByRole('button', { name: order!.garage_vendor!.vendor_name })).toBeVisible();
  await press(page, 'Next');

  const quantity = rows(page).first().getByLabel('Qty');
  await expect(quantity).toHaveValue(String(item!.quantity));
  await rows(page).first().getByRole('button', { name: 'One more' }).click();
  await press(page, 'No');
  await expect(quantity).toHaveValue(String(item!.quantity));
  await quantity.fill(String(item!.quantity + 7));
  await press(page, 'Yes');
  await rows(page).first().getByRole('button', { name: 'One more' }).click();
  await expect(quantity).toHaveValue(String(item!.quantity + 8));
  const price = rows(page).first().getByLabel('Selling price');
  await expect(price).toHaveValue('9,480.00');
  await price.fill('1');

  await press(page, 'Next');
  await press(page, 'Save');
  await expect(page.getByText('Your selling price is less than purchase price')).toBeVisible();
  await press(page, 'OK');
  await press(page, 'Agree');
  await expect(page.getByText('Stock-in saved')).toBeVisible();
  await expect(page).toHaveURL(/inventory/);
  expect(await stockOf(page, item!.part_id)).toBe(before + item!.quantity + 8);
  expect(await send(page, 'GET', `oms/purchase_order/${order!.purchase_order_id}`)).toMatchObject({ status: 'COMPLETED' });
});

test("a delivery without tax doesn't change the part's purchase price, even if tax is added later", async ({ page }) => {
  await openAs(page, people.anita);
  const input = { purchase_price: 118, purchase_tax_category_id: await taxOf(page, 18), mrp: 200, tax_category_id: await taxOf(page, 5) };
  const { part_id } = await send<PartRecord>(page, 'POST', 'oms/part', { garage_id: 1, part_name: 'Zebra clamp', ...input });
  const price = page.getByLabel(/^P\.P/);
  const save = async () => {
    await press(page, 'Save');
    await press(page, 'Agree');
    await expect(page.getByText('Stock-in saved')).toBeVisible();
    expect(await send(page, 'GET', `oms/part/all?garage_id=1&part_ids=${part_id}`)).toMatchObject([input]);
  };

  await page.goto('/inventory-stock-in');
  await press(page, 'Vendor * Select vendor');
  await dialog(page).getByRole('radio').first().click();
  await press(page, 'Apply');
  await press(page, 'Add part');
  await dialog(page).getByText('Other parts').click();
  await dialog(page).getByRole('searchbox').fill('Zebra');
  await dialog(page).getByRole('checkbox', { name: 'Zebra clamp' }).click();
  await press(page, 'Choose');
  await expect(price).toHaveValue('100.00');
  await page.getByLabel('Vendor invoice number').fill('Z/1');
  await save();

  const [row] = await send<StockPurchase[]>(page, 'GET', 'oms/stock_purchase/v2?garage_id=1&payment_reference_number=Z/1');
  expect(row).toMatchObject({ purchase_price: 100 });
  await openWith(page, STOCK_IN, { purchaseOrderId: row!.purchase_order_id });
  await press(page, 'Next');
  await page.getByRole('switch', { name: 'Tax applicable' }).click();
  await expect(footer(page)).toContainText('118.00');
  await press(page, 'Next');
  await save();
});

test('after a lost response, a corrected delivery is shown as it was stored, and no part is added twice', async ({ page, pageErrors }) => {
  await openAs(page, people.anita);
  const [vendor] = await send<GarageVendor[]>(page, 'GET', 'oms/garage_vendor?garage_id=1');
  const details = { garage_id: 1, vendor_id: vendor!.garage_vendor_id, purchase_date: '2026-01-05T10:00:00', expenses: [], tax_amount: 0 };
  const ids: number[] = [];
  for (const part_name of ['Zebra clamp', 'Zebra hose'])
    ids.push(
      (await send<PartRecord>(page, 'POST', 'oms/part', { garage_id: 1, part_name, type: 'SPARE', mrp: 9, purchase_price: 5 })).part_id,
    );
  const purchase_items = [{ part_id: ids[0], purchase_quantity: 2, purchase_price: 5 }];
  const [row] = await send<StockPurchase[]>(page, 'POST', 'oms/stock_purchase/v1', { ...details, purchase_items, payment_amount: 10 });

  await openWith(page, '/inventory-stock-in', { purchaseOrderId: row!.purchase_order_id });
  await press(page, 'Add part');
  await dialog(page).getByText('Other parts').click();
  await dialog(page).getByRole('searchbox').fill('Zebra hose');
  await dialog(page).getByRole('checkbox', { name: 'Zebra hose' }).click();
  await press(page, 'Choose');
  const quantity = page.getByLabel('New stock').last();
  const save = async () => {
    await press(page, 'Save');
    await press(page, 'Agree');
  };
  await quantity.fill('5');
  await loseAnswer(page, '**/api/oms/stock_purchase/v1');
  await save();
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await quantity.fill('6');
  await save();
  await press(page, 'Cancel');
  await expect(quantity).toHaveValue('6');
  await save();
  await failNext(page, { method: 'GET', path: 'oms/part/all', status: 500 });
  await press(page, 'Show what was saved');
  await press(page, 'Try again');
  await expect(quantity).toHaveValue('5');
  await quantity.fill('7');
  await save();
  await expect(page.getByText('Stock-in saved')).toBeVisible();
  expect([await stockOf(page, ids[0]!), await stockOf(page, ids[1]!)]).toEqual([2, 7]);
});

test('when two users correct a delivery, the changes of both are kept, and stock and expenses match', async ({ page, context }) => {
  test.slow();
  await openAs(page, people.anita);
  const [vendor] = await send<GarageVendor[]>(page, 'GET', 'oms/garage_vendor?garage_id=1');
  const ids: number[] = [];
  for (const part_name of ['Zebra clamp', 'Zebra hose', 'Zebra belt'])
    ids.push(
      (await send<PartRecord>(page, 'POST', 'oms/part', { garage_id: 1, part_name, type: 'SPARE', mrp: 90, purchase_price: 5 })).part_id,
    );
  const [row] = await send<StockPurchase[]>(page, 'POST', 'oms/stock_purchase/v1', {
    garage_id: 1,
    vendor_id: vendor!.garage_vendor_id,
    purchase_date: '2026-01-05T10:00:00',
    purchase_items: ids.map((part_id) => ({ part_id, purchase_quantity: 2, purchase_price: 5 })),
    expenses: [],
    payment_amount: 30,
    tax_amount: 0,
  });
  const { purchase_order_id } = row!;
  const stocks = () => Promise.all(ids.map((id) => stockOf(page, id)));
  const expenses = async () => {
    const response = await send<{ expenses: ExpenseEntry[] }>(
      page,
      'GET',
      `oms/expense/v3?garage_id=1&purchase_order_id=${purchase_order_id}`,
    );
    return response.expenses.map(({ expense_head, amount }) => [expense_head, amount]).sort();
  };
  const other = await context.newPage();
  const confirmSaving = async (window: Page) => {
    await press(window, 'Agree');
    await says(window, 'Stock-in saved');
  };
  const addPicture = async (window: Page, name: string) => {
    await press(window, 'Add');
    await chooseFile(window, 'Load from library', { name, mimeType: 'image/png', buffer: readFileSync('e2e/support/vin-code.png') });
  };

  // one user has the new form open, the other one the old form
  const open = async () => {
    await openWith(page, STOCK_IN, { purchaseOrderId: purchase_order_id });
    await expect(page.getByLabel('Vendor invoice number')).toBeVisible();
    await other.goto('/');
    await openWith(other, '/inventory-stock-in', { purchaseOrderId: purchase_order_id });
    await expect(other.getByLabel('New stock')).toHaveCount(3);
  };
  const count = (window: Page, index: number, quantity: string) =>
    window
      .getByLabel(window === page ? 'Qty' : 'New stock')
      .nth(index)
      .fill(quantity);

  await open();
  await addPicture(page, 'mine.png');
  await press(page, 'Next');
  await count(page, 0, '5');
  await count(page, 1, '4');
  await addPicture(other, 'theirs.png');
  await count(other, 0, '7');
  await count(other, 2, '6');
  await press(other, 'Save');
  await confirmSaving(other);
  await press(page, 'Next');
  await press(page, 'Save');
  await says(page, 'Saved now: 7 (Zebra clamp: Qty)');
  await press(page, 'Keep mine');
  await confirmSaving(page);
  expect(await stocks()).toEqual([5, 4, 6]);
  expect(await expenses()).toEqual([['PART PURCHASE', 75]]);
  const [first] = await send<StockPurchase[]>(page, 'GET', `oms/stock_purchase/v2?garage_id=1&purchase_order_id=${purchase_order_id}`);
  expect(first!.invoice_pdf_link!.split(',')).toHaveLength(2);

  // the other way round
  await open();
  await press(page, 'Next');
  await count(page, 0, '8');
  await count(other, 0, '9');
  await count(other, 1, '1');
  await press(page, 'Next');
  await press(page, 'Save');
  await confirmSaving(page);
  await press(other, 'Save');
  await says(other, 'Saved now: 8 (Zebra clamp: Qty)');
  await press(other, 'Cancel');
  await expect(other.getByLabel('New stock').first()).toHaveValue('9');
  await press(other, 'Save');
  await press(other, 'Use theirs');
  await confirmSaving(other);
  expect(await stocks()).toEqual([8, 1, 6]);
  expect(await expenses()).toEqual([['PART PURCHASE', 75]]);
});

test('the details of a delivered part are shown in both stock-in forms', async ({ page }) => {
  await openAs(page, people.anita);
  const [vendor] = await send<GarageVendor[]>(page, 'GET', 'oms/garage_vendor?garage_id=1');
  const part = { garage_id: 1, part_name: 'Zebra clamp', part_number: 'ZC-1', type: 'SPARE', mrp: 9, purchase_price: 5 };
  const { part_id } = await send<PartRecord>(page, 'POST', 'oms/part', part);
  await send(page, 'POST', 'oms/stock', { garage_id: 1, part_id, running_stock: 3, rack_id: 'R-12' });
  const [row] = await send<StockPurchase[]>(page, 'POST', 'oms/stock_purchase/v1', {
    garage_id: 1,
    vendor_id: vendor!.garage_vendor_id,
    purchase_date: '2026-01-05T10:00:00',
    purchase_items: [{ part_id, purchase_quantity: 2, purchase_price: 5 }],
    payment_amount: 10,
    tax_amount: 0,
  });
  for (const address of [STOCK_IN, '/inventory-stock-in']) {
    await openWith(page, address, { purchaseOrderId: row!.purchase_order_id });
    if (address === STOCK_IN) await press(page, 'Next');
    await page.getByRole('button', { name: 'Zebra clamp' }).filter({ visible: true }).click();
    for (const fact of ['ZC-1', 'R-12', '5', '5.00', '9.00']) await expect(dialog(page).getByText(fact).first()).toBeVisible();
    await expect(dialog(page).getByRole('textbox')).toHaveCount(0);
  }
});
