import type { Page } from '@playwright/test';
import { drawSignature, figure, addPricedPart, fillInIntake } from './support/orders';
import { expect, fileBehind, people, press, says, seen, signIn, test } from './support/test';

const status = (page: Page) => seen(page, 'app-summary-card .vm-status');

test("a new customer's order is created, worked on, billed and paid", { tag: '@every-browser' }, async ({ page, isMobile }) => {
  test.slow();
  await signIn(page, people.anita);
  await page.getByText('Create order').click();
  await expect(page.getByPlaceholder('VIN/license plate no.')).toBeVisible();
  await fillInIntake(page);
  await addPricedPart(page);
  await press(page, 'Continue');
  await press(page, 'Create repair order');
  if (isMobile) {
    await drawSignature(page);
    await press(page, 'Save');
  }
  await says(page, 'Order created successfully');

  const card = seen(page, 'app-order-card').filter({ hasText: 'Ravi Menon' });
  await card.getByText('Ravi Menon').click();
  await press(page, 'In progress');
  await press(page, 'Yes');
  await expect(status(page)).toHaveText('In progress');
  await press(page, 'Vehicle ready');
  await press(page, 'Yes');
  await expect(status(page)).toHaveText('Vehicle ready');

  await press(page, 'Prepare invoice');
  await press(page, 'Preview invoice');
  await press(page, 'Create invoice');
  await says(page, 'Set reminder for next service');
  await press(page, 'Do not set');
  await card.getByText('Ravi Menon').click();
  await press(page, 'Add payment');
  await press(page, 'Save');
  await says(page, 'Payment added successfully');
  await expect(figure(page, 'Due')).toHaveText(/₹0\.00$/);
  await expect(status(page)).toHaveText('Payment received');

  const invoice = await fileBehind(page, 'Download: Invoice');
  expect(invoice.headers()['content-type']).toBe('application/pdf');

  // returns to the home page at the end of the day
  await press(page, 'Back');
  await press(page, 'Back');
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
});
