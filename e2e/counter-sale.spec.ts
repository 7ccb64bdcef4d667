import type { CustomerData } from '#backend/customers';
import type { Order } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import { chooseCar, findOrders } from './support/orders';
import { openWith } from './support/session';
import {
  addFirst,
  dialog,
  expect,
  failNext,
  field,
  loseAnswer,
  openAs,
  people,
  press,
  reload,
  searchField,
  send,
  test,
} from './support/test';

test('parts are sold over the counter: with a discount code for one customer, and billed only once to another', async ({
  page,
  pageErrors,
}) => {
  await openAs(page, people.anita, '/');
  const search = 'customer/customer/serach/universal?garage_id=1&page=0&search_param=sha';
  const { customer_list } = await send<{ customer_list: CustomerData[] }>(page, 'GET', search);
  const regular = customer_list.find(({ customer_details }) => customer_details?.user_cars?.length === 1)!;
  const code = { discount_code: 'COUNTER50', status: true, discount_type: 'AMOUNT', discount_value: 50, unlimited: true, garage_id: [1] };
  const conditions = { valid_from: '2024-01-01T00:00:00', life_time: true, customer_ids: [regular.user_id] };
  await send(page, 'POST', 'coupon/discount_code', { ...code, ...conditions });

  await press(page, 'Counter sale Sell parts without a repair order');
  const lines = page.locator('app-item-row');
  const footer = page.locator('ion-footer', { hasText: 'Total' });

  await expect(page.getByRole('button', { name: 'Add part' })).toBeVisible();
  await searchField(page).fill('sha');
  await page.getByText(regular.mobile_number!).click();
  await expect(page.locator('app-buyer-card')).toContainText(regular.customer_details!.user_cars![0]!.reg_number!);
  await press(page, 'Add part');
  const boxes = dialog(page).getByRole('checkbox');
  await boxes.nth(0).click();
  await boxes.nth(1).click();
  await press(page, 'Choose');
  for (const line of await lines.all()) await line.getByLabel('Rate').fill('118');
  await lines.first().getByLabel('Qty').fill('2');
  await field(page, 'Discount code').fill('counter50');
  // the code is applied even if the user continues to the invoice before it is checked
  await failNext(page, { method: 'GET', path: 'coupon/discount_code/validate', delay_ms: 1000 });
  await press(page, 'Apply');
  await press(page, 'Prepare invoice');
  await expect(page.getByRole('definition').last()).toHaveText('₹ 295.00');
  // the phone unloads the page immediately
  await page.reload();
  await expect(page.getByRole('definition').last()).toHaveText('₹ 295.00');
  await press(page, 'Back');
  await expect(footer).toContainText('250.00');
  for (const line of await lines.all()) await expect(line.getByLabel('Discount %')).toHaveValue('16.67');

  // the input is saved after a delay
  await reload(page, 'COUNTER50');
  await expect(footer).toContainText('250.00');

  // the sale changes to another customer, who may not use the code
  await searchField(page).fill('Zubin');
  await page.locator('app-customer-search').getByText('Add customer').click();
  await expect(dialog(page).getByLabel('Customer name')).toHaveValue('Zubin');
  await dialog(page).getByLabel('Mobile number').fill('9876501234');
  await dialog(page).getByRole('button', { name: 'Add customer' }).click();
  await expect(page.locator('app-buyer-card')).toContainText('Zubin');
  await expect(footer).toContainText('300.00');
  await lines.nth(1).getByRole('button', { name: 'Remove' }).click();
  await expect(lines).toHaveCount(1);
  await lines.getByLabel('Discount %').fill('10');
  await expect(lines).toContainText('212.40');

  await press(page, 'Add vehicle');
  await chooseCar(page, 'Hyundai', 'i20 Petrol');
  await press(page, 'Prepare invoice');
  await expect(page.getByText('To add a vehicle, please enter its number.')).toBeVisible();
  await field(page, 'Registration number').fill('ka 01 zz 7777');
  // the first response contains the customer's vehicles, the second one the new vehicle
  for (let answer = 0; answer < 2; answer++) await loseAnswer(page, '**/api/customer/customer/*/user_car');
  await press(page, 'Prepare invoice');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Prepare invoice' }).dblclick();
  await expect(page.getByRole('definition').last()).toHaveText('₹ 212.40');

  await failNext(page, { method: 'POST', path: 'oms/order/order', status: 500 });
  await press(page, 'Create invoice');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  let stored = {} as Order;
  await loseAnswer<Order>(page, '**/api/oms/order/order?*', (order) => (stored = order));
  await press(page, 'Create invoice');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Create invoice' }).dblclick();
  await expect(page.getByText('Order created successfully')).toBeVisible();
  await expect(page.locator('app-order-card').first()).toContainText('212.40');

  const buyer = stored.customer_id;
  const orders = await findOrders(page, `user_id=${buyer}`);
  expect(orders).toMatchObject([{ order_id: stored.order_id, order_status: 'PAYMENT_DUE', invoice: { total: 212.4 } }]);
  expect(await send<UserCar[]>(page, 'GET', `customer/customer/${buyer}/user_car`)).toMatchObject([{ reg_number: 'KA01ZZ7777' }]);
});

test('a discount code is replaced if the discount agreed with the customer is higher', async ({ page }) => {
  await openAs(page, people.anita, '/');
  const search = 'customer/customer/serach/universal?garage_id=1&page=0&search_param=sha';
  const { customer_list } = await send<{ customer_list: CustomerData[] }>(page, 'GET', search);
  const { user_id, mobile_number } = customer_list.find(({ customer_details }) => customer_details?.user_cars?.length === 1)!;
  await send(page, 'POST', 'oms/credit', { garage_id: 1, customer_id: user_id, enabled: true, part_discount: 10 });
  const code = { discount_code: 'FIFTY', status: true, discount_type: 'AMOUNT', discount_value: 50, unlimited: true, garage_id: [1] };
  await send(page, 'POST', 'coupon/discount_code', { ...code, valid_from: '2024-01-01T00:00:00', life_time: true });

  await page.goto('/inventory-counter-sale');
  const footer = page.locator('ion-footer', { hasText: 'Total' });
  const choose = async () => {
    await searchField(page).fill('sha');
    await page.locator('app-customer-search').getByText(mobile_number!).click();
  };
  await choose();
  await press(page, 'No');
  await addFirst(page, 'Add part');
  await page.locator('app-item-row').getByLabel('Rate').fill('1180');
  await page.getByLabel('Discount code', { exact: true }).fill('FIFTY');
  await press(page, 'Apply');
  await expect(footer).toContainText('1,121.00');
  await choose();
  await press(page, 'Apply discount');
  await expect(footer).toContainText('1,062.00');
});

test("tax is added to rates without tax, even if the garage's settings load late", async ({ page }) => {
  await openAs(page, people.anita, '/');
  const { user_info_response: customer_data, user_vehicle_info_response: vehicle_data } = (await findOrders(page)).find(
    ({ user_vehicle_info_response: car }) => car,
  )!;
  await send(page, 'POST', 'customer/garage/1/property/v1', { property_name: 'isPartTaxInclusive', property_value: 'false' });
  await openWith(page, '/inventory-counter-sale', { customer_data, vehicle_data });
  await failNext(page, { method: 'GET', path: 'customer/garage/:g/property/v1/names', delay_ms: 3000 });
  await page.reload();
  await addFirst(page, 'Add part');
  await page.locator('app-item-row').getByLabel('Rate').fill('54');
  await press(page, 'Prepare invoice');
  await expect(page.getByRole('definition').last()).toHaveText('₹ 63.72');
});

test(
  'after choosing a customer with the keyboard, the user continues on the page without the search results',
  { tag: '@desktop' },
  async ({ page }) => {
    await openAs(page, people.anita, '/inventory-counter-sale');
    const search = 'customer/customer/serach/universal?garage_id=1&page=0&search_param=sha';
    const { customer_list } = await send<{ customer_list: CustomerData[] }>(page, 'GET', search);
    await expect(page.getByRole('searchbox')).toBeFocused();
    await page.keyboard.type(customer_list[0]!.mobile_number!);
    await page.keyboard.press('Enter');
    const edit = page.getByRole('button', { name: 'Edit customer' });
    await expect(edit).toBeVisible();
    // the first Tab moves to the button that clears the search
    await page.keyboard.press('Tab');
    await page.keyboard.press('Tab');
    await expect(edit).toBeFocused();
    await expect(page.locator('app-customer-search ion-card')).toHaveCount(0);
  },
);
