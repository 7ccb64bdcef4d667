/*
 * Sends parts from one branch to another through the delivery pages and compares the stock of both
 * branches before and after. The page always shows the supplying side, while API calls play the
 * requesting branch or a colleague and so change data behind the open page. Stock pairs hold the
 * supplier first and the requester second. Parts leave the supplier's stock when they go into
 * transit and reach the other branch only when it receives them. Lost answers and outdated pages
 * must neither repeat a delivery nor hide a change.
 */
import type { Page } from '@playwright/test';
import type { StoredStockInRequest, StoredStockOutRequest } from '#backend/transfers';
import { findStock, stockOfBranches } from './support/stock';
import { dialog, expect, loseAnswer, openAs, people, press, reload, seen, send, test } from './support/test';

// Rajesh works in Indiranagar, which supplies the parts, and also owns Koramangala, which requests them
const [SUPPLIER, REQUESTER] = [1, 4];
const REQUESTS = `oms/garage/${REQUESTER}/inter_branch_transfer/stock_in_request`;

const lineOf = (page: Page, name: string) => seen(page, 'app-delivery-line').filter({ hasText: name });
const cards = (page: Page) => seen(page, '.vm-card');

/**
 * Signs in again and loads the list, so requests made over the API before this call are shown.
 */
async function openDeliveries(page: Page): Promise<void> {
  await openAs(page, people.rajesh, '/inter-branch-stock-transfer');
  await page.getByText('Branch deliveries').click();
}

test('requested parts are sent to the other branch in two deliveries, each only once', async ({ page, pageErrors }) => {
  await openAs(page, people.rajesh);
  const [battery, bulb] = [(await findStock(page, SUPPLIER, 'EL-1010'))!, (await findStock(page, SUPPLIER, 'EL-1009'))!];
  const before = await Promise.all([stockOfBranches(page, 'EL-1010'), stockOfBranches(page, 'EL-1009')]);
  const all = battery.running_stock!;
  // Asks for two batteries more than there are. With 6 in stock, 8 are requested, so reserving the
  // full quantity has to fail.
  const parts_list = [
    { part_id: battery.part_id, requested_quantity: all + 2 },
    { part_id: bulb.part_id, requested_quantity: 3 },
  ];
  const requested = { to_garage_id: SUPPLIER, status: 'REQUESTED', comment: '', parts_list };
  const { stock_in_request_id: id } = await send<StoredStockInRequest>(page, 'POST', `${REQUESTS}/`, requested);
  // Plays the requesting branch. It reads the request again before each update, because parts_list
  // must contain what the supplier has sent since. The inner name all is the list of requests and
  // hides the battery quantity outside.
  const receive = async (status: string) => {
    const { stock_in_request_list: all } = await send<{ stock_in_request_list: StoredStockInRequest[] }>(page, 'GET', REQUESTS);
    const sent = all.find(({ stock_in_request_id }) => stock_in_request_id === id)!;
    await send(page, 'PUT', `${REQUESTS}/${id}`, { ...requested, status, parts_list: sent.parts_list });
  };

  await openDeliveries(page);
  await cards(page).first().getByRole('button').first().click();
  const released = lineOf(page, 'EL-1010').getByLabel('Released qty');
  // Only the batteries are selected. The bulbs stay behind for the second delivery.
  await lineOf(page, 'EL-1010').getByRole('checkbox').click();
  await press(page, 'Reserve parts');
  await press(page, 'Confirm');
  await expect(page.getByText('Part released is greater than available quantity in stock')).toBeVisible();
  // One more than the stock, then one less: with 6 batteries the field goes from 7 to 6, the
  // highest quantity that can be released.
  await released.fill(String(all + 1));
  await lineOf(page, 'EL-1010').getByRole('button', { name: 'One less' }).click();
  await expect(released).toHaveValue(String(all));
  // The corrected quantity has to survive a reload before anything is reserved.
  await reload(page, `"released":${all}`);
  await expect(released).toHaveValue(String(all));

  // the delivery is stored, but the response is lost
  await loseAnswer(page, `**/stock_out_request/${id}`);
  await press(page, 'Reserve parts');
  await press(page, 'Confirm');
  await expect(lineOf(page, 'EL-1010')).toContainText('Ready for transit');
  // Removes the errors that the lost response left in the list.
  pageErrors.splice(0);
  await press(page, 'Transit parts');
  // The double click must take the batteries out of stock once.
  await page.getByRole('button', { name: 'Transit request' }).dblclick();
  await expect(cards(page).first()).toContainText('Partly on the way');
  // The supplier has no batteries left, but the other branch has its old number until it confirms
  // the arrival.
  expect(await stockOfBranches(page, 'EL-1010')).toEqual([0, before[0][1]]);

  // the other branch receives the first parts before the others are sent
  await cards(page).first().getByRole('button').first().click();
  await lineOf(page, 'EL-1009').getByRole('checkbox').click();
  // Changes the transfer while the page still shows the state before it. The next transit is
  // therefore refused, and the bulbs have to be reserved first.
  await receive('PARTIAL_RECEIVED');
  await press(page, 'Transit parts');
  await press(page, 'Transit request');
  await expect(page.getByText('This transfer has changed')).toBeVisible();
  await press(page, 'Reserve parts');
  await press(page, 'Confirm');
  await expect(cards(page).first()).toContainText('Reserved');
  await cards(page).first().getByRole('button').first().click();
  await press(page, 'Transit parts');
  await press(page, 'Transit request');
  await expect(cards(page).first()).toContainText('On the way');
  // This update sends the complete parts list again, including the batteries received earlier. The
  // checks below show that they are added once: the whole battery stock and 3 bulbs have moved.
  await receive('RECEIVED');
  expect(await stockOfBranches(page, 'EL-1010')).toEqual([0, before[0][1]! + all]);
  expect(await stockOfBranches(page, 'EL-1009')).toEqual([before[1][0]! - 3, before[1][1]! + 3]);
});

test("a request whose parts a colleague has reserved can't be rejected from an outdated page", async ({ page, pageErrors }) => {
  await openDeliveries(page);
  const deliveries = `oms/garage/${SUPPLIER}/inter_branch_transfer/stock_out_request`;
  const answer = await send<{ stock_out_request_list: StoredStockOutRequest[] }>(page, 'GET', `${deliveries}?statuses=REQUESTED`);
  // The cards show id, while the address of the API needs stock_out_request_id.
  const { stock_out_request_id, parts_list, id } = answer.stock_out_request_list[0]!;
  await cards(page)
    .filter({ hasText: `# ${id}` })
    .getByRole('button')
    .first()
    .click();
  await expect(lineOf(page, '').first()).toBeVisible();
  // Stands for a colleague who reserves one piece of each part. It happens after the page has
  // loaded the request, so the page still takes it for a new one.
  const reserved = parts_list.map((line) => ({ ...line, dispatched_quantity: 1, status: 'CHECKED' }));
  await send(page, 'PUT', `${deliveries}/${stock_out_request_id}`, { status: 'RESERVED', comment: '', parts_list: reserved });
  await press(page, 'Reject request');
  await press(page, 'Confirm');
  await expect(page.getByText('A colleague has changed this')).toBeVisible();
  // The refusal also brings the page up to date, which lets the user decide again with the right
  // status.
  await expect(seen(page, 'app-transfer-status')).toHaveText('Reserved');
  pageErrors.splice(0);
  // after seeing the colleague's change, the user may reject the request
  await press(page, 'Reject request');
  await press(page, 'Confirm');
  await expect(cards(page).filter({ hasText: `# ${id}` })).toContainText('Cancelled');
});

test("a branch sends parts without a request, except those that the other branch doesn't list", async ({ page, pageErrors }) => {
  await openAs(page, people.rajesh);
  // Creates a part with stock in the supplying branch alone, so the other branch doesn't list it.
  const details = { part_name: 'Sunroof seal', part_number: 'SR-1', mrp: 10 };
  const { part_id } = await send<{ part_id: number }>(page, 'POST', `oms/part?garage_id=${SUPPLIER}`, details);
  await send(page, 'POST', 'oms/stock', { garage_id: SUPPLIER, part_id, running_stock: 5 });
  const [here, there] = await stockOfBranches(page, 'EL-1009');

  await openDeliveries(page);
  await press(page, 'New delivery');
  await press(page, 'Choose branch –');
  await page.getByRole('radio', { name: 'Koramangala' }).click();
  await press(page, 'OK');
  // Each search narrows the list to one part. The first selection has to last while the second
  // part is searched.
  for (const name of ['SR-1', 'EL-1009']) {
    await dialog(page).getByRole('searchbox').fill(name);
    await dialog(page).getByRole('checkbox', { name }).click();
  }
  await dialog(page).getByRole('button', { name: 'Choose' }).click();
  await expect(dialog(page).getByText('Sunroof seal')).toBeVisible();
  // Drops the seal and leaves the bulbs as the only line of the delivery.
  await press(page, 'Skip above parts');
  await expect(lineOf(page, '')).toHaveCount(1);

  // No quantity has been entered yet, so the delivery is refused.
  await press(page, 'Transit parts');
  await press(page, 'Create new request');
  await expect(page.getByText('Invalid parts')).toBeVisible();
  await press(page, 'OK');
  await lineOf(page, 'EL-1009').getByLabel('Released qty').fill('2');
  // Going back asks first. Cancel stays on the page, and the reload then shows that the quantity
  // was kept as well.
  await page.goBack();
  await press(page, 'Cancel');
  await reload(page, '"released":"2"');
  await expect(lineOf(page, 'EL-1009').getByLabel('Released qty')).toHaveValue('2');

  // The answer to the new delivery is lost, so the user sends it a second time.
  await loseAnswer(page, '**/stock_out_request?*');
  await press(page, 'Transit parts');
  await press(page, 'Create new request');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await press(page, 'Transit parts');
  await press(page, 'Create new request');
  await expect(cards(page).first()).toContainText('Reserved');
  await expect(cards(page).nth(1)).toContainText('On the way');
  // A new delivery is only reserved at first and has to be opened again to go into transit.
  await cards(page).first().getByRole('button').first().click();
  await press(page, 'Transit parts');
  await press(page, 'Transit request');
  await expect(cards(page).first()).toContainText('On the way');
  // Only 2 bulbs have left in spite of the repeated attempt, and none have arrived because the
  // other branch hasn't received them yet.
  expect(await stockOfBranches(page, 'EL-1009')).toEqual([here! - 2, there]);
});
