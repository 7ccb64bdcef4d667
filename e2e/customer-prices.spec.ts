/*
 * Follows a price agreed with one customer from the price list into orders. The first part saves
 * it, with a reload and a failed request on the way; the second part uses it in a repair order,
 * hands that order's draft to another customer, and ends with a counter sale. The same part runs
 * through all steps, at 90 for the customer and 620 for everybody else, so the displayed rate
 * tells which price was applied.
 */
import type { Page } from '@playwright/test';
import type { CustomerData } from '#backend/customers';
import { openWith } from './support/session';
import {
  addFirst,
  dialog,
  expect,
  failNext,
  openAs,
  people,
  press,
  reload,
  searchField,
  seen,
  send,
  test,
  waitForDraft,
} from './support/test';

const priceField = (page: Page) => page.getByLabel('Custom price').filter({ visible: true });

test('a price that was agreed with a customer applies to this customer only', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita, '/customer');
  const { customer_list } = await send<{ customer_list: CustomerData[] }>(page, 'GET', 'customer/customer/search/v2?garage_id=1');
  // Both need a plate, because they are picked by it later. The cast assumes that the garage has
  // at least two such customers.
  const [customer, other] = customer_list.filter(({ reg_number }) => reg_number) as [CustomerData, CustomerData];
  await openWith(page, '/customer-details', { customer });
  await press(page, 'Options');
  await press(page, 'Customer price list');

  await seen(page, 'ion-segment-button[value=part]').click();
  await addFirst(page, 'Add part');
  await press(page, 'Save all');
  await expect(page.getByText('Please enter custom price')).toBeVisible();
  await priceField(page).fill('90');
  // The price has not been saved at this point, so after the reload it can only come from what the
  // browser kept. The tab has to be chosen again.
  await reload(page, '"90"');
  await seen(page, 'ion-segment-button[value=part]').click();
  await expect(priceField(page)).toHaveValue('90.00');
  await failNext(page, { method: 'POST', path: 'oms/part_customer_price', status: 500 });
  await press(page, 'Save all');
  await expect(seen(page, 'ion-toast')).toBeVisible();
  await expect(priceField(page)).toHaveValue('90.00');
  // The single row expected below shows that the double click didn't save the price twice.
  await page.getByRole('button', { name: 'Save all' }).dblclick();
  await expect(page.getByText('Saved')).toBeVisible();
  const row = seen(page, 'app-price-tab tbody tr');
  await expect(row).toHaveCount(1);
  // The regular price stays visible next to the agreed one.
  await expect(row).toContainText('620.00');
  await expect(priceField(page)).toHaveValue('90.00');
  await expect(priceField(page)).not.toBeEditable();

  await seen(page, 'ion-segment-button[value=service]').click();
  await addFirst(page, 'Add service');
  await priceField(page).fill('45');
  await press(page, 'Save all');
  // Removes the service price again, which leaves that tab empty, while the part price stays in
  // place for the order.
  await press(page, 'Delete');
  await press(page, 'Yes');
  await expect(page.getByText('Data not found')).toBeVisible();
  await press(page, 'Back');
  await press(page, 'Options');
  await press(page, 'Create order');
  await dialog(page).getByText(customer.reg_number!).click();
  await press(page, 'Next');
  await press(page, 'Add part');
  await expect(dialog(page).locator('tbody tr').first()).toContainText('90');
  await dialog(page).getByRole('checkbox').first().click();
  await press(page, 'Choose');
  const rate = seen(page, 'app-item-row').getByLabel('Rate');
  const total = seen(page, 'ion-footer').getByText(/^₹ [\d,]+/);
  await expect(rate).toHaveValue('90.00');
  await expect(total).toHaveText('₹ 90.00');

  // the draft of the order is offered to the next customer, at the regular price
  await waitForDraft(page, '"parts":[{');
  await page.goto('/create-customer');
  await searchField(page).fill(other.reg_number!);
  await page.getByRole('button', { name: other.reg_number }).first().click();
  await press(page, 'Next');
  // Accepts the draft. Its part was added at 90, so the rate has to be determined anew for the
  // other customer.
  await press(page, 'Yes');
  await expect(rate).toHaveValue('620.00');
  await expect(total).toHaveText('₹ 620.00');

  // in a counter sale, a part is often added before the customer
  await page.goto('/inventory-counter-sale');
  await addFirst(page, 'Add part');
  await expect(rate).toHaveValue('620.00');
  await searchField(page).fill(customer.mobile_number!);
  await page.locator('app-customer-search').getByText(customer.mobile_number!).click();
  // Choosing the customer also changes the rate of a part that is already in the list, from 620 to
  // 90.
  await expect(rate).toHaveValue('90.00');
});
