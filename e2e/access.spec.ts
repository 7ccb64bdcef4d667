/*
 * Opens the app's main lists, and then three pages for working on one order, and runs the axe
 * accessibility checker on each. A page passes when findAccessibilityErrors returns an empty
 * array. Each check follows the same order: navigate, wait for visible content, wait for the
 * network to settle, and only then scan.
 */
import type { Page } from '@playwright/test';
import { readFileSync } from 'node:fs';
import { findOrders } from './support/orders';
import { openWith } from './support/session';
import { expect, openAs, says, seen, test } from './support/test';

const axe = readFileSync('node_modules/axe-core/axe.min.js', 'utf8');

interface Finding {
  id: string;
  impact: string;
  nodes: { html: string }[];
}
declare const window: Window & { axe: { run(): Promise<{ violations: Finding[] }> } };

/** The serious accessibility problems that axe finds on the current page. */
async function findAccessibilityErrors(page: Page): Promise<string[]> {
  // Evaluating the library's source defines window.axe in the page. A full page load discards it,
  // so it is injected for each scan.
  await page.evaluate(axe);
  const { violations } = await page.evaluate(() => window.axe.run());
  // Findings with a lower impact, such as moderate, don't fail the test.
  const serious = violations.filter(({ impact }) => ['serious', 'critical'].includes(impact));
  return serious.map(({ id, nodes }) => `${id}: ${nodes[0]!.html.slice(0, 200)}`);
}

const LISTS = {
  home: '/tabs/dashboard',
  orders: '/repair-order',
  stock: '/tabs/private/inventory/444',
  accounts: '/tabs/finance',
  more: '/tabs/menu-screen',
  customers: '/customer',
  'job board': '/job-board',
  appointments: '/appointments',
  calendar: '/calendar',
  vendors: '/my-vendors',
  staff: '/garage-users',
};

test('lists have no serious accessibility problems', { tag: '@sizes' }, async ({ page }) => {
  await openAs(page);
  for (const [name, address] of Object.entries(LISTS)) {
    await page.goto(address);
    await expect(seen(page, 'ion-content').last()).toBeVisible();
    await page.waitForLoadState('networkidle');
    // The second argument puts the list's name into the failure message, since one test covers
    // many addresses.
    expect(await findAccessibilityErrors(page), name).toEqual([]);
  }
});

test('the pages for working on an order have no serious accessibility problems', { tag: '@sizes' }, async ({ page }) => {
  await openAs(page);
  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const order = orders[0]!;
  const { user_info_response: userInfo, user_vehicle_info_response: vehicleInfo } = order;
  // These pages get their data through openWith, so each address is paired with the parameters it
  // needs.
  const pages = {
    '/order-details': { order },
    '/create-repair-order': { mode: 'CREATE', userInfo, vehicleInfo },
    '/customer-details': { customer: userInfo },
  };
  for (const [address, params] of Object.entries(pages)) {
    await openWith(page, address, params);
    await says(page, userInfo!.display_name);
    await page.waitForLoadState('networkidle');
    expect(await findAccessibilityErrors(page), address).toEqual([]);
  }
});
