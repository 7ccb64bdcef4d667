/*
 * Runs stock audits from the first count to the adjusted stock and the report, with counts that
 * can't be saved at once. Counts typed by the user are kept in the browser until the backend has
 * accepted them, and the number shown as not saved yet is the visible sign of that. The tests
 * check both sides of this: counts survive failures and page changes, but are discarded once the
 * audit is completed or deleted by somebody else. The stock itself is read through the API,
 * because the page alone wouldn't prove that it was changed just once.
 */
import { expect, failNext, loseAnswer, openAs, press, seen, send, test } from './support/test';

/**
 * The few fields of the stock list that the first test reads. Its search takes the first hit, so
 * at least one part must match.
 */
interface Stock {
  stock_master_response_list: { part_id: number; running_stock: number; part: { part_display_name: string } }[];
}

test('the counts of an audit are kept after a failure, on other pages and after reopening, and change the stock only once', async ({
  page,
}) => {
  await openAs(page, undefined, '/tabs/private/inventory/444');
  const stockOf = async (name: string) =>
    (await send<Stock>(page, 'GET', `oms/stock/v2?garage_id=1&search_string=${name}`)).stock_master_response_list[0]!;
  const { running_stock, part } = await stockOf('wiper');
  // The line and its field are looked up anew at each use, so they also work after the audit was
  // left and opened again.
  const line = seen(page, 'app-audit-line').filter({ hasText: part.part_display_name });
  const count = line.getByLabel('Actual stock');
  const search = (text: string) => page.getByRole('searchbox', { name: 'Search part' }).filter({ visible: true }).fill(text);

  await press(page, 'More');
  await press(page, 'Stock audit');
  await press(page, 'Stock audit');
  await press(page, 'Start');
  await expect(page.locator('ion-alert')).toContainText(/Open orders: \d+,\s+Work in progress \d+,\s+Ready orders \d+/);
  await press(page, 'OK');
  await page.getByRole('radio', { name: 'Partial audit' }).click();
  await press(page, 'Start');
  await press(page, 'Confirm');
  await search('wiper');
  // A negative count is refused before anything is saved, whereas the stock itself may well be
  // below zero.
  await count.fill('-1');
  await press(page, 'Save as draft');
  await expect(page.getByText('At least 0')).toBeVisible();
  // The count is derived from the current stock, so the difference is 3 whatever the sample data
  // contains.
  await count.fill(String(running_stock + 3));
  await expect(line).toContainText('Stock diff: 3');
  await line.getByRole('button', { name: 'Info' }).click();
  await expect(page.getByText('Stock-in/stock-out data')).toBeVisible();
  await press(page, 'Back');
  // The count can't be stored in the backend this time, so it has to remain as an unsaved one.
  await failNext(page, { method: 'PUT', path: 'oms/stock_audit/part/:id', status: 500 });
  await press(page, 'Save as draft');
  await expect(page.getByText('Not saved yet: 1')).toBeVisible();

  // This loads the whole app again, so the count can't come from memory any more.
  await page.goto('/tabs/private/stock-audit');
  await expect(page.locator('app-table')).toContainText('Not saved yet: 1');
  await page.getByRole('button', { name: 'Edit' }).first().click();
  await search('wiper');
  await expect(count).toHaveValue(String(running_stock + 3));
  await loseAnswer(page, '**/oms/stock_audit/*');
  // In the first round the backend adjusts the stock, but its response is lost, so the app reports
  // a connection problem. In the second round the backend refuses, because the audit is completed
  // by then.
  for (const message of [/internet/i, 'This audit is already completed']) {
    await press(page, 'Perform adjustment');
    await press(page, 'Confirm');
    await expect(page.getByText(message)).toBeVisible();
  }
  await expect(page.getByText('View stock audit')).toBeVisible();
  await expect(count).not.toBeEditable();
  // A second adjustment would have been noticed here if it had added the difference again: the
  // stock has grown by 3, not by 6.
  expect((await stockOf('wiper')).running_stock).toBe(running_stock + 3);
});

test('a full audit needs a count for each part, lists the missing ones completely, and creates its report in the background', async ({
  page,
}) => {
  // Without any order counts, the audit starts at once. The first test covers the message about
  // open orders that would otherwise have to be confirmed.
  await page.route('**/oms/order/count?*', (route) => route.fulfill({ json: [] }));
  await openAs(page, undefined, '/tabs/private/create-stock-audit');
  await press(page, 'Start');
  await page.getByText("Only parts that aren't counted yet").click();
  const lines = page.locator('app-audit-line');
  // The name is noted before the page is turned. This part was shown but not counted, so it still
  // matches the filter and could wrongly turn up again.
  const second = await lines.nth(1).getByRole('heading').innerText();
  // The field is empty at first, and one click on the button makes it 1.
  await lines.first().getByRole('button', { name: 'One more' }).click();
  await press(page, 'Next >');
  await expect(page.getByText('Counted: 1', { exact: true })).toBeVisible();
  // parts that were already shown aren't listed again
  await expect(lines.filter({ hasText: second })).toHaveCount(0);
  await press(page, 'Perform adjustment');
  await expect(page.getByText('Incomplete audit')).toBeVisible();
  await press(page, 'OK');

  // this part was counted by mistake
  await page.getByText("Only parts that aren't counted yet").click();
  await expect(lines.first().getByLabel('Actual stock')).toHaveValue('1');
  // An empty field means that the part isn't counted, which is different from a count of 0. The
  // number of counted parts must therefore disappear.
  await lines.first().getByLabel('Actual stock').fill('');
  await press(page, 'Next >');
  await expect(page.getByText(/^Counted:/)).toHaveCount(0);
  // Going back proves that the removal was kept and that the old count of 1 doesn't return.
  await press(page, '< Prev');
  await expect(lines.first().getByLabel('Actual stock')).toHaveValue('');

  await page.goto('/tabs/private/stock-audit');
  await page.getByRole('button', { name: 'View' }).first().click();
  await expect(lines.first().getByLabel('Actual stock')).not.toBeEditable();
  const requestReport = async () => {
    await press(page, 'Options');
    await page.getByRole('button', { name: 'Generate / download CSV report' }).click();
  };
  await requestReport();
  await expect(page.getByText('Your table is being created')).toBeVisible();
  await press(page, 'OK');
  // The report is created in the background, so it is asked for repeatedly until the answer is a
  // text that ends in csv. Each round starts to wait before it clicks, otherwise a quick response
  // could be missed.
  await expect(async () => {
    const report = page.waitForResponse('**/oms/stock_audit/report/*');
    await press(page, 'Refresh');
    expect(await (await report).json()).toMatch(/csv$/);
  }).toPass();
  // The finished report opens in a new tab. The wait has to begin before the click that opens it.
  const sheet = page.context().waitForEvent('page');
  await requestReport();
  await sheet;
});

test('if a colleague completes or deletes the audit, the user is told, and no unsaved counts remain', async ({ page, pageErrors }) => {
  await openAs(page, undefined, '/tabs/private/stock-audit');
  const lines = seen(page, 'app-audit-line');
  // Creates a draft through the API and opens it from the list, which is loaded afterwards so that
  // it contains the new audit. The count of 7 is typed but not saved, and the name of its part is
  // returned for the message that is expected later.
  const startAudit = async () => {
    const { stock_audit_id } = await send<{ stock_audit_id: number }>(page, 'POST', 'oms/stock_audit', {
      garage_id: 1,
      status: 'DRAFT',
      is_partial: true,
    });
    await page.goto('/tabs/private/stock-audit');
    await page.getByRole('button', { name: 'Edit' }).first().click();
    await lines.first().getByLabel('Actual stock').fill('7');
    await expect(page.getByText('Not saved yet: 1')).toBeVisible();
    return { stock_audit_id, name: await lines.first().getByRole('heading').innerText() };
  };

  const completed = await startAudit();
  const { stock_audit_part_maps } = await send<{ stock_audit_part_maps: { stock_audit_part_map_id: number }[] }>(
    page,
    'GET',
    `oms/stock_audit/${completed.stock_audit_id}?garage_id=1`,
  );
  const { stock_audit_part_map_id } = stock_audit_part_maps[1]!;
  const parts_list = [{ stock_audit_part_map_id, actual_stock: 5 }];
  // This request plays the colleague: it completes the audit behind the back of the open page,
  // which still holds the unsaved 7.
  await send(page, 'PUT', `oms/stock_audit/${completed.stock_audit_id}`, {
    garage_id: 1,
    parts_list,
    is_partial: true,
    status: 'COMPLETED',
  });
  await press(page, 'Refresh');
  // The count can't be saved any more, so the user is shown the part and the number before they
  // are dropped, and can write them down.
  await expect(page.locator('ion-alert')).toContainText(`${completed.name}: 7`);
  await press(page, 'OK');
  await expect(page.getByText('View stock audit')).toBeVisible();
  await expect(page.getByText('Not saved yet')).toHaveCount(0);

  const deleted = await startAudit();
  await send(page, 'DELETE', `oms/stock_audit/${deleted.stock_audit_id}`);
  await press(page, 'Save as draft');
  await expect(page.getByText('This audit was deleted')).toBeVisible();
  // The specific message must replace the general one for failed requests, not appear beside it.
  await expect(page.getByText('Something went wrong')).toHaveCount(0);
  await expect(seen(page, 'app-table')).toBeVisible();
  // A missing entry and an empty object both mean that no counts are left, so the test accepts
  // either.
  expect(await page.evaluate(() => localStorage.getItem('vm.DRAFT_AUDIT_COUNTS') ?? '{}')).toBe('{}');
  pageErrors.splice(0);
});
