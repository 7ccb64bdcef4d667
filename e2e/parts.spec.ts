/*
 * Checks that parts are stored once and with prices that fit together, even after failed requests,
 * lost answers or changes by a colleague. The tests fill in the forms for parts, change the same
 * part through the API where a second user is needed, and then read the stored part back. Purchase
 * price, margin and selling price depend on each other: without a conflict, the selling price is
 * the purchase price plus the margin. The last test repeats the main points for the older form,
 * which has its own address.
 */
import type { Page } from '@playwright/test';
import type { PartRecord } from '#backend/catalogue';
import type { StockMaster } from '#backend/stock';
import { openWith } from './support/session';
import { expect, failNext, loseAnswer, openAs, press, reload, seen, send, test } from './support/test';

// exact, because the label of another field also begins with "Purchase price"
const exactField = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true }).filter({ visible: true });
/**
 * Fills the fields one by one in the order in which they are written.
 */
const fill = async (page: Page, values: Record<string, string>) => {
  for (const [name, value] of Object.entries(values)) await exactField(page, name).fill(value);
};
/**
 * Finds parts by a piece of the name in any case: "relay" finds "Horn relay". The name goes into
 * the address as it is, so callers pass a single plain word.
 */
const partsNamed = async (page: Page, name: string) =>
  (await send<{ part_response_list: PartRecord[] }>(page, 'GET', `oms/part/v3?garage_id=1&part_name=${name}`)).part_response_list;

/** Opens the list of parts through the menu. */
async function openParts(page: Page) {
  await openAs(page, undefined, '/my-garage');
  await press(page, 'Services and parts');
  const list = seen(page, 'app-master-list');
  await list.locator('ion-segment-button', { hasText: 'Parts' }).click();
  // Covers cards as well as table rows, so the tests work with either layout of the list.
  return { list, rows: list.locator('.vm-card, tbody tr') };
}

test('a part and its first stock are stored only once, even after failures', async ({ page, pageErrors }) => {
  test.slow();
  const { list, rows } = await openParts(page);
  await list.getByRole('button', { name: 'Part', exact: true }).click();
  await press(page, 'Add part');
  await expect(page.getByText('Please enter part name')).toBeVisible();
  // the message doesn't cover the button
  await page.getByRole('button', { name: 'Add part', exact: true }).click({ trial: true, timeout: 1500 });
  // The blanks around the name must be gone in the stored part. The price without tax becomes
  // 118.00 once 18 % is chosen.
  await fill(page, { 'Part name *': '  Horn relay ', 'Purchase price (without tax)': '100' });
  await page.getByRole('button', { name: 'Purchase tax' }).click();
  await page.getByRole('radio', { name: /^18%/ }).click();
  await press(page, 'Apply');
  await expect(exactField(page, 'Purchase price')).toHaveValue('118.00');
  await fill(page, { 'Margin/markup %': '100' });
  // The margin is checked when the field loses focus. 100 has three digits and is refused.
  await exactField(page, 'Margin/markup %').blur();
  await expect(page.getByText('Margin cannot have more than 2 digits')).toBeVisible();
  await fill(page, { 'Margin/markup %': '20' });
  // 118 plus 20 % is 141.60. With a margin the selling price is calculated, so it can't be typed.
  await expect(exactField(page, 'Selling price (with tax)')).toHaveValue('141.60');
  await expect(exactField(page, 'Selling price (with tax)')).not.toBeEditable();
  await page.getByText('Manage inventory').click();
  // The current stock becomes mandatory once the inventory is managed.
  await press(page, 'Add part');
  await expect(page.getByText('Please enter current stock')).toBeVisible();
  await fill(page, { 'Current stock *': '5', 'Rack ID': 'B-12' });
  await press(page, 'Back');
  await expect(page.getByText('Do you want to continue without saving your changes?')).toBeVisible();
  // Cancel stays on the form, so the input must still be there for the reload that follows.
  await press(page, 'Cancel');
  await reload(page, '"rack_id":"B-12"');
  await expect(exactField(page, 'Selling price (with tax)')).toHaveValue('141.60');

  await loseAnswer(page, '**/api/oms/part');
  await press(page, 'Add part');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  // The part may already be stored although its answer was lost, and now the stock fails too. The
  // next attempt has to settle the part without creating a second one, and leave just the stock to
  // be added.
  await failNext(page, { method: 'POST', path: 'oms/stock', status: 500 });
  await page.getByRole('button', { name: 'Add part', exact: true }).dblclick();
  await expect(page.getByText("Stock info can't be added.")).toBeVisible();
  // only the stock is still missing
  await expect(exactField(page, 'Part name *')).toHaveCount(0);
  await expect(exactField(page, 'Current stock *')).toHaveValue('5');
  await page.getByRole('button', { name: 'Add part', exact: true }).dblclick();
  await expect(page.getByText('Stock info added successfully')).toBeVisible();
  const parts = await partsNamed(page, 'relay');
  // A list with one entry also proves that there is one part, as toMatchObject compares the length
  // of arrays.
  expect(parts).toMatchObject([{ part_name: 'Horn relay', purchase_price: 118, margin: 20, mrp: 141.6, selling_tax: 18 }]);
  const stock = await send<StockMaster[]>(page, 'GET', `oms/stock?garage_id=1&part_ids=${parts[0]!.part_id}`);
  expect(stock).toMatchObject([{ running_stock: 5, rack_id: 'B-12' }]);
  await list.locator('ion-segment-button', { hasText: 'Parts' }).click();
  await expect(rows.filter({ hasText: 'Horn relay' })).toHaveCount(1);
});

test('a second part with the same name needs a confirmation, and a part is deleted only if the request succeeds', async ({ page }) => {
  test.slow();
  const { list, rows } = await openParts(page);
  const coolants = rows.filter({ hasText: 'Coolant' });
  const [existing] = await partsNamed(page, 'coolant');
  await list.getByRole('button', { name: 'Part', exact: true }).click();
  // Takes the name of a stored part, so that saving must ask first.
  await fill(page, { 'Part name *': existing!.part_name, 'Selling price (with tax)': '100' });
  await press(page, 'Add part');
  await expect(page.getByText('Part with same name/number already exists')).toBeVisible();
  await press(page, 'No');
  // After "No" the form is still open with its input, and nothing has been added.
  await expect(exactField(page, 'Selling price (with tax)')).toHaveValue('100');
  await press(page, 'Add part');
  await press(page, 'Yes');
  await expect(coolants).toHaveCount(2);

  await coolants.first().getByRole('button', { name: 'Edit' }).click();
  // The price of 100 shows that the first match is the new part, not the one that existed before.
  await expect(exactField(page, 'Selling price (with tax)')).toHaveValue('100');
  await fill(page, { 'Selling price (with tax)': '120' });
  // Deleting a part is sent as a PUT, so this is the request that has to fail.
  await failNext(page, { method: 'PUT', path: 'oms/part/:id', status: 500 });
  await press(page, 'Delete');
  await expect(page.getByText('Do you want to delete this part?')).toBeVisible();
  await press(page, 'Yes');
  await expect(page.getByText('Do you want to delete this part?')).toBeHidden();
  await press(page, 'Save');
  // The part is still listed and could even be saved with a new price, so the failed deletion had
  // no effect.
  await expect(coolants.first()).toContainText('120');

  await coolants.first().getByRole('button', { name: 'Edit' }).click();
  await press(page, 'Delete');
  await press(page, 'Yes');
  await expect(coolants).toHaveCount(1);
});

test("a margin is applied to the current purchase price, unless the user takes over a colleague's selling price", async ({ page }) => {
  await openAs(page, undefined, '/garage-items');
  const part = { garage_id: 1, part_name: 'Dearer', type: 'PART', is_generic: true, vehicles: [], active: true };
  const part_data = await send<PartRecord>(page, 'POST', 'oms/part', { ...part, purchase_price: 150, mrp: 200 });
  // Plays the colleague: changes the stored part while the form is open with older values.
  const change = (prices: object) => send(page, 'PUT', `oms/part/${part_data.part_id}`, prices);
  const typeMargin = async (margin: string, price: string) => {
    // The part handed over keeps its first values even in later calls. The expected prices are
    // based on the stored ones, so the form has to fetch the current part.
    await openWith(page, '/tabs/private/new-add-part', { mode: 'EDIT', part_data });
    // repeated, because the field may not be ready yet
    await expect(async () => {
      await fill(page, { 'Margin/markup %': margin });
      await expect(exactField(page, 'Selling price (with tax)')).toHaveValue(price, { timeout: 2000 });
    }).toPass();
  };
  // 150 plus 18 % is 177.00. The colleague then raises the purchase price to 160, and saving must
  // store 160 × 1.18 = 188.80 rather than the price shown.
  await typeMargin('18', '177.00');
  await change({ purchase_price: 160 });
  await press(page, 'Save');
  await page.waitForURL('**/garage-items');
  expect(await partsNamed(page, 'dearer')).toMatchObject([{ purchase_price: 160, margin: 18, mrp: 188.8 }]);

  // 160 plus 25 % is 200.00. This time the colleague has also set the selling price, so there is a
  // conflict and the user is asked.
  await typeMargin('25', '200.00');
  await change({ purchase_price: 170, mrp: 300 });
  await press(page, 'Save');
  await expect(page.getByText('Saved now: 300 (Selling price)')).toBeVisible();
  await press(page, 'Use theirs');
  await page.waitForURL('**/garage-items');
  // Taking over the colleague's price also drops the typed margin of 25. Otherwise 170 and 25 %
  // would stand beside a price of 300 they don't lead to.
  expect(await partsNamed(page, 'dearer')).toMatchObject([{ purchase_price: 170, margin: 18, mrp: 300 }]);

  // a free delivery was received
  await typeMargin('20', '204.00');
  await change({ purchase_price: 0 });
  await press(page, 'Save');
  await page.waitForURL('**/garage-items');
  // A margin on a purchase price of 0 would give a selling price of 0, so the 204 from 170 plus 20
  // % is kept.
  expect(await partsNamed(page, 'dearer')).toMatchObject([{ purchase_price: 0, margin: 20, mrp: 204 }]);
});

// In each case the user has changed the purchase price from 100 to 200 at a margin of 20 %. The
// stored prices must fit together: 300 × 1.2 = 360 and 100 × 1.5 = 150 with the colleague's
// values, or 200 × 1.2 = 240 with the user's own. The answer applies to all three fields, so in
// the second case the typed 200 is dropped too.
for (const { theirs, message, answer, stored } of [
  {
    theirs: { purchase_price: 300 },
    message: '300 (Purchase price)',
    answer: 'Use theirs',
    stored: { purchase_price: 300, margin: 20, mrp: 360 },
  },
  {
    theirs: { margin: 50, mrp: 150 },
    message: '50 (Margin/markup), 150 (Selling price)',
    answer: 'Use theirs',
    stored: { purchase_price: 100, margin: 50, mrp: 150 },
  },
  {
    theirs: { margin: 50, mrp: 150 },
    message: '50 (Margin/markup), 150 (Selling price)',
    answer: 'Keep mine',
    stored: { purchase_price: 200, margin: 20, mrp: 240 },
  },
])
  test(`purchase price, margin and selling price match after two users changed them: ${message}, ${answer}`, async ({ page }) => {
    await openAs(page, undefined, '/garage-items');
    const part = { garage_id: 1, part_name: 'Contested', type: 'PART', is_generic: true, vehicles: [], active: true };
    const part_data = await send<PartRecord>(page, 'POST', 'oms/part', { ...part, purchase_price: 100, margin: 20, mrp: 120 });
    await openWith(page, '/tabs/private/new-add-part', { mode: 'EDIT', part_data });
    await fill(page, { 'Purchase price': '200' });
    // Waits for the calculated price, so that the form holds the user's change before the
    // colleague's is stored.
    await expect(exactField(page, 'Selling price (with tax)')).toHaveValue('240.00');
    await send(page, 'PUT', `oms/part/${part_data.part_id}`, theirs);
    await press(page, 'Save');
    await expect(page.getByText(`Saved now: ${message}`)).toBeVisible();
    await press(page, answer);
    await page.waitForURL('**/garage-items');
    expect(await partsNamed(page, 'contested')).toMatchObject([stored]);
  });

test('the old part form applies the margin, keeps a refused manufacturer name, and deletes a part with an invalid price', async ({
  page,
}) => {
  await openAs(page, undefined, '/garage-items');
  const part = { garage_id: 1, part_name: 'Margined', type: 'PART', is_generic: true, vehicles: [], active: true };
  const part_data = await send<PartRecord>(page, 'POST', 'oms/part', { ...part, purchase_price: 100, margin: 20, mrp: 120 });
  await openWith(page, '/add-part', { mode: 'EDIT', part_data });
  await fill(page, { 'Purchase price': '200' });
  await expect(exactField(page, 'Selling price (with tax)')).toHaveValue('240.00');
  await press(page, 'Save change');
  await page.waitForURL('**/garage-items');
  // Polled, so that the check also passes if the new values turn up shortly after the list is
  // shown.
  await expect.poll(() => partsNamed(page, 'margined')).toMatchObject([{ purchase_price: 200, margin: 20, mrp: 240 }]);

  const mispriced = await send<PartRecord>(page, 'POST', 'oms/part', { ...part, part_name: 'Mispriced', mrp: 5 });
  await openWith(page, '/add-part', { mode: 'EDIT', part_data: mispriced });
  await page.getByRole('button', { name: 'Manufacturer' }).filter({ visible: true }).click();
  // The locator is evaluated at each use, so it also finds the field when the dialog is opened a
  // second time.
  const name = page.getByRole('alertdialog').getByPlaceholder('Name');
  await press(page, 'Add manufacturer');
  await name.fill('nandi brakes');
  await press(page, 'Add');
  await expect(page.getByText('This name already exists')).toBeVisible();
  await press(page, 'Add manufacturer');
  // The refusal has closed the dialog. Opened again, it must offer the refused name for
  // correction.
  await expect(name).toHaveValue('nandi brakes');
  await name.fill('Nandi Brakes Classic');
  await press(page, 'Add');
  await page.getByRole('radio', { name: 'Nandi Brakes Classic' }).click();
  // A negative price is invalid, but it must not stand in the way of deleting the part.
  await fill(page, { 'Selling price (with tax)': '-5' });
  await press(page, 'Delete part');
  await press(page, 'Yes');
  await page.waitForURL('**/garage-items');
  expect(await partsNamed(page, 'mispriced')).toEqual([]);
});
