import type { Page } from '@playwright/test';
import { findOrders, rows } from './support/orders';
import { addFirst, answer, expect, field, openAs, people, press, says, searchField, seen, send, test, waitForDraft } from './support/test';

async function openTabs(page: Page, address: string): Promise<[Page, Page]> {
  await openAs(page, people.anita, address);
  const tabs = [page, await page.context().newPage()] as [Page, Page];
  for (const tab of tabs) {
    // phones unload hidden pages without firing "pagehide"
    await tab.addInitScript(() => addEventListener('pagehide', (event) => event.stopImmediatePropagation(), { capture: true }));
    await tab.goto(address);
  }
  return tabs;
}

async function startOrder(page: Page, visit: string, plate: string): Promise<void> {
  await page.bringToFront();
  await page.goto(`/create-customer/${visit}`);
  await searchField(page).fill(plate);
  await seen(page, 'ion-item').filter({ hasText: plate }).first().click();
  await press(page, 'Next');
}

const requests = (page: Page) => page.getByPlaceholder('Customer requests/complaints').filter({ visible: true }).first();

async function write(page: Page, request: string): Promise<void> {
  await requests(page).fill(request);
  await waitForDraft(page, request);
}

async function expectOrder(page: Page, request: string, count: number): Promise<void> {
  await expect(requests(page)).toHaveValue(request);
  await expect(rows(page)).toHaveCount(count);
}

test('two tabs each edit their own new order', async ({ page }) => {
  test.slow();
  const [firstTab, secondTab] = await openTabs(page, '/');
  await startOrder(secondTab, 'two', 'KA03');
  await says(secondTab, 'Repair order');
  await startOrder(firstTab, 'one', 'KA01');
  await addFirst(firstTab, 'Add service');
  await write(firstTab, 'Brakes squeal');

  // this tab has no input yet
  await secondTab.bringToFront();
  await secondTab.reload();
  await expectOrder(secondTab, '', 0);
  await addFirst(secondTab, 'Add part');
  await addFirst(secondTab, 'Add service');
  await write(secondTab, 'Wipers smear');
  for (const [tab, request, count] of [
    [firstTab, 'Brakes squeal', 1],
    [secondTab, 'Wipers smear', 2],
  ] as const) {
    await tab.bringToFront();
    await tab.reload();
    await expectOrder(tab, request, count);
    await tab.goBack();
    await expect(searchField(tab)).toBeVisible();
    await tab.goForward();
    await expectOrder(tab, request, count);
  }

  // the stored draft of one tab is no longer offered, but the draft of the other tab is
  await press(secondTab, 'Reset');
  await answer(secondTab, 'OK');
  await addFirst(secondTab, 'Add service');
  await rows(secondTab).first().getByLabel('Rate').fill('100');
  await press(secondTab, 'Continue');
  await press(secondTab, 'Create repair order');
  await press(secondTab, 'Without signature');
  await says(secondTab, 'Order created successfully');
  await startOrder(secondTab, 'three', 'KA03');
  await answer(secondTab, 'Yes');
  await expectOrder(secondTab, 'Brakes squeal', 1);
  await firstTab.bringToFront();
  await firstTab.reload();
  await expectOrder(firstTab, 'Brakes squeal', 1);
});

test('a new order starts with the draft that the user has accepted, or empty, whatever other tabs save meanwhile', async ({ page }) => {
  test.slow();
  const [firstTab, secondTab] = await openTabs(page, '/');
  await send(page, 'POST', 'customer/garage/1/property/v1', {
    garage_id: 1,
    property_name: 'isInspectionEnabled',
    property_value: 'true',
  });
  for (const tab of [firstTab, secondTab]) await tab.goto('/');
  await startOrder(secondTab, 'two', 'KA03');
  await says(secondTab, 'Choose inspection');
  await startOrder(firstTab, 'one', 'KA01');
  await press(firstTab, 'Skip inspection');
  await addFirst(firstTab, 'Add service');
  await write(firstTab, 'Brakes squeal');
  await secondTab.bringToFront();
  await press(secondTab, 'Skip inspection');
  await expectOrder(secondTab, '', 0);

  // going back and forward again leads to the tab's own order
  await write(secondTab, 'Wipers smear');
  await secondTab.goBack();
  await press(secondTab, 'Skip inspection');
  await expectOrder(secondTab, 'Wipers smear', 0);
  await secondTab.goBack();
  await says(secondTab, 'Choose inspection');
  await secondTab.goBack();
  await expect(searchField(secondTab)).toBeVisible();
  await firstTab.bringToFront();
  await write(firstTab, 'Brakes squeal loudly');
  await secondTab.bringToFront();
  await press(secondTab, 'Next');
  await expect(secondTab.getByText(/Continue draft for KA03/)).toBeVisible();
  await answer(secondTab, 'Yes');
  await firstTab.bringToFront();
  await write(firstTab, 'Brakes squeal in the rain');
  await secondTab.bringToFront();
  await press(secondTab, 'Skip inspection');
  await expectOrder(secondTab, 'Wipers smear', 0);

  await startOrder(secondTab, 'three', 'KA03');
  await answer(secondTab, 'No');
  await firstTab.bringToFront();
  await write(firstTab, 'Brakes squeal again');
  await secondTab.bringToFront();
  await press(secondTab, 'Skip inspection');
  await expectOrder(secondTab, '', 0);
});

test('if two tabs continue the same draft, the second one asks before it creates another order', async ({ page }) => {
  test.slow();
  const [firstTab, secondTab] = await openTabs(page, '/');
  const createOrder = async (tab: Page) => {
    await press(tab, 'Continue');
    await press(tab, 'Create repair order');
    await press(tab, 'Without signature');
  };
  const latest = async () =>
    (await findOrders(page, 'order_type=REPAIR_ORDER'))
      .slice(0, 2)
      .map((order) => [order.services_break_up.length, order.parts_break_up.length]);
  const [before] = await latest();
  await startOrder(firstTab, 'one', 'KA01');
  await addFirst(firstTab, 'Add service');
  await rows(firstTab).first().getByLabel('Rate').fill('100');
  await waitForDraft(firstTab, '"100"');
  await startOrder(secondTab, 'two', 'KA01');
  await answer(secondTab, 'Yes');
  await addFirst(secondTab, 'Add part');
  await rows(secondTab).last().getByLabel('Rate').fill('50');
  await createOrder(secondTab);
  await says(secondTab, 'Order created successfully');

  await firstTab.bringToFront();
  await createOrder(firstTab);
  await says(firstTab, 'This order is already saved');
  await answer(firstTab, 'Cancel');
  expect(await latest()).toEqual([[1, 1], before]);
  await press(firstTab, 'Create repair order');
  await answer(firstTab, 'Save as another');
  await says(firstTab, 'Order created successfully');
  expect(await latest()).toEqual([
    [1, 0],
    [1, 1],
  ]);
});

/** Which of these texts comes last in the browser's storage, where drafts are sorted by time. */
const latestOf = (page: Page, ...texts: string[]) =>
  page.evaluate((texts) => {
    const drafts = Object.values(localStorage).join('\n');
    return texts.sort((a, b) => drafts.lastIndexOf(b) - drafts.lastIndexOf(a))[0];
  }, texts);

for (const [address, button] of [
  ['/create-customer', 'Add new vehicle'],
  ['/customer-book-appointment', undefined],
] as const)
  test(`two tabs each keep their new customer at ${address}, and the next visit offers the latest one`, async ({ page }) => {
    const [firstTab, secondTab] = await openTabs(page, '/');
    const names = [
      [firstTab, 'Asha Rao'],
      [secondTab, 'Ravi Menon'],
    ] as const;
    for (const [tab, name] of names) {
      await tab.bringToFront();
      await tab.goto(`${address}/${name.slice(0, 4)}`);
      await searchField(tab).fill('KA01ZZ9999');
      if (button) await press(tab, button);
      await field(tab, 'Customer name').fill(name);
      await waitForDraft(tab, name);
    }
    for (const [tab, name] of names) {
      await tab.bringToFront();
      await tab.reload();
      await expect(field(tab, 'Customer name')).toHaveValue(name);
      await tab.goto('/');
      await tab.goBack();
      await expect(field(tab, 'Customer name')).toHaveValue(name);
      // the reopened page saves its draft again, which makes it the latest one
      await expect.poll(() => latestOf(tab, 'Asha Rao', 'Ravi Menon')).toBe(name);
    }
    await secondTab.goto(`${address}/next`);
    await secondTab.getByText('Continue where you left off').click();
    await expect(field(secondTab, 'Customer name')).toHaveValue('Ravi Menon');
  });
