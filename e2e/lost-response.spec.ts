import type { Page } from '@playwright/test';
import type { HealthCard } from '#backend/checklists';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { chooseCar, findOrders, orderWithoutAppointment } from './support/orders';
import { openWith } from './support/session';
import { expect, field, loseAnswer, openAs, people, press, reload, searchField, seen, send, test } from './support/test';

// After a save whose response was lost, further input corrects the record that was stored.

/** Saves the page. The record is stored, but the response is lost. */
async function saveWithoutResponse(page: Page, address: string, button: string, errors: string[]): Promise<void> {
  await loseAnswer(page, address);
  await press(page, button);
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  await expect.poll(() => errors.splice(0)).toEqual([expect.stringContaining('ERR_FAILED')]);
}

async function enterCustomer(page: Page, plate: string, name: string, number: string): Promise<void> {
  await searchField(page).fill(plate);
  await press(page, 'Add new vehicle');
  await field(page, 'Customer name').fill(name);
  await field(page, 'Mobile number').fill(number);
  await chooseCar(page, 'Hyundai', 'i20 Petrol');
}

async function findTestCustomers(page: Page) {
  const customers = await send<CustomerData[]>(page, 'GET', 'customer/customer/search/v3?garage_id=1&page=0&search_string=Testman');
  return customers.map((customer) => [
    customer.display_name,
    customer.mobile_number,
    customer.email ?? '',
    customer.customer_details?.customer_address?.city,
  ]);
}

test('after a lost response, the name of a new customer can be corrected, and an email entered later for the same number is added', async ({
  page,
  pageErrors,
}) => {
  await openAs(page, people.imran, '/create-customer');
  await enterCustomer(page, 'KA01ZZ9991', 'Ravi Testman', '9876543210');
  await saveWithoutResponse(page, '**/api/customer/customer/', 'Next', pageErrors);
  await field(page, 'Customer name').fill('Rafi Testman');
  await page.getByRole('button', { name: 'More' }).first().click();
  await field(page, 'City').fill('Hampi');
  await page.getByRole('button', { name: 'Next' }).dblclick();
  await expect(page.getByText('Repair order')).toBeVisible();
  expect(await findTestCustomers(page)).toEqual([['Rafi Testman', '919876543210', '', 'Hampi']]);

  await page.goto('/create-customer');
  await enterCustomer(page, 'KA01ZZ9993', 'Somebody', '9876543210');
  await field(page, 'Email').fill('rafi@example.in');
  await press(page, 'Next');
  await expect(page.getByRole('radio', { name: 'Rafi Testman' })).toBeChecked();
  await press(page, 'OK');
  await expect(page.getByText('Repair order')).toBeVisible();
  expect(await findTestCustomers(page)).toEqual([['Rafi Testman', '919876543210', 'rafi@example.in', 'Hampi']]);
});

test('after a lost response, the mobile number of a new customer can be corrected', async ({ page, pageErrors }) => {
  await openAs(page, people.imran, '/create-customer');
  await enterCustomer(page, 'KA01ZZ9992', 'Usha Testman', '9876543211');
  await saveWithoutResponse(page, '**/api/customer/customer/', 'Next', pageErrors);
  await field(page, 'Mobile number').fill('9876543212');
  await press(page, 'Next');
  await expect(page.getByText('Repair order')).toBeVisible();
  expect((await findTestCustomers(page)).map(([name, number]) => [name, number])).toEqual([['Usha Testman', '919876543212']]);
});

test('after a lost response, the plate of a new vehicle can be corrected, and its colour even after a reload', async ({
  page,
  pageErrors,
}) => {
  await openAs(page);
  const { customer_id } = await orderWithoutAppointment(page);
  const customer_data = await send<CustomerData>(page, 'GET', `customer/customer/${customer_id}`);
  const cars = () => send<UserCar[]>(page, 'GET', `customer/customer/${customer_id}/user_car`);
  const previous = (await cars()).length;
  await openWith(page, '/add-vehicle', { customer_data });
  await field(page, 'Registration number').fill('KA01ZZ1111');
  await chooseCar(page, 'Hyundai', 'i20 Petrol');
  await saveWithoutResponse(page, '**/user_car', 'Save', pageErrors);
  await field(page, 'Registration number').fill('KA01ZZ1112');
  await page.getByRole('button', { name: 'Save' }).dblclick();
  await page.waitForURL(/dashboard/);
  const vehicle_data = (await cars()).find(({ reg_number }) => reg_number === 'KA01ZZ1112')!;
  expect(await cars()).toHaveLength(previous + 1);

  await openWith(page, '/customer-vehicles', { customer_data, vehicle_data });
  await field(page, 'Vehicle colour').fill('First');
  await saveWithoutResponse(page, `**/user_car/${vehicle_data.user_car_id}`, 'Save', pageErrors);
  await field(page, 'Vehicle colour').fill('Second');
  await reload(page, 'First', 'Second');
  await expect(field(page, 'Vehicle colour')).toHaveValue('Second');
  await press(page, 'Save');
  await page.waitForURL(/dashboard/);
  expect(await cars()).toContainEqual(expect.objectContaining({ reg_number: 'KA01ZZ1112', vehicle_color: 'Second' }));
});

test('after a lost response and a reload, values of the health card and the delivery checklist can be corrected', async ({
  page,
  pageErrors,
}) => {
  await openAs(page);
  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const order = orders.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const sheets = [
    { address: '/healthcard', type: 'HEALTH_CARD', checklist: 'General health check', name: 'Coolant' },
    { address: '/check-sheet', type: 'CHECK_OUT', checklist: 'Delivery check', name: 'Vehicle washed' },
  ];
  for (const { address, type, checklist, name } of sheets) {
    await openWith(page, address, { order, type });
    await seen(page, 'ion-select').filter({ hasText: 'Checklist' }).click();
    await page.getByRole('radio', { name: checklist }).click();
    const light = (colour: string) => page.getByRole('group', { name }).getByRole('button', { name: colour });
    await light('Green').click();
    await saveWithoutResponse(page, '**/api/oms/healthcard', 'Save', pageErrors);
    await light('Red').click();
    await reload(page, '"green"', '"red"');
    await expect(light('Red')).toHaveAttribute('aria-pressed', 'true');
    await press(page, 'Save');
    await page.waitForURL(/dashboard/);
    const stored = await send<HealthCard[]>(page, 'GET', `oms/healthcard/v2?garage_id=1&order_id=${order.order_id}`);
    const groups = stored.filter(({ check_list_type }) => check_list_type === type).map(({ check_list }) => check_list.groups);
    expect(groups.map((sections) => sections.flatMap(({ tasks }) => tasks.flatMap(({ value }) => value || [])))).toEqual([['red']]);
  }
});
