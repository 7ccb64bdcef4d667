import type { Page } from '@playwright/test';
import { rows } from './support/orders';
import { addFirst, answer, expect, field, openAs, people, press, says, searchField, seen, test } from './support/test';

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
    }
    await two.goto(`${address}/next`);
    await two.getByText('Continue where you left off').click();
    await expect(field(two, 'Customer name')).toHaveValue('Ravi Menon');
  });
