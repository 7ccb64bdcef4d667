/*
 * Follows requests for parts from the side of the branch that needs them, from draft to receipt.
 * Rajesh uses the pages of Koramangala, while the supplying branch is either a second signed-in
 * browser context or a set of API calls. The tests keep changing data behind the open page, so
 * lists are refreshed and drafts read again before the next step. Stock is compared with the
 * values from the start, and lost or failed answers must not move parts or create requests twice.
 */
import type { Page } from '@playwright/test';
import type { PartRecord } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import type { StoredStockInRequest } from '#backend/transfers';
import { stockOfBranches } from './support/stock';
import { dialog, expect, failNext, loseAnswer, openAs, people, press, reload, seen, send, test } from './support/test';

const card = (page: Page, text: string) => seen(page, 'app-list-page .vm-card').filter({ hasText: text });
/**
 * Limited to the content of the page, so that cards elsewhere, such as in a dialog, don't match.
 */
const line = (page: Page, part: string) => seen(page, 'ion-content ion-card').filter({ hasText: part });

/** Opens the branch that requests the parts. They come from Indiranagar. */
async function openKoramangala(page: Page): Promise<void> {
  // Rajesh has more than one garage, so he chooses one first. Waiting for the dashboard makes sure
  // that the choice is complete before a test goes to another address.
  await openAs(page, people.rajesh, '/choose-garage');
  await page.getByText('Shree Ganesh Motors Koramangala').click();
  await expect(page).toHaveURL(/tabs\/dashboard$/);
}

test('requested parts arrive in two deliveries, and the stock of both branches is correct after each step', async ({
  page,
  browser,
  pageErrors,
}) => {
  test.slow();
  // A context has its own cookies and storage, so Anita and Rajesh can be signed in at the same
  // time.
  const supplier = await (await browser.newContext()).newPage();
  await openAs(supplier, people.anita, '/inter-branch-stock-transfer');
  await openKoramangala(page);
  const [pads, bulb] = ['BR-1008', 'EL-1009'];
  // A branch that has no stock entry for a part counts as 0, so the sums below work for it too.
  const [[padsThere = 0, padsHere = 0], [bulbsThere = 0, bulbsHere = 0]] = [
    await stockOfBranches(page, pads),
    await stockOfBranches(page, bulb),
  ];
  // Both pairs count from the start of the test, not from the previous step: first what has left
  // the supplier, then what has arrived. [4, 0] means that four pieces are on the way.
  const expectMoved = async (movedPads: [number, number], movedBulbs: [number, number]) => {
    expect(await stockOfBranches(page, pads)).toEqual([padsThere - movedPads[0], padsHere + movedPads[1]]);
    expect(await stockOfBranches(page, bulb)).toEqual([bulbsThere - movedBulbs[0], bulbsHere + movedBulbs[1]]);
  };

  await page.goto('/inter-branch-stock-transfer');
  await press(page, 'New request');
  await page.getByRole('button', { name: 'Choose branch' }).click();
  // Without exact, the name would also match Shree Ganesh Motors Koramangala.
  await page.getByRole('radio', { name: 'Shree Ganesh Motors', exact: true }).click();
  await press(page, 'OK');
  for (const part of [pads, bulb]) await dialog(page).getByRole('checkbox', { name: part }).click();
  await press(page, 'Choose');
  // Only the pads get a quantity. The bulbs have none, so the request is invalid.
  await line(page, pads).getByLabel('Request qty').fill('4');
  await press(page, 'Send request');
  await press(page, 'Confirm');
  await expect(page.locator('ion-alert')).toContainText('Invalid parts');
  await press(page, 'OK');
  await line(page, bulb)
    .getByLabel('Request qty')
    .fill(String(bulbsThere + 1));
  // phones unload the page while the user is in another app
  await reload(page, `"${bulbsThere + 1}"`);
  // Both the selected parts and their quantities have to come back after the reload.
  await expect(line(page, pads).getByLabel('Request qty')).toHaveValue('4');
  // The bulbs are still one more than the supplier has. Cancel returns to the form, where the
  // quantity can be lowered.
  await press(page, 'Send request');
  await press(page, 'Confirm');
  await expect(page.locator('ion-alert')).toContainText('Exceeded part quantity');
  await press(page, 'Cancel');
  await line(page, bulb).getByLabel('Request qty').fill('2');
  await loseAnswer(page, '**/stock_in_request/');
  await press(page, 'Send request');
  await press(page, 'Confirm');
  // The confirmation must be closed before the buttons are pressed again, or the second attempt
  // could hit the old one.
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await press(page, 'Send request');
  await press(page, 'Confirm');
  // One of the two is the request sent here. If the repeated attempt had stored it twice, there
  // would be three.
  await expect(card(page, 'Requested')).toHaveCount(2);
  // Keeps a text like "# 12", which finds the same card after its status has changed.
  const number = (await card(page, 'Requested').first().locator('.vm-cover').innerText()).match(/# \d+/)![0];

  /** In the supplying branch, opens the newest delivery with this status, selects these parts and presses the buttons. */
  const deliver = async (status: string, parts: string[], button: string, confirm: string) => {
    // Loading the page again shows the supplier what the other branch has done since. The wait at
    // the end is for the list, so the stock is checked after the delivery was saved.
    await supplier.goto('/inter-branch-stock-transfer');
    await supplier.getByText('Branch deliveries').click();
    await card(supplier, status).first().getByRole('button').first().click();
    for (const part of parts) await line(supplier, part).getByRole('checkbox').click();
    await press(supplier, button);
    await press(supplier, confirm);
    await expect(supplier.getByText('Branch deliveries')).toBeVisible();
  };
  await deliver('Requested', [pads], 'Reserve parts', 'Confirm');
  // Reserving moves no stock in either branch.
  await expectMoved([0, 0], [0, 0]);
  // No part is selected here, since the pads are already reserved. Transit takes the 4 pads from
  // the supplier, and they belong to neither stock until they are received.
  await deliver('Partly reserved', [], 'Transit parts', 'Transit request');
  await expectMoved([4, 0], [0, 0]);

  const receive = async () => {
    // The supplier has changed the request in another browser, so the list has to be loaded again
    // before the card is opened.
    await press(page, 'Refresh');
    await card(page, number).getByRole('button').first().click();
    await press(page, 'Receive');
    await press(page, 'Confirm');
  };
  // The first attempt to receive fails, and the form stays open. The rack is entered and the same
  // buttons are pressed again, which must add the 4 pads once.
  await failNext(page, { method: 'PUT', path: 'oms/garage/:g/inter_branch_transfer/stock_in_request/:id', status: 500 });
  await receive();
  await line(page, pads).getByLabel('Rack ID').fill('R1');
  await press(page, 'Receive');
  await press(page, 'Confirm');
  await expect(card(page, number)).toContainText('Partly received');
  await expectMoved([4, 4], [0, 0]);

  // The bulbs follow as a second delivery of the same request, after the pads have already
  // arrived.
  await deliver('Partly received', [bulb], 'Reserve parts', 'Confirm');
  await deliver('Reserved', [], 'Transit parts', 'Transit request');
  await expectMoved([4, 4], [2, 0]);
  await press(page, 'Refresh');
  await card(page, number).getByRole('button').first().click();
  await expect(line(page, bulb)).toContainText('On the way');
  await expect(line(page, bulb).getByLabel('Rack ID')).toBeEditable();
  // the rack of the brake pads was entered when they were received
  await expect(line(page, pads).getByLabel('Rack ID')).not.toBeEditable();
  await press(page, 'Back');
  // The answer is lost on the last receipt. The page has to find out by itself that the parts were
  // received, instead of adding them again.
  await loseAnswer(page, '**/stock_in_request/*');
  await receive();
  // the parts were received, but the response was lost
  await expect(seen(page, 'app-transfer-status')).toHaveText('Received');
  await press(page, 'Back');
  await expect(card(page, number)).toContainText('Received');
  // Everything that left the supplier has arrived once: 4 pads and 2 bulbs.
  await expectMoved([4, 4], [2, 2]);
  // the browser logged the lost responses as errors
  pageErrors.splice(0);
});

test('a draft that two users edit keeps the changes of both', async ({ page }) => {
  await openKoramangala(page);
  const requests = 'oms/garage/4/inter_branch_transfer/stock_in_request';
  const stored = async () =>
    (await send<{ stock_in_request_list: StoredStockInRequest[] }>(page, 'GET', `${requests}?statuses=DRAFT`)).stock_in_request_list[0]!;
  const draft = await stored();
  // The draft must start with two parts: the user edits the first, and the colleague adds the
  // second.
  const [first, second] = draft.parts_list.map(({ part }) => part.part_name) as [string, string];
  // Plays the colleague by replacing the parts of the stored draft. Fields that are undefined are
  // left out of JSON, so the old updated_at is not sent along.
  const storeParts = (parts_list: StoredStockInRequest['parts_list']) =>
    send(page, 'PUT', `${requests}/${draft.stock_in_request_id}`, { ...draft, updated_at: undefined, parts_list });
  // Takes the second part out before the page opens the draft, so that adding it later is a change
  // the user hasn't seen.
  await storeParts(draft.parts_list.slice(0, 1));

  await page.goto('/inter-branch-stock-transfer');
  await card(page, 'Draft').getByRole('button').first().click();
  await line(page, first).getByLabel('Request qty').fill('7');
  const [{ part_id, requested_quantity }] = draft.parts_list.slice(1) as [StoredStockInRequest['parts_list'][number]];
  // Reads the draft again and puts the second part back while the user's 7 is still unsaved on the
  // page.
  await storeParts([...(await stored()).parts_list, { part_id, requested_quantity } as StoredStockInRequest['parts_list'][number]]);
  // Saving is refused once. The page then shows the colleague's part next to the user's own
  // quantity, and the second attempt stores both.
  await press(page, 'Add to draft');
  await press(page, 'Confirm');
  await expect(page.getByText('A colleague has just changed this request')).toBeVisible();
  await expect(line(page, second).getByLabel('Request qty')).toHaveValue(String(requested_quantity));
  await press(page, 'Add to draft');
  await press(page, 'Confirm');
  await expect(card(page, 'Draft')).toContainText('Parts count 2');
  expect((await stored()).parts_list.map((part) => part.requested_quantity)).toEqual([7, requested_quantity]);

  await card(page, 'Draft').getByRole('button').first().click();
  await line(page, first).getByLabel('Request qty').fill('8');
  // Deletes the draft while the user is editing it. The first attempt only reports this, and the
  // second one sends the parts as a new request, so no draft is left.
  await send(page, 'DELETE', `${requests}/${draft.stock_in_request_id}`);
  await press(page, 'Send request');
  await press(page, 'Confirm');
  await expect(page.getByText('This draft has been deleted.')).toBeVisible();
  await press(page, 'Send request');
  await press(page, 'Confirm');
  await expect(card(page, 'Requested').first()).toContainText('Parts count 2');
  await expect(card(page, 'Draft')).toHaveCount(0);
});

test('a part is added to the draft of a request from the list of stock in all branches', async ({ page }) => {
  await openKoramangala(page);
  await page.locator('ion-tab-button', { hasText: 'Inventory' }).click();
  await page.getByRole('searchbox', { name: 'Search part' }).fill('Brake pads');
  await page.locator('app-stock-table .vm-card', { hasText: 'Brake pads' }).first().click();
  await press(page, 'Stock available');
  // The digit after the name keeps out the row of Koramangala, where another word follows.
  const branch = page.getByRole('row', { name: /^Shree Ganesh Motors \d/ });
  await branch.getByRole('button').click();

  const add = async (quantity: string) => {
    await press(page, 'Add to this');
    await page.locator('ion-alert').getByPlaceholder('Qty').fill(quantity);
    await press(page, 'Add to draft');
  };
  // An empty and a negative quantity are both refused. After the negative one the prompt is still
  // open, so Cancel closes it before the next try.
  await add('');
  await expect(page.getByText('You have not entered any quantity')).toBeVisible();
  await add('-5');
  await expect(page.getByText('At least 0')).toBeVisible();
  await press(page, 'Cancel');
  await add('3');
  // the draft keeps its previous parts
  await expect(card(page, 'Draft')).toContainText('Parts count 3');
  await press(page, 'Back');

  await press(page, 'New branch request');
  await press(page, 'One more');
  // Leaving with a changed quantity asks first, and Cancel returns to the form with the part still
  // in it.
  await press(page, 'Back');
  await press(page, 'Cancel');
  await press(page, 'Add to draft');
  await press(page, 'Confirm');
  await expect(page).toHaveURL(/inventory/);
  await page.goto('/inter-branch-stock-transfer');
  await press(page, 'Filter');
  await page.getByRole('checkbox', { name: 'Draft' }).click();
  await press(page, 'OK');
  // The new request became a draft of its own instead of being added to the existing one, so there
  // are two.
  await expect(card(page, 'Draft')).toHaveCount(2);
  await card(page, 'Draft').first().getByRole('button', { name: 'Delete draft' }).click();
  await press(page, 'Delete request');
  await expect(page.getByText(/^Request \d+ was deleted$/)).toBeVisible();
  await expect(card(page, 'Draft')).toHaveCount(1);
});

test("a part that is new to the branch gets the branch's own tax category with the same rate", async ({ page }) => {
  await openKoramangala(page);
  // Each garage has its own tax categories, so the same rate of 5 can have a different id in each.
  // The rate is what connects them.
  const reducedIn = async (garage_id: number) => {
    const taxes = await send<TaxCategory[]>(page, 'GET', `oms/tax_category?garage_id=${garage_id}`);
    return taxes.find(({ total_value }) => total_value === 5)!.tax_category_id;
  };
  const siren = { garage_id: 1, type: 'PART', part_name: 'Siren', part_number: 'SI-1', mrp: 105, is_generic: true, active: true };
  // The siren is created in garage 1 only, with the category of that garage, and gets stock there
  // so that it can be requested.
  const { part_id } = await send<PartRecord>(page, 'POST', 'oms/part', { ...siren, tax_category_id: await reducedIn(1) });
  await send(page, 'POST', 'oms/stock', { garage_id: 1, part_id, type: 'PART', running_stock: 3, active: true });

  await page.goto('/inter-branch-stock-transfer');
  await press(page, 'New request');
  await page.getByRole('button', { name: 'Choose branch' }).click();
  await page.getByRole('radio', { name: 'Shree Ganesh Motors', exact: true }).click();
  await press(page, 'OK');
  await dialog(page).getByRole('checkbox', { name: 'SI-1' }).click();
  await press(page, 'Choose');
  // Copies the part to the requesting branch. The quantity field appears afterwards, and waiting
  // for it keeps the API call below from coming too early.
  await press(page, 'Add to master');
  await expect(line(page, 'SI-1').getByLabel('Request qty')).toBeVisible();
  const [copiedPart] = await send<PartRecord[]>(page, 'GET', 'oms/part?garage_id=4&part_name=Siren');
  // The copy must refer to the category of garage 4. The id from garage 1 would belong to another
  // branch.
  expect(copiedPart).toMatchObject({ part_name: 'Siren', garage_id: 4, tax_category_id: await reducedIn(4) });
});
