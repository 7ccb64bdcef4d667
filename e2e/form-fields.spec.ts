/*
 * Checks what number and date fields do with unusual input, passing time and quick changes of
 * focus. The tests about numbers share one rule: text that can't be read as a number stays as it
 * was typed, gets the focus, and stops the button that was pressed. They fill in such text, press
 * a button, and then compare the focus and the value. Where it matters, the same button is tried
 * again with a readable number, to show that nothing else was blocking it.
 */
import type { ExpenseEntry } from '#backend/ledgers';
import { openWith } from './support/session';
import { taxOf } from './support/stock';
import { dialog, expect, openAs, people, press, send, test } from './support/test';

test("amounts can be typed with separators, and an invalid amount stays in its field and can't be saved", async ({ page }) => {
  await openAs(page, people.anita, '/add-new-expense');
  await page.getByRole('button', { name: 'Amount label' }).click();
  await dialog(page).getByRole('radio', { name: 'RENT' }).click();
  await page.getByLabel('Comment').fill('Typed');
  const amount = page.getByLabel('Total amount');
  // Typed key by key, as a user does, while `fill` would set the whole text in one step.
  await amount.pressSequentially('12 pcs');
  // Pressed twice, because the first refusal must not clear or change the text in a way that lets
  // the second press through.
  for (let tap = 0; tap < 2; tap++) {
    await press(page, 'Save & add payment');
    await expect(page.getByText('This is not a number')).toBeVisible();
    await expect(amount).toBeFocused();
    await expect(amount).toHaveValue('12 pcs');
  }

  await amount.fill('');
  await amount.pressSequentially('1,180');
  await press(page, 'Save & add payment');
  await expect(page.getByRole('textbox', { name: 'Amount', exact: true })).toHaveValue('1,180.00');
  const { expenses } = await send<{ expenses: ExpenseEntry[] }>(page, 'GET', 'oms/expense/v3?garage_id=1&part_purchase=false');
  // Exactly one expense: the refused presses have stored nothing, and the comma was read as a
  // separator of thousands, not as a decimal point.
  expect(expenses.filter(({ comment }) => comment === 'Typed')).toMatchObject([{ amount: 1180 }]);
});

test('an invalid number also blocks the steps of a form and the buttons of a list of parts', async ({ page }) => {
  await openAs(page, people.anita, '/inventory-counter-sale');
  await press(page, 'Add part');
  await dialog(page).getByRole('checkbox').first().click();
  const quantity = dialog(page).getByRole('textbox', { name: 'Quantity' });
  await quantity.fill('2 pcs');
  // Both buttons would leave the list while the quantity is unreadable. Each has to put the focus
  // back into the field.
  for (const name of ['Select category', 'Choose']) {
    await press(page, name);
    await expect(quantity).toBeFocused();
    await expect(quantity).toHaveValue('2 pcs');
  }

  await page.goto('/tabs/private/inventory-stock-in');
  await press(page, 'Next');
  await press(page, 'Expense');
  await dialog(page).getByRole('radio').first().click();
  const amount = page.getByLabel('Amount');
  await amount.fill('12 pcs');
  // The heading of another step is a way around the Next button, so it has to be blocked as well.
  await page.getByRole('button', { name: 'Vendor invoice' }).first().click();
  await expect(amount).toBeFocused();
  await expect(amount).toHaveValue('12 pcs');
});

test('a page that stays open past midnight uses the new date', async ({ page }) => {
  // The clock has to be installed before the page loads. It starts two minutes before midnight in
  // India.
  await page.clock.install({ time: new Date('2026-12-23T23:58:00+05:30') });
  await openAs(page, people.anita, '/add-new-expense');
  const day = page.getByLabel('Expense date');
  await expect(day).toHaveValue('2026-12-23');
  // `03:00` means three minutes, not three hours: 23:58 becomes 00:01 of the next day.
  await page.clock.fastForward('03:00');
  await expect(day).toHaveValue('2026-12-24');
  await expect(day).toHaveAttribute('max', '2026-12-24');

  await page.goto('/tabs/private/inventory-stock-in');
  const time = page.getByLabel('Stock-in date & time');
  await expect(time).toHaveValue(/^2026-12-24/);
  await page.clock.fastForward('24:00:00');
  await expect(time).toHaveValue(/^2026-12-25/);
  // The limit is the end of the new day, so any time of today can be chosen, but not tomorrow.
  await expect(time).toHaveAttribute('max', '2026-12-25T23:59');
});

test('moving on to the next field at once keeps the focus there', async ({ page }) => {
  await openAs(page, people.anita, '/add-part');
  // the label mentions the tax only after the garage's settings were loaded
  await expect(page.getByLabel('Selling price (with tax)')).toBeVisible();
  // Runs as one call inside the page, so no time passes between the two changes of focus. A field
  // that takes the focus back would add a third name to the list.
  const reached = await page.evaluate(async () => {
    const names: string[] = [];
    addEventListener('focusin', ({ target }) => names.push((target as HTMLElement).closest('label')!.textContent.trim()));
    for (const field of document.querySelectorAll<HTMLInputElement>('[inputmode=decimal] input')) field.focus();
    // Leaves time for a delayed change of focus, which would otherwise come after the result was
    // returned.
    await new Promise((done) => setTimeout(done, 100));
    return names;
  });
  expect(reached).toEqual(['Purchase price', 'Selling price (with tax)']);
});

test('buttons that would change an invalid number or lock its field move the focus to it instead', async ({ page }) => {
  await openAs(page, people.anita);
  const [vendor] = await send<{ garage_vendor_id: number }[]>(page, 'GET', 'oms/garage_vendor?garage_id=1');
  const { part_id } = await send<{ part_id: number }>(page, 'POST', 'oms/part', {
    garage_id: 1,
    part_name: 'Typed',
    type: 'PART',
    mrp: 120,
  });
  const tax_category_id = await taxOf(page, 18);
  const taxed = { tax_category_id, purchase_tax_category_id: tax_category_id, tax_value: 18 };
  // The price includes the tax: 20 × 118 = 2360, of which 20 × 18 = 360 are tax. The payment below
  // uses the same sums.
  const item = { part_id, purchase_quantity: 20, purchase_price: 118, mrp_per_quantity: 120, ...taxed };
  const [row] = await send<{ purchase_order_id: number }[]>(page, 'POST', 'oms/stock_purchase/v1', {
    garage_id: 1,
    vendor_id: vendor!.garage_vendor_id,
    purchase_date: '2026-01-05T10:00:00',
    purchase_items: [item],
    payment_amount: 2360,
    tax_amount: 360,
  });
  await openWith(page, '/tabs/private/inventory-stock-in', { purchaseOrderId: row!.purchase_order_id });
  await press(page, 'Next');
  // Each row has a field, an unreadable text, the button that would change or lock the field, and
  // a readable text. `2o` ends with a letter, not with a zero.
  for (const [label, typed, tapped, readable] of [
    ['Qty', '2o', page.getByRole('button', { name: 'One more' }), '20'],
    ['Selling price', '12,,5x', page.getByRole('switch', { name: 'Margin' }), '125'],
  ] as const) {
    const field = page.getByLabel(label).filter({ visible: true });
    await field.fill(typed);
    await tapped.click();
    await expect(field).toBeFocused();
    await expect(field).toHaveValue(typed);
    await field.fill(readable);
    await tapped.click();
    await expect(page.getByText('This is not a number')).toBeHidden();
  }
  // The 20 was raised once. The tap on the unreadable text has added nothing.
  await expect(page.getByLabel('Qty').filter({ visible: true })).toHaveValue('21');
  await expect(page.getByLabel('Selling price').filter({ visible: true })).not.toBeEditable();
});
