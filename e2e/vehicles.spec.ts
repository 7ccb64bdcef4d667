import type { Page } from '@playwright/test';
import { dialog, expect, failNext, field, loseAnswer, openAs, people, press, reload, seen, send, test } from './support/test';

const pick = (page: Page, label: string) => seen(page, 'button.vm-pick').filter({ hasText: label });

test('a customer without a vehicle gets one, with a new model and a new insurer', async ({ page, pageErrors }) => {
  await openAs(page, people.imran, '/create-customer');
  const { user_id } = await send<{ user_id: number }>(page, 'POST', 'customer/customer', {
    display_name: 'Zoya Walker',
    mobile_number: '919000000001',
  });
  await page.getByText('By customer name').click();
  await page.getByRole('searchbox').fill('zoya');
  await page.getByText('Zoya Walker').click();
  await press(page, 'Create vehicle');

  await press(page, 'Save');
  await expect(page.getByText('Please enter registration number')).toBeVisible();
  await field(page, 'Registration number').pressSequentially('ka 01 zz 42');
  await expect(field(page, 'Registration number')).toHaveValue('KA01ZZ42');
  await pick(page, 'Model').click();
  await expect(page.getByText('Please select brand first')).toBeVisible();
  await pick(page, 'Make').click();
  await dialog(page).getByRole('searchbox').fill('TAT');
  await dialog(page).getByRole('radio', { name: 'Tata' }).click();
  await expect(dialog(page).getByText('Models')).toBeVisible();
  await dialog(page).getByRole('searchbox').fill('Avinya');
  await press(page, 'Add new model');
  await dialog(page).locator('ion-select').first().click();
  await page.getByRole('radio', { name: 'Electric' }).click();
  // the model is stored, but the response is lost
  const expectLostResponse = () => expect.poll(() => pageErrors.splice(0)).toEqual([expect.stringContaining('ERR_FAILED')]);
  await loseAnswer(page, '**/admin/vehicle/model/*');
  await press(page, 'Save');
  await expectLostResponse();
  await press(page, 'Save');
  await expect(pick(page, 'Model')).toContainText('Tata Avinya Electric');
  const models = await send<{ model_name: string }[]>(page, 'GET', 'user/vehicle/model/car/all');
  expect(models.filter(({ model_name }) => model_name === 'Avinya')).toHaveLength(1);

  await pick(page, 'Insurance provider').click();
  await dialog(page).getByRole('searchbox').fill('Mutual & Co');
  await press(page, 'Add new');
  await dialog(page).getByLabel('City').fill('Mysuru');
  await loseAnswer(page, '**/customer/insurance');
  await press(page, 'Save & close');
  await expectLostResponse();
  await page.getByRole('button', { name: 'Save & close' }).dblclick();
  await expect(pick(page, 'Insurance provider')).toContainText('Mutual & Co');
  await field(page, 'Insurance expiry date').fill('2027-03-05');

  await loseAnswer(page, '**/user_car');
  await press(page, 'Save');
  await expectLostResponse();
  await reload(page, '"sentPlate":"');
  await page.getByRole('button', { name: 'Save' }).dblclick();
  await expect(page.getByText('Vehicle created successfully')).toBeVisible();

  const vehicles = await send<object[]>(page, 'GET', `customer/customer/${user_id}/user_car`);
  expect(vehicles).toEqual([
    expect.objectContaining({
      reg_number: 'KA01ZZ42',
      display_name: 'Tata Avinya Electric',
      insurance_company: 'Mutual & Co',
      insurance_company_city: 'Mysuru',
      insurance_expiry_date: '2027-03-04T18:30:00',
    }),
  ]);
  const insurers = await send<{ insurance_company_name: string }[]>(page, 'GET', 'customer/insurance');
  expect(insurers.filter(({ insurance_company_name }) => insurance_company_name === 'Mutual & Co')).toHaveLength(1);
});

test('a vehicle is corrected while its order is being created', { tag: '@sizes' }, async ({ page, isMobile }) => {
  await openAs(page, people.imran, '/create-customer');
  type Customers = { customer_list: { customer_details: { user_cars: { user_car_id: number; reg_number: string }[] } }[] };
  const { customer_list } = await send<Customers>(page, 'GET', 'customer/customer/search/v2?page_size=100');
  const [, vehicle] = customer_list.map(({ customer_details }) => customer_details.user_cars).find(({ length }) => length > 1)!;
  await page.getByRole('searchbox').fill(vehicle!.reg_number);
  await page.locator('ion-item').filter({ hasText: vehicle!.reg_number }).click();
  await press(page, 'Next');
  await press(page, 'Edit vehicle');

  await expect(field(page, 'Registration number')).toHaveValue(vehicle!.reg_number);
  const choice = seen(page, 'ion-select').filter({ hasText: 'Vehicle' }).first();
  const show = async (plate: string | RegExp) => {
    await choice.click();
    await page.getByRole('radio', { name: plate }).first().click();
  };
  await show(/./);
  await expect(field(page, 'Registration number')).not.toHaveValue(vehicle!.reg_number);
  await show(vehicle!.reg_number);

  // each way of leaving the form asks before the input is lost
  await field(page, 'Registration number').fill('KA01ZZ4242');
  for (const leave of [() => show(/./), () => press(page, 'Back'), () => page.evaluate(() => history.back())]) {
    await leave();
    await expect(page.getByText('Vehicle not saved')).toBeVisible();
    await press(page, 'Cancel');
    await expect(choice).toContainText(vehicle!.reg_number);
    await expect(field(page, 'Registration number')).toHaveValue('KA01ZZ4242');
  }
  const chooser = page.waitForEvent('filechooser');
  await page
    .locator('ion-card')
    .filter({ hasText: 'Registration certificate', visible: true })
    .getByRole('button', { name: 'Add' })
    .click();
  if (isMobile) await press(page, 'Load from library');
  await (await chooser).setFiles({ name: 'paper.png', mimeType: 'image/png', buffer: await page.screenshot() });
  await press(page, 'Save');
  await expect(page.getByText('Vehicle details updated successfully')).toBeVisible();
  await expect(seen(page, '.vm-plate')).toHaveText('KA01ZZ4242');

  type Vehicles = { user_vehicle_list: { user_car_id: number; rc_images: string }[] };
  const { user_vehicle_list } = await send<Vehicles>(page, 'GET', 'customer/customer/user_car/v3?number=KA01ZZ4242');
  expect(user_vehicle_list.map(({ user_car_id }) => user_car_id)).toEqual([vehicle!.user_car_id]);
  expect(user_vehicle_list[0]!.rc_images).toMatch(/photo_\d+\.png$/);
});

test('tags for orders and customers are managed separately', async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  await page.getByText('Tags', { exact: true }).click();
  const tags = seen(page, '.vm-tag');
  const save = dialog(page).getByRole('button', { name: 'Save' });
  await press(page, 'Create new tag');
  await save.click();
  await expect(page.getByText('Please select tag name')).toBeVisible();
  await dialog(page).getByLabel('Tag name').fill('Warranty');
  await save.click();
  await expect(page.getByText('Please select tag type')).toBeVisible();
  await dialog(page).locator('ion-select').click();
  await page.getByRole('radio', { name: 'Order' }).click();
  await failNext(page, { method: 'POST', path: 'oms/tags', status: 500 });
  await save.click();
  await expect(page.getByText('Something went wrong')).toBeVisible();
  await save.dblclick();
  await expect(tags).toHaveText(['Walk-in', 'Fleet', 'Insurance', 'Warranty']);

  const row = (name: string) => seen(page, 'ion-card > *').filter({ hasText: name });
  await row('Fleet').getByRole('button', { name: 'Delete' }).click();
  await press(page, 'Yes');
  await expect(tags).toHaveText(['Walk-in', 'Insurance', 'Warranty']);

  await page.getByText('Customers', { exact: true }).filter({ visible: true }).click();
  await row('Regular').getByRole('button', { name: 'Edit' }).click();
  await dialog(page).getByLabel('Tag name').fill('VIP');
  await dialog(page).getByRole('radio', { name: 'Pink', exact: true }).click();
  await save.click();
  await expect(tags).toHaveText('VIP');
  await expect(tags).toHaveCSS('border-color', 'rgb(245, 0, 87)');
});
