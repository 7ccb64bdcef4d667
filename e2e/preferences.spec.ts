import type { Page } from '@playwright/test';
import { findOrders } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, failNext, openAs, people, press, says, send, test } from './support/test';

const plateField = (page: Page) => page.getByPlaceholder('VIN/license plate no.').filter({ visible: true });
const savedMessage = (page: Page) => page.getByText('All selected fields will become mandatory in repair order screen');

test('fields that the owner makes mandatory are required at once, for colleagues too', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita, '/tabs/dashboard');
  // the intake loads the mandatory fields before they change
  await page.getByText('Create order').click();
  await plateField(page).waitFor();
  await press(page, 'Back');
  await page.getByText('More', { exact: true }).click();
  for (const way of ['My garage', 'Preferences', 'Mandatory fields']) await page.getByText(way, { exact: true }).click();
  const email = page.getByRole('switch', { name: 'Email' });
  await email.click();
  await press(page, 'Back');
  await press(page, 'Cancel');
  await failNext(page, { method: 'POST', path: 'customer/garage/:g/property/v1/bulk', status: 500 });
  await press(page, 'Save');
  await says(page, 'Something went wrong');
  await expect(savedMessage(page)).toBeHidden();
  await expect(email).toBeChecked();
  await page.getByRole('button', { name: 'Save' }).dblclick();
  await expect(savedMessage(page)).toHaveCount(1);
  await press(page, 'OK');

  await page.getByText('Delivery time').click();
  const hours = dialog(page).getByLabel('Default delivery hours');
  for (const wrong of ['', '0', '-1']) {
    await hours.fill(wrong);
    await press(page, 'Save configurations');
    await says(page, 'Please enter valid estimated time');
  }
  await hours.fill('٤٨');
  await press(page, 'Save configurations');
  await says(page, 'Configuration updated successfully');
  await expect(dialog(page)).toBeHidden();
  expect(await send(page, 'GET', 'customer/garage/1/property/v1/name?property_name=defaultDeliveryTimeHour')).toMatchObject({
    property_value: '48',
  });

  const expectEmailRequired = async () => {
    await plateField(page).fill('KA01ZZ9999');
    await press(page, 'Add new vehicle');
    await page.getByLabel('Customer name *').fill('Ravi Menon');
    await page.getByLabel('Mobile number').filter({ visible: true }).fill('9876543210');
    await press(page, 'Next');
    await says(page, 'Fields marked * are mandatory');
    await expect(page.getByLabel('Email *')).toBeFocused();
  };
  await press(page, 'Back');
  await press(page, 'Back');
  await page.getByText('Home', { exact: true }).click();
  await page.getByText('Create order').click();
  await expectEmailRequired();
  await openAs(page, people.imran, '/create-customer');
  await expectEmailRequired();
  // colleagues can see the mandatory fields, but not change them
  await page.goto('/mandatory-fields');
  await expect(page.locator('ion-item', { hasText: 'Email' })).toContainText('On');
  await expect(page.getByRole('button', { name: 'Save' })).toBeHidden();
});

test('the owner adds sub-statuses for orders in progress', async ({ page }) => {
  await openAs(page, people.anita, '/preferences');
  await page.getByText('Order sub-statuses').click();
  await press(page, 'Add');
  const name = dialog(page).getByLabel('Name');
  await name.fill('Paint-shop');
  await press(page, 'Save');
  await says(page, 'Sub-status name cannot contain special characters');
  await name.fill('Paint shop');
  await press(page, 'Save');
  await says(page, 'Please fill all the required details');
  await dialog(page).getByLabel('Place in the list').fill('0');
  await page.getByRole('radio', { name: 'Orange' }).click();
  await failNext(page, { method: 'POST', path: 'oms/order_sub_status', status: 500 });
  await press(page, 'Save');
  await says(page, 'Something went wrong');
  await page.getByRole('button', { name: 'Save' }).dblclick();
  const cards = dialog(page).locator('ion-card');
  await expect(cards).toContainText(['Paint shop', 'Waiting for parts', 'Waiting for approval', 'Test drive']);

  await press(page, 'Edit Test drive');
  await expect(name).not.toBeEditable();
  await page.getByRole('switch', { name: 'Active' }).click();
  await press(page, 'Save');
  await expect(cards.last()).toContainText('Inactive');

  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  await openWith(page, '/order-details', { order: orders.find(({ order_type }) => order_type === 'REPAIR_ORDER') });
  await page.getByRole('button', { name: 'Order sub-status' }).click();
  await expect(page.getByRole('radio')).toHaveText(['Paint shop', 'Waiting for parts', 'Waiting for approval']);
  await page.getByRole('radio', { name: 'Paint shop' }).click();
  await press(page, 'OK');
  await expect(page.locator('app-summary-card .vm-tag', { hasText: 'Paint shop' })).toHaveCSS('--c', '#E65100');
});

test("invoice and estimate terms keep their text, and scripts in them don't run", async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  const invoice_terms = '<p>Thanks <img src="x" onerror="console.error(\'run\')"></p>';
  await send(page, 'PUT', 'customer/garage/1', { invoice_terms });
  await page.getByText('Preferences').click();
  await page.getByText('Terms of invoices').click();
  const editor = page.getByRole('textbox', { name: 'Terms' });
  await expect(editor).toHaveText('Thanks');
  await page.getByText('Terms of invoices').click();

  await page.getByText('Terms of estimates').click();
  await editor.fill('');
  await press(page, 'Save');
  await says(page, 'Please enter text');
  // Firefox leaves an empty line at the end
  await editor.pressSequentially('Pay in 7 days & smile\n');
  await page.getByText('Terms of estimates').click();
  await press(page, 'Back');
  await press(page, 'Cancel');
  await page.reload();
  await expect(editor).toHaveText('Pay in 7 days & smile');
  await failNext(page, { method: 'PUT', path: 'customer/garage/:g', status: 500 });
  await press(page, 'Save');
  await says(page, 'Something went wrong');
  await expect(editor).toHaveText('Pay in 7 days & smile');
  await press(page, 'Save');
  await says(page, 'Terms updated successfully');
  expect(await send(page, 'GET', 'customer/garage/1')).toMatchObject({ estimate_terms: '<p>Pay in 7 days &amp; smile</p>', invoice_terms });
});
