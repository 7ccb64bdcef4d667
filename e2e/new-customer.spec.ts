import type { Page } from '@playwright/test';
import arabic from '#texts/ar' with { type: 'json' };
import type { CustomerData } from '#backend/customers';
import { chooseCar } from './support/orders';
import { storeSession } from './support/session';
import { dialog, expect, failNext, field, loseAnswer, openAs, people, press, seen, send, test } from './support/test';

const rows = (page: Page) => seen(page, '.vm-person');

async function fill(page: Page, customer: { name: string; number: string; plate: string }): Promise<void> {
  await field(page, 'Customer name').fill(customer.name);
  await field(page, 'Mobile number').fill(customer.number);
  await field(page, 'Registration number').fill(customer.plate);
  await chooseCar(page, 'Hyundai', 'i20 Petrol');
}

test('a customer is created only once with a vehicle, and a second vehicle is added to the same customer', async ({ page, pageErrors }) => {
  test.slow();
  await openAs(page, people.anita, '/customer');
  await press(page, 'Add customer');
  await press(page, 'Create customer');
  await expect(page.getByText('Fields marked * are mandatory')).toBeVisible();
  await fill(page, { name: 'john mcDONALD', number: '09811100022', plate: 'ka 01 zz 7777' });
  await expect(field(page, 'Customer name')).toHaveValue('John McDONALD');
  await expect(field(page, 'Registration number')).toHaveValue('KA01ZZ7777');

  await page.reload();
  await expect(page.getByRole('button', { name: 'Model' })).toContainText('i20');
  for (const address of ['**/api/customer/customer/', '**/api/customer/customer/*/user_car']) {
    await loseAnswer(page, address);
    await press(page, 'Create customer');
    await expect.poll(() => pageErrors.splice(0)).toEqual([expect.stringContaining('ERR_FAILED')]);
  }
  await page.getByRole('button', { name: 'Create customer' }).dblclick();
  await expect(rows(page).first()).toContainText('John McDONALD');

  await press(page, 'Add customer');
  await expect(field(page, 'Customer name')).toHaveValue('');
  await fill(page, { name: 'somebody else', number: '9811100022', plate: 'KA01ZZ8888' });
  await press(page, 'Create customer');
  await expect(page.getByRole('radio', { name: 'John McDONALD' })).toBeChecked();
  await press(page, 'OK');
  await expect(rows(page).first()).toContainText('John McDONALD');
  const found = await send<CustomerData[]>(page, 'GET', 'customer/customer/search/v3?garage_id=1&page=0&search_string=McDONALD');
  expect(found.map(({ customer_details }) => customer_details?.user_cars?.map(({ reg_number }) => reg_number))).toEqual([
    ['KA01ZZ8888', 'KA01ZZ7777'],
  ]);

  // the app asks about an existing registration number, and keeps the input meanwhile
  await press(page, 'Add customer');
  await fill(page, { name: 'Asha Third', number: '9811100033', plate: 'KA01ZZ8888' });
  await press(page, 'Create customer');
  await expect(page.getByText('Registration number already exists')).toBeVisible();
  await press(page, 'No');
  await press(page, 'Back');
  await press(page, 'Add customer');
  await page.getByText('Continue where you left off').click();
  await press(page, 'Create customer');
  await press(page, 'Yes');
  await expect(rows(page).first()).toContainText('Asha Third');
});

test('in Arabic, a sold vehicle is transferred to a new owner, who is added during the transfer', async ({ page }) => {
  const tap = (name: keyof typeof arabic) => press(page, arabic[name]);
  await storeSession(page.context(), people.abdullah, 'ar');
  await page.goto('/customer');
  const numberOf = (row: number) => rows(page).nth(row).locator('[dir=ltr]').innerText();
  const [previous, existing] = [await numberOf(0), await numberOf(1)];
  await rows(page).first().locator('bdi').click();
  await tap('Vehicles');
  const vehicle = seen(page, '.vm-pick').first();
  const plate = await vehicle.locator('.vm-plate').innerText();
  await vehicle.click();
  await tap('Options');
  await tap('Change vehicle ownership');

  await expect(dialog(page).getByRole('radio').first()).toBeVisible();
  await expect(dialog(page).getByRole('radio', { name: previous })).toHaveCount(0);
  // a selected customer who is no longer listed after a search must not get the vehicle
  await dialog(page).getByRole('radio').first().click();
  const change = page.getByRole('button', { name: arabic['Change ownership'], exact: true });
  await expect(change).toBeEnabled();
  await dialog(page).getByRole('searchbox').fill('نورة & بناتها');
  await expect(change).toBeDisabled();
  await tap('Add new customer');
  await expect(field(page, arabic['Customer name'])).toHaveValue('نورة & بناتها');
  const number = field(page, arabic['Mobile number']);
  await number.fill(existing);
  await tap('Add customer');
  await expect(page.getByText(arabic['This customer already exists'])).toBeVisible();
  await number.fill('0599988877');
  await page.getByText(arabic['Enable credit']).click();
  await dialog(page).getByLabel(arabic['Credit limit']).first().fill('5000');
  await dialog(page).getByLabel(arabic['Credit limit days']).fill('30');
  await failNext(page, { method: 'POST', path: 'oms/credit', status: 500 });
  await page.getByRole('button', { name: arabic['Add customer'] }).dblclick();

  // the new customer is stored and selected, although saving the credit failed
  await expect(dialog(page).getByRole('radio', { name: 'نورة & بناتها' })).toBeChecked();
  await failNext(page, { method: 'PUT', path: 'customer/customer/user_car/:id/owner', status: 500 });
  for (let attempt = 0; attempt < 2; attempt++) {
    await tap('Change ownership');
    await tap('Confirm');
  }
  await expect(page).toHaveURL(/dashboard/);
  await page.goto('/customer');
  await expect(rows(page).first()).toContainText('966599988877');
  await rows(page).first().locator('bdi').click();
  await expect(seen(page, 'app-customer-order').first()).toContainText(plate);
});
