import { expect, failNext, openAs, people, press, test } from './support/test';

test('the invoices of a month are sent by email only once', async ({ page }) => {
  await openAs(page, people.anita, '/tabs/dashboard');
  await page.getByText('More', { exact: true }).click();
  await page.getByText('Reports', { exact: true }).click();
  await page.getByText('Invoice archive').click();
  await page.getByRole('radio', { name: 'Specific customer' }).click();
  await press(page, 'Send to email');
  await expect(page.getByText('Please select customer')).toBeVisible();
  await page.getByRole('radio', { name: 'All customers' }).click();
  await page.locator('ion-select').click();
  await page.getByRole('radio', { name: 'Last month' }).click();

  const sendButton = page.getByRole('button', { name: 'Send to email' });
  await failNext(page, { method: 'GET', path: 'analytics/zip/invoice/sales/:g', status: 500 });
  await press(page, 'Send to email');
  await expect(page.getByText('Something went wrong')).toBeVisible();
  await expect(sendButton).toBeEnabled();
  await sendButton.dblclick();
  await expect(page.getByText('Invoice report Sent to your email')).toBeVisible();
  await expect(sendButton).toBeDisabled();
  const archives = async () => {
    const outbox = (await (await page.request.get('/api/_test/outbox')).json()) as { type: string }[];
    return outbox.filter(({ type }) => type === 'INVOICES').length;
  };
  await expect.poll(archives).toBe(1);
});

test('the owner selects the templates for invoices and estimates', async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  await page.getByText('Estimate and invoice templates').click();
  const choices = page.getByRole('button', { name: 'Select' });
  await expect(choices).toHaveCount(3);
  const chosen = page.getByRole('img', { name: 'Selected' });
  await choices.nth(1).click();
  await expect(page.getByText('Confirming this will change your invoice PDF template')).toBeVisible();
  await press(page, 'Confirm');
  await expect(page.getByText('Updated successfully')).toBeVisible();
  await expect(chosen).toHaveCount(1);

  await failNext(page, { method: 'POST', path: 'oms/template/custom', status: 500 });
  await choices.nth(2).click();
  await press(page, 'Confirm');
  await expect(page.getByText('Something went wrong')).toBeVisible();
  const cards = page.locator('.vm-cards > ion-card');
  await expect(cards.nth(1).locator(chosen)).toBeVisible();
  await page.getByText('Estimate', { exact: true }).click();
  await expect(choices).toHaveCount(3);
  // no template was selected, so the first one is used
  await expect(cards.nth(0).locator(chosen)).toBeVisible();
  await page.reload();
  await expect(cards.nth(1).locator(chosen)).toBeVisible();
});
