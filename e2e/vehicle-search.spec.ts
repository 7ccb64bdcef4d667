import arabic from '#texts/ar' with { type: 'json' };
import { findOrders } from './support/orders';
import { openWith, storeSession } from './support/session';
import { chooseFile, dialog, expect, failNext, openAs, people, press, searchField, seen, send, test } from './support/test';

test('a new vehicle is found at once by its plate, its owner or its VIN', async ({ page }) => {
  await openAs(page, people.anita, '/tabs/menu-screen');
  const orders = await findOrders(page, 'include_review=true');
  const { display_name, user_id } = orders[0]!.user_info_response!;
  const { maker_id, model_id } = orders.find((order) => order.user_vehicle_info_response)!.user_vehicle_info_response!;
  const names = { reg_number: 'KA01ZZ0077', display_name: 'Tata Curvv', vin_number: 'MAT00000000000077' };
  const vehicle = { garage_id: 1, ...names, maker_id, model_id };
  await send(page, 'POST', `customer/customer/${user_id}/user_car`, vehicle);

  await page.getByText('Vehicle search').click();
  const search = searchField(page);
  const rows = seen(page, '.vm-person');
  await failNext(page, { method: 'GET', path: 'customer/customer/vehicle/search', status: 500 });
  // the button instead of Enter, because Enter would open the only result
  await search.fill('01zz0077');
  await press(page, 'Search');
  await press(page, 'Try again');
  await expect(rows).toHaveText(/Tata Curvv.*KA01ZZ0077/);

  await page.getByText('Customer', { exact: true }).click();
  await expect(rows).toHaveCount(0);
  await expect(search).toHaveValue('');
  await search.fill(display_name);
  await press(page, 'Search');
  await expect(rows.filter({ hasText: 'KA01ZZ0077' })).toContainText(display_name);

  await page.getByText('VIN', { exact: true }).click();
  await search.fill('no such vehicle');
  await search.press('Enter');
  await expect(page.getByText('No vehicles found')).toBeVisible();
  await search.fill(vehicle.vin_number);
  await press(page, 'Search');
  await failNext(page, { method: 'GET', path: 'customer/customer/:id', status: 500 });
  await page.getByRole('button', { name: 'Tata Curvv' }).dblclick();
  await expect(page.getByText('No orders found')).toBeVisible();

  // the menu loads the owner again after the failure. After correcting the plate, the user returns to the history with the new one
  await press(page, 'Options');
  await press(page, 'Edit vehicle');
  await page.getByLabel('Registration number').filter({ visible: true }).fill('KA01ZZ0078');
  await press(page, 'Save');
  await expect(page.getByRole('button', { name: 'Save' })).toBeHidden();
  await expect(page.locator('ion-title').getByText('KA01ZZ0078')).toBeVisible();
  await press(page, 'Back');
  await expect(rows).toHaveCount(1);
});

test("a vehicle's history shows its past orders, and its sticker the next service date", async ({ page }) => {
  await openAs(page, people.anita, '/vehicle-search');
  const orders = await findOrders(page, 'include_review=true&statuses=COMPLETED&page_size=99');
  const order = orders.find(({ review, parts_break_up }) => !review && parts_break_up.length)!;
  const review = { rating: 2, comments: 'Slow%reason%Late' };
  await page.request.post(`/api/_test/feedback/${order.obfuscated_order_id}`, { data: review });
  const query = `garage_id=1&customer_id=${order.customer_id}&vehicle_id=${order.user_car_id}&reminder_status=DUE`;
  const { reminder_responses } = await send<{ reminder_responses: { reminder_id: number }[] }>(
    page,
    'GET',
    `customer/reminder/v3?${query}`,
  );
  for (const { reminder_id } of reminder_responses)
    await send(page, 'PUT', `customer/reminder/${reminder_id}`, { garage_id: 1, service_availed: true });
  const { reg_number } = order.user_vehicle_info_response!;
  await page.getByRole('searchbox').fill(reg_number!);
  // Enter opens the only result
  await page.getByRole('searchbox').press('Enter');

  const pastOrder = page.locator('app-past-order').filter({ hasText: `#${order.external_order_id}` });
  await expect(pastOrder).toContainText(/★★☆☆☆.*"Slow".*"Late"/);
  await expect(pastOrder).toContainText(`Parts: ${order.parts_break_up.length}`);
  await expect(pastOrder.getByRole('button', { name: 'Invoice' })).toBeVisible();
  await pastOrder.getByRole('button', { name: 'parts' }).click();
  await expect(dialog(page)).toContainText(order.parts_break_up[0]!.part_name);
  await press(page, 'Close');
  await page.getByText('Sales returns').click();
  await expect(page.getByText('No sales order return found')).toBeVisible();
  await page.getByText('Orders', { exact: true }).filter({ visible: true }).click();

  await pastOrder.getByRole('button', { name: '#' }).click();
  await expect(page.getByText('Sales returns')).toBeHidden();
  await press(page, 'Options');
  await press(page, 'Save or share sticker');
  await expect(page.getByText('Reminder next service due not found')).toBeVisible();
  const { customer_id, user_car_id: vehicle_id } = order;
  const reminder = {
    garage_id: 1,
    customer_id,
    vehicle_id,
    type: 'REMINDER',
    next_schedule: '2099-01-06T11:00:00',
    odometer_reading: 52000,
  };
  await send(page, 'POST', 'customer/reminder', reminder);
  await press(page, 'Options');
  await press(page, 'Save or share sticker');
  await expect(page.getByText('Date: Jan 6, 2099')).toBeVisible();
  await expect(page.getByText('or km/miles: 52000')).toBeVisible();
  await expect(page.getByText('Bengaluru, Karnataka 560038')).toBeVisible();
  const download = page.waitForEvent('download');
  await press(page, 'Save');
  expect((await download).suggestedFilename()).toBe(`sticker-${reg_number}.png`);
});

test('in Arabic, a QR code is linked to a vehicle from its history', async ({ page }) => {
  await storeSession(page.context(), people.anita, 'ar');
  await page.goto('/vehicle-search');
  const orders = await findOrders(page, 'include_review=true');
  const { user_info_response: owner, user_vehicle_info_response: vehicle } = orders.find((order) => order.user_vehicle_info_response)!;
  await openWith(page, '/select-vehicle', { customerData: owner });
  await page.getByRole('searchbox').fill(vehicle!.reg_number!);
  await page.locator('button.vm-pick').filter({ hasText: vehicle!.reg_number! }).click();

  /** Repeated, because the menu doesn't open while a dialog is closing, and has another item until the codes of the vehicle are loaded. */
  const chooseOption = (name: string) =>
    expect(async () => {
      await press(page, arabic.Options);
      await page.getByRole('button', { name }).click({ timeout: 5000 });
    }).toPass();
  await chooseOption(arabic['Attach QR code']);
  await press(page, arabic.Close);
  await expect(page.getByText(arabic['You need to provide a barcode to proceed'])).toBeVisible();
  await chooseOption(arabic['Attach QR code']);
  await chooseFile(page, arabic['Choose picture'], 'e2e/support/vin-code.png');
  await press(page, arabic['Link customer']);
  await expect(page.getByText(arabic['Customer attached to barcode'])).toBeVisible();
  await chooseOption(arabic['Show attached QR code']);
  await expect(page.getByText('MA3EYD81S00123456')).toBeVisible();
});
