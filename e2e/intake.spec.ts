import type { Locator, Page } from '@playwright/test';
import type { CustomerData } from '#backend/customers';
import type { FoundCar } from '#backend/vehicles';
import { chooseCar } from './support/orders';
import {
  addFirst,
  expect,
  failNext,
  field,
  loseAnswer,
  openAs,
  people,
  press,
  says,
  searchField,
  seen,
  send,
  test,
  waitForLateResponse,
} from './support/test';

const result = (page: Page, text: string | RegExp): Locator => seen(page, 'ion-item').filter({ hasText: text });

/** Records the method and path of each request that changes customers or vehicles. */
function recordChanges(page: Page): string[] {
  const sent: string[] = [];
  page.on('request', (request) => {
    if (request.method() !== 'GET' && request.url().includes('/api/customer/'))
      sent.push(`${request.method()} ${new URL(request.url()).pathname}`);
  });
  return sent;
}

test('a new customer and a new vehicle are stored only once, even if responses are lost', async ({ page, pageErrors }) => {
  test.slow();
  await openAs(page, people.imran, '/create-customer');
  await searchField(page).pressSequentially('ka 01zz9999');
  await expect(searchField(page)).toHaveValue('KA01ZZ9999');
  await press(page, 'Add new vehicle');
  await field(page, 'Customer name').pressSequentially('ravi "A & B" <b>50%');
  await field(page, 'Mobile number').fill('09876543210');
  await press(page, 'Next');
  await expect(page.getByText('Fields marked * are mandatory. Please fill all mandatory fields.')).toBeVisible();
  await chooseCar(page, 'Hyundai', 'i20 Petrol');

  await page.reload();
  await expect(field(page, 'Customer name')).toHaveValue('Ravi "A & B" <b>50%');
  await searchField(page).fill('KA03');
  await result(page, 'KA03').first().click();
  await expect(field(page, 'Customer name')).not.toHaveValue('Ravi "A & B" <b>50%');
  await searchField(page).fill('');
  await result(page, 'Continue where you left off').click();
  await expect(field(page, 'Customer name')).toHaveValue('Ravi "A & B" <b>50%');
  await expect(page.getByRole('button', { name: 'Model' })).toContainText('i20');

  for (const address of ['**/api/customer/customer/', '**/api/customer/customer/*/user_car']) {
    await loseAnswer(page, address);
    await press(page, 'Next');
    await expect(page.getByText('Check your internet connection')).toBeVisible();
    await expect.poll(() => pageErrors.splice(0)).toEqual([expect.stringContaining('ERR_FAILED')]);
  }
  await page.getByRole('button', { name: 'Next' }).dblclick();
  await expect(page.getByText('Repair order')).toBeVisible();

  const sent = recordChanges(page);
  await page.goBack();
  await press(page, 'Next');
  await expect(page.getByText('Repair order')).toBeVisible();
  expect(sent).toEqual([]);

  await page.goBack();
  await page.getByText('By customer name').filter({ visible: true }).click();
  await searchField(page).fill('ravi "A & B" <b>50%');
  await expect(result(page, '919876543210')).toHaveCount(1);
  await result(page, '919876543210').click();
  await expect(field(page, 'License plate no.')).toHaveValue('KA01ZZ9999');
});

test('an existing vehicle needs no input, and only changed values are sent', { tag: '@sizes' }, async ({ page, isMobile }) => {
  test.slow();
  await openAs(page, people.imran, '/create-customer');
  const sent = recordChanges(page);
  await failNext(page, { method: 'GET', path: 'customer/customer/user_car/v3', delay_ms: 3000 });
  const requested = page.waitForRequest('**/user_car/v3**');
  await searchField(page).fill('ka05');
  await requested;
  const late = page.waitForResponse((response) => response.url().includes('number=KA05&'));
  await searchField(page).fill('ka03');
  await expect(result(page, 'KA03').first()).toBeVisible();
  await waitForLateResponse(page, late);
  await expect(result(page, 'KA05')).toHaveCount(0);

  await result(page, 'KA03').first().click();
  await expect(field(page, 'Customer name')).not.toBeEditable();
  await press(page, 'Next');
  await expect(page.getByText('Repair order')).toBeVisible();
  expect(sent).toEqual([]);

  await page.goBack();
  await field(page, 'Email').fill('new@example.in');
  await field(page, 'Odometer').pressSequentially('48210.56');
  await expect(field(page, 'Odometer')).toHaveValue('48210.56');
  await failNext(page, { method: 'PUT', path: 'customer/customer/:id', status: 500 });
  await press(page, 'Next');
  await expect(page.getByText('Something went wrong')).toBeVisible();
  await expect(field(page, 'Email')).toHaveValue('new@example.in');
  await expect(field(page, 'Odometer')).toHaveValue('48210');
  await press(page, 'Next');
  await expect(page.getByText('Repair order')).toBeVisible();
  expect(sent).toEqual([expect.stringMatching(/^PUT .*customer\/\d+$/), expect.stringMatching(/^PUT .*customer\/\d+$/)]);

  await page.goBack();
  await page.getByRole('button', { name: 'More' }).last().click();
  const photo = await page.screenshot({ type: 'png' });
  const chooser = page.waitForEvent('filechooser');
  await page.locator('ion-card', { hasText: 'Registration certificate' }).getByRole('button', { name: 'Add' }).click();
  if (isMobile) await page.getByRole('button', { name: 'Load from library' }).click();
  await failNext(page, { method: 'POST', path: 'document/image/upload', status: 500 });
  await (await chooser).setFiles({ name: 'certificate.png', mimeType: 'image/png', buffer: photo });
  await expect(page.getByText('Not uploaded')).toBeVisible();
  const stored = page.waitForRequest((request) => request.method() === 'PUT');
  await press(page, 'Next');
  expect((await stored).postData()).toMatch(/"rc_images":"[^",]+photo_\d+\.png"/);
  await expect(page.getByText('Repair order')).toBeVisible();
});

test('a second vehicle of a Saudi customer is added to the customer with the same mobile number', async ({ page }) => {
  await openAs(page, people.abdullah, '/create-customer');
  const sent = recordChanges(page);
  await page.getByText('By customer name').filter({ visible: true }).click();
  await searchField(page).fill('966');
  const [name = '', number = ''] = /^(.*) \(966(\d+)\)/.exec((await result(page, '(966').first().textContent()) ?? '')?.slice(1) ?? [];

  await page.getByText('By vehicle reg no.').filter({ visible: true }).click();
  await searchField(page).fill('أبج1234');
  await press(page, 'Add new vehicle');
  await expect(field(page, 'Mobile number')).toHaveValue('5');
  await field(page, 'Customer name').fill('somebody else');
  await field(page, 'Mobile number').fill(`4${number.slice(1)}`);
  await chooseCar(page, 'Toyota', 'Camry');
  await press(page, 'Next');
  await expect(page.getByText('Please enter a valid 9 digit mobile number (e.g., 5xxxxxxxx)').first()).toBeVisible();
  await field(page, 'Mobile number').fill(`0${number}`);
  await press(page, 'Next');
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(sent).toEqual([]);
  await press(page, 'Next');
  await expect(page.getByRole('radio', { name })).toBeChecked();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByText('Repair order')).toBeVisible();
  await says(page, 'أبج1234');
  expect(sent).toEqual([expect.stringMatching(/^POST .*user_car$/)]);

  await addFirst(page, 'Add service');
  const cart = seen(page, 'app-cart-row');
  await expect(cart).toHaveCount(1);
  await press(page, 'Back');
  await press(page, 'Next');
  const question = page.getByText('Do you want to continue from draft?');
  await expect(question).toBeVisible();
  await page.mouse.click(5, 5);
  await press(page, 'No');
  await says(page, 'Repair order');
  await expect(cart).toHaveCount(0);
});

test('if a vehicle is sold while its order is a draft, the order is for the new owner', async ({ page }) => {
  await openAs(page, people.anita, '/create-customer');
  const cars = await send<{ user_vehicle_list: FoundCar[] }>(page, 'GET', 'customer/customer/user_car/v3?garage_id=1&number=KA');
  const sold = cars.user_vehicle_list[0];
  const other = cars.user_vehicle_list.find(({ user_id }) => user_id !== sold!.user_id);
  const buyer = await send<CustomerData>(page, 'GET', `customer/customer/${other!.user_id}`);
  await searchField(page).fill(sold!.reg_number!);
  await result(page, sold!.reg_number!).first().click();
  await field(page, 'Odometer').fill('48210');
  await field(page, 'Email').fill('seller@example.in');

  await page.goto('/');
  await send(page, 'PUT', `customer/customer/user_car/${sold!.user_car_id}/owner?to_customer_id=${buyer.user_id}`, {});
  await page.getByText('Create order').click();
  await result(page, 'Continue where you left off').click();
  await expect(page.getByText('This vehicle has a new owner')).toBeVisible();
  await expect(field(page, 'Customer name')).toHaveValue(buyer.display_name);
  await expect(field(page, 'Email')).not.toHaveValue('seller@example.in');
  await expect(field(page, 'Odometer')).toHaveValue('48210');
});
