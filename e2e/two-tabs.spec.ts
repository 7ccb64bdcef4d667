import type { Page } from '@playwright/test';
import { findOrders, rows } from './support/orders';
import { addFirst, answer, expect, field, openAs, people, press, says, searchField, seen, send, test } from './support/test';

/** What is typed is kept after a pause. */
const KEPT = 500;

async function openTabs(page: Page, address: string): Promise<[Page, Page]> {
  await openAs(page, people.anita, address);
  const tabs = [page, await page.context().newPage()] as [Page, Page];
  for (const tab of tabs) {
    // a phone drops a page that isn't in sight without a word to it
    await tab.addInitScript(() => addEventListener('pagehide', (event) => event.stopImmediatePropagation(), { capture: true }));
    await tab.goto(address);
  }
  return tabs;
}

async function takeIn(page: Page, visit: string, plate: string): Promise<void> {
  await page.bringToFront();
  await page.goto(`/create-customer/${visit}`);
  await searchField(page).fill(plate);
  await seen(page, 'ion-item').filter({ hasText: plate }).first().click();
  await press(page, 'Next');
}

const requests = (page: Page) => page.getByPlaceholder('Customer requests/complaints').filter({ visible: true }).first();

async function shows(page: Page, request: string, count: number): Promise<void> {
  await expect(requests(page)).toHaveValue(request);
  await expect(rows(page)).toHaveCount(count);
}

test('two tabs write a new order each, and neither goes on with the other one', async ({ page }) => {
  test.slow();
  const [one, two] = await openTabs(page, '/');
  await takeIn(two, 'two', 'KA03');
  await says(two, 'Repair order');
  await takeIn(one, 'one', 'KA01');
  await addFirst(one, 'Add service');
  await requests(one).fill('Brakes squeal');
  await one.waitForTimeout(KEPT);

  // nothing is written there yet
  await two.bringToFront();
  await two.reload();
  await shows(two, '', 0);
  await addFirst(two, 'Add part');
  await addFirst(two, 'Add service');
  await requests(two).fill('Wipers smear');
  await two.waitForTimeout(KEPT);
  for (const [tab, request, count] of [
    [one, 'Brakes squeal', 1],
    [two, 'Wipers smear', 2],
  ] as const) {
    await tab.bringToFront();
    await tab.reload();
    await shows(tab, request, count);
    await tab.goBack();
    await expect(searchField(tab)).toBeVisible();
    await tab.goForward();
    await shows(tab, request, count);
  }

  // what one of them stores is offered no more, what the other one writes is
  await press(two, 'Reset');
  await answer(two, 'OK');
  await addFirst(two, 'Add service');
  await rows(two).first().getByLabel('Rate').fill('100');
  await press(two, 'Continue');
  await press(two, 'Create repair order');
  await press(two, 'Without signature');
  await says(two, 'Order created successfully');
  await takeIn(two, 'three', 'KA03');
  await answer(two, 'Yes');
  await shows(two, 'Brakes squeal', 1);
  await one.bringToFront();
  await one.reload();
  await shows(one, 'Brakes squeal', 1);
});

async function write(page: Page, request: string): Promise<void> {
  await requests(page).fill(request);
  await page.waitForTimeout(KEPT);
}

test('an order begins with the draft that was answered with "Yes", or empty, whatever other tabs write until then', async ({ page }) => {
  test.slow();
  const [one, two] = await openTabs(page, '/');
  await send(page, 'POST', 'customer/garage/1/property/v1', {
    garage_id: 1,
    property_name: 'isInspectionEnabled',
    property_value: 'true',
  });
  for (const tab of [one, two]) await tab.goto('/');
  await takeIn(two, 'two', 'KA03');
  await says(two, 'Choose inspection');
  await takeIn(one, 'one', 'KA01');
  await press(one, 'Skip inspection');
  await addFirst(one, 'Add service');
  await write(one, 'Brakes squeal');
  await two.bringToFront();
  await press(two, 'Skip inspection');
  await shows(two, '', 0);

  // a step back and on again leads to one's own order
  await write(two, 'Wipers smear');
  await two.goBack();
  await press(two, 'Skip inspection');
  await shows(two, 'Wipers smear', 0);
  await two.goBack();
  await says(two, 'Choose inspection');
  await two.goBack();
  await expect(searchField(two)).toBeVisible();
  await one.bringToFront();
  await write(one, 'Brakes squeal loudly');
  await two.bringToFront();
  await press(two, 'Next');
  await expect(two.getByText(/Continue draft for KA03/)).toBeVisible();
  await answer(two, 'Yes');
  await one.bringToFront();
  await write(one, 'Brakes squeal in the rain');
  await two.bringToFront();
  await press(two, 'Skip inspection');
  await shows(two, 'Wipers smear', 0);

  await takeIn(two, 'three', 'KA03');
  await answer(two, 'No');
  await one.bringToFront();
  await write(one, 'Brakes squeal again');
  await two.bringToFront();
  await press(two, 'Skip inspection');
  await shows(two, '', 0);
});

test('an order that two tabs wrote on is stored by one of them, and the other one is asked', async ({ page }) => {
  test.slow();
  const [one, two] = await openTabs(page, '/');
  const store = async (tab: Page) => {
    await press(tab, 'Continue');
    await press(tab, 'Create repair order');
    await press(tab, 'Without signature');
  };
  const latest = async () =>
    (await findOrders(page, 'order_type=REPAIR_ORDER'))
      .slice(0, 2)
      .map((order) => [order.services_break_up.length, order.parts_break_up.length]);
  const [before] = await latest();
  await takeIn(one, 'one', 'KA01');
  await addFirst(one, 'Add service');
  await rows(one).first().getByLabel('Rate').fill('100');
  await one.waitForTimeout(KEPT);
  await takeIn(two, 'two', 'KA01');
  await answer(two, 'Yes');
  await addFirst(two, 'Add part');
  await rows(two).last().getByLabel('Rate').fill('50');
  await store(two);
  await says(two, 'Order created successfully');

  await one.bringToFront();
  await store(one);
  await says(one, 'This order is stored already');
  await answer(one, 'Cancel');
  expect(await latest()).toEqual([[1, 1], before]);
  await press(one, 'Create repair order');
  await answer(one, 'Save as another one');
  await says(one, 'Order created successfully');
  expect(await latest()).toEqual([
    [1, 0],
    [1, 1],
  ]);
});

for (const [address, begin] of [
  ['/create-customer', 'Add new vehicle'],
  ['/customer-book-appointment', undefined],
] as const)
  test(`two tabs take down somebody new each at ${address}, and the next visit offers the latest`, async ({ page }) => {
    const [one, two] = await openTabs(page, '/');
    const names = [
      [one, 'Asha Rao'],
      [two, 'Ravi Menon'],
    ] as const;
    for (const [tab, name] of names) {
      await tab.bringToFront();
      await tab.goto(`${address}/${name.slice(0, 4)}`);
      await searchField(tab).fill('KA01ZZ9999');
      if (begin) await press(tab, begin);
      await field(tab, 'Customer name').fill(name);
      await tab.waitForTimeout(KEPT);
    }
    for (const [tab, name] of names) {
      await tab.bringToFront();
      await tab.reload();
      await expect(field(tab, 'Customer name')).toHaveValue(name);
      await tab.goto('/');
      await tab.goBack();
      await expect(field(tab, 'Customer name')).toHaveValue(name);
      await tab.waitForTimeout(KEPT);
    }
    await two.goto(`${address}/next`);
    await two.getByText('Continue where you left off').click();
    await expect(field(two, 'Customer name')).toHaveValue('Ravi Menon');
  });
