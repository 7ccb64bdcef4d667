/*
 * Covers the work with customers: finding and editing them, granting credit, starting an order for
 * their vehicle and navigating to their address. Much of it is about changes that collide. The
 * page acts as one user, while calls of send play a colleague who changes the same record before
 * or during a save. Afterwards the tests check on the page or through the API whose values were
 * kept. Most tests begin with findCustomer, so that credit and appointments left by other data
 * don't get in the way.
 */
import type { Page } from '@playwright/test';
import type { Appointment } from '#backend/appointments';
import type { CustomerCredit, CustomerData } from '#backend/customers';
import type { Order } from '#backend/orders';
import { findOrders } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, failNext, field, openAs, people, press, searchField, seen, send, beforeNextChange, test } from './support/test';

const rows = (page: Page) => seen(page, '.vm-person');
/**
 * The exact name matters, since "Add" would otherwise also match "Add note" and "Add tag".
 */
const shortcut = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true }).first();

/** A customer with a completed order, without credit and without a confirmed appointment. */
async function findCustomer(page: Page): Promise<CustomerData> {
  const orders = await findOrders(page, 'statuses=COMPLETED');
  const path = 'oms/appointment?garage_id=1&statuses=CONFIRMED&page_size=100';
  const { appointments } = await send<{ appointments: Appointment[] }>(page, 'GET', path);
  const isFree = ({ customer_id }: Order) => !appointments.some((visit) => visit.customer_id === customer_id);
  // The vehicle is required because a test below opens it. If no order qualifies, the access to
  // undefined throws and the test ends here.
  return orders.find((order) => !order.credit_order && order.user_car_id && isFree(order))!.user_info_response!;
}

test('a customer is found, viewed and edited', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita, '/customer');
  const { user_id } = await findCustomer(page);
  // Gives the customer a known name to search for. The list was loaded before this change, hence
  // the reload.
  await send(page, 'PUT', `customer/customer/${user_id}`, { display_name: 'Divya Nayak' });
  await page.reload();
  await expect(rows(page).nth(15)).toBeAttached();
  // the second click of a double click on a dialog's button doesn't reach the list below
  await rows(page).first().getByRole('button', { name: 'Options' }).click();
  await shortcut(page, 'Add note').dblclick();
  await page.getByPlaceholder('Add note').fill('Prefers calls');
  await shortcut(page, 'Add').dblclick();
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await expect(page).toHaveURL(/\/customer$/);

  const search = page.getByRole('searchbox', { name: 'Customer name/phone/reg no.' }).filter({ visible: true });
  const phone = await rows(page).nth(3).locator('[dir=ltr]').innerText();
  await search.fill(`+${phone}`);
  // An array of one pattern also demands that exactly one row is left. The plus sign typed before
  // the number must not prevent the match.
  await expect(rows(page)).toHaveText([new RegExp(phone)]);
  await search.fill('divya');
  await expect(rows(page).filter({ hasNotText: 'Divya' })).toHaveCount(0);
  const name = 'Divya Nayak';
  await rows(page).getByText(name).click();
  await expect(seen(page, 'app-customer-order').first()).toContainText(name);

  await shortcut(page, 'Edit').click();
  const nameField = field(page, 'Customer name');
  // Quotes and an ampersand show whether the name survives the draft, the request and the display
  // unchanged.
  await nameField.fill('Divya "DJ" Nair & Sons');
  await press(page, 'Back');
  await expect(page.getByText('Customer not saved')).toBeVisible();
  // Cancel stays on the form with the new name still unsaved, which the following steps rely on.
  await press(page, 'Cancel');

  // a colleague has changed the customer, and the browser unloaded the page
  const [divya] = await send<CustomerData[]>(page, 'GET', `customer/customer/search/v3?search_string=${name}&garage_id=1&page=0`);
  await send(page, 'PUT', `customer/customer/${divya!.user_id}`, { primary_email: 'dj@example.in' });
  await page.reload();
  // The two versions are combined by field: the email, untouched in the form, comes from the
  // server, while the edited name stays.
  await expect(page.getByRole('textbox', { name: 'Email' })).toHaveValue('dj@example.in');
  await expect(nameField).toHaveValue('Divya "DJ" Nair & Sons');

  // the number of another customer
  const [other] = await send<CustomerData[]>(page, 'GET', 'customer/customer/search/v3?search_string=Pooja&garage_id=1&page=0');
  const number = field(page, 'Mobile number');
  const ownNumber = await number.inputValue();
  // The form shows the number without the first two characters of the stored one, so they are cut
  // off here.
  await number.fill(other!.mobile_number!.slice(2));
  await press(page, 'Save');
  await expect(page.getByText('already attached to an existing customer')).toBeVisible();
  await press(page, 'OK');
  await number.fill(ownNumber);
  await failNext(page, { method: 'PUT', path: 'customer/customer/:id', status: 500 });
  await press(page, 'Save');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  // After the failed request the form must still hold the input, because the next click on Save
  // sends it again without typing.
  await expect(nameField).toHaveValue('Divya "DJ" Nair & Sons');
  await press(page, 'Save');
  await expect(page.getByText('Updated successfully')).toBeVisible();
  await expect(seen(page, 'ion-card').first()).toContainText('Divya "DJ" Nair & Sons');

  // the customer is also found by the tag
  const tag = page.getByRole('button', { name: /(Add|Edit) tag/ }).filter({ visible: true });
  await tag.click();
  await page.getByRole('radio', { name: 'Regular' }).click();
  await press(page, 'Submit');
  await expect(page.getByText('Updated successfully')).toBeVisible();
  await expect(tag).toContainText('Regular');
  await press(page, 'Back');
  await press(page, 'Filter');
  await page.getByRole('checkbox', { name: 'Regular' }).click();
  await press(page, 'OK');
  // An empty list would pass this check too, so the next line also requires the customer's row.
  await expect(rows(page).filter({ hasNotText: 'Regular' })).toHaveCount(0);
  await expect(rows(page).filter({ hasText: 'Divya "DJ" Nair & Sons' })).toBeVisible();
});

test('a customer gets credit, and a new order for one of their vehicles', async ({ page }) => {
  await openAs(page, people.anita, '/customer');
  const { mobile_number } = await findCustomer(page);
  await searchField(page).fill(mobile_number!);
  await expect(rows(page)).toHaveCount(1);
  await rows(page).locator('bdi').click();
  await expect(page.getByText('Total business')).toBeVisible();
  await press(page, 'Options');
  await press(page, 'Credit setting');
  await page.getByRole('switch', { name: 'Credit' }).click();
  await press(page, 'Agree');
  await page.getByLabel('Credit limit (₹) *').fill('5000');
  await press(page, 'Save');
  // The limit alone is not enough: the number of days is mandatory as well.
  await expect(page.getByText('Please enter mandatory field')).toBeVisible();
  await page.getByLabel('Credit limit days *').fill('30');
  await press(page, 'Save');
  await expect(page.getByText('/ 5,000.00')).toBeVisible();

  await shortcut(page, 'Vehicles').click();
  const vehicle = seen(page, '.vm-pick').first();
  const plate = await vehicle.locator('.vm-plate').innerText();
  await vehicle.click();
  await expect(page.locator('app-past-order').first()).toBeVisible();
  await expect(page.locator('ion-title').getByText(plate)).toBeVisible();
  await press(page, 'Options');
  await press(page, 'Create repair order');
  await expect(page).toHaveURL(/create-customer/);
  await expect(field(page, 'License plate no.')).toHaveValue(plate);
});

test('saving the terms of a credit keeps the changes of a colleague', async ({ page }) => {
  await openAs(page, people.anita, '/customer');
  const customer = await findCustomer(page);
  // Reads the stored credit, since the page alone couldn't tell whether a colleague's values were
  // overwritten.
  const load = () => send<CustomerCredit>(page, 'GET', `oms/credit?customerId=${customer.user_id}`);
  const theirs = { customer_id: customer.user_id, garage_id: 1, enabled: true, credit_limit: 7000, duration: 45, part_discount: 3 };
  await openWith(page, '/customer-details', { customer });
  // The function uses credit, which is declared further down. This works because the first call
  // comes after that declaration.
  const open = async () => {
    await press(page, 'Options');
    await press(page, 'Credit setting');
    // waits for the dialog, because the page below also has a button "Edit"
    await expect(credit).toBeVisible();
  };
  const credit = page.getByRole('switch', { name: 'Credit' });
  const limit = page.getByLabel('Credit limit (₹) *');

  // both users grant the credit
  await open();
  await credit.click();
  await press(page, 'Agree');
  await limit.fill('5000');
  await page.getByLabel('Part discount %').fill('2');
  // The dialog is already open and filled in, so the page doesn't know about this credit when Save
  // is pressed.
  await send(page, 'POST', 'oms/credit', theirs);
  await press(page, 'Save');
  // Only fields that both users set differently are listed: 5000 against 7000 and 2 against 3. The
  // 45 days aren't mentioned, because this user left them empty.
  await expect(page.getByText('Saved now: 7000 (Credit limit), 3 (Part discount %)')).toBeVisible();
  await press(page, 'Keep mine');
  await expect(page.getByText('/ 5,000.00')).toBeVisible();
  // "Keep mine" replaces the two disputed values and leaves the colleague's other terms, such as
  // the 45 days, in place.
  expect(await load()).toMatchObject({ ...theirs, credit_limit: 5000, part_discount: 2 });

  // the first attempt to save is refused, the second one succeeds
  const { customer_credit_id } = await load();
  const path = `oms/credit/${customer_credit_id}`;
  await open();
  await press(page, 'Edit');
  await limit.fill('6000');
  // The colleague's change happens when the app's own request is already under way, so a check
  // made before sending can't notice it.
  await beforeNextChange(page, `**/api/${path}`, () => send(page, 'PUT', path, { duration: 60 }));
  await press(page, 'Save');
  await expect(page.getByText('A colleague has changed this.')).toBeVisible();
  // The refusal brings in the colleague's 60 days, while the limit of 6000 remains in the form for
  // the second attempt.
  await expect(page.getByLabel('Credit limit days *')).toHaveValue('60');
  await press(page, 'Save');
  await expect(page.getByText('/ 6,000.00')).toBeVisible();
  expect(await load()).toMatchObject({ enabled: true, credit_limit: 6000, duration: 60 });

  // changing the terms doesn't enable a credit that a colleague has disabled
  await open();
  await press(page, 'Edit');
  await limit.fill('8000');
  await send(page, 'PUT', path, { enabled: false });
  await press(page, 'Save');
  // The dialog shows the credit as off and offers no Save, and the stored limit is still 6000
  // instead of 8000.
  await expect(credit).toHaveText(/Off/);
  await expect(page.getByRole('button', { name: 'Save', exact: true })).toHaveCount(0);
  expect(await load()).toMatchObject({ enabled: false, credit_limit: 6000 });
  // the switch enables it again
  await credit.click();
  await press(page, 'Agree');
  // The limit typed before the refusal is offered again, so it needn't be entered twice.
  await expect(limit).toHaveValue('8000');
  await press(page, 'Save');
  await expect(page.getByText('/ 8,000.00')).toBeVisible();
  expect(await load()).toMatchObject({ enabled: true, credit_limit: 8000 });

  // the credit also stays disabled if the colleague disables it just before the request arrives
  await open();
  await press(page, 'Edit');
  await limit.fill('9000');
  await beforeNextChange(page, `**/api/${path}`, () => send(page, 'PUT', path, { enabled: false }));
  await press(page, 'Save');
  await expect(credit).toHaveText(/Off/);
  await expect(page.getByRole('button', { name: 'Save', exact: true })).toHaveCount(0);
  // Neither part of the refused request was stored: the credit is off and the limit is 8000, not
  // 9000.
  expect(await load()).toMatchObject({ enabled: false, credit_limit: 8000 });
});

test("without a map, a customer's location can be typed and navigated to", async ({ page, context }) => {
  await openAs(page, people.anita, '/customer');
  await rows(page).nth(1).locator('bdi').click();
  await shortcut(page, 'Edit').click();
  const line = page.getByRole('textbox', { name: 'Address', exact: true }).filter({ visible: true });
  // The address may be hidden behind "More", and the form may still be rendering when this is
  // checked. Therefore the whole step is repeated until the map button could be pressed.
  await expect(async () => {
    if (!(await line.isVisible())) await press(page, 'More');
    await press(page, 'Address on the map');
  }).toPass();
  await expect(dialog(page).getByText('The map is not available')).toBeVisible();
  await dialog(page).getByLabel('Address', { exact: true }).fill('12 Temple Road, "A&B" #3');
  const coordinates = dialog(page).getByLabel('Latitude, longitude');
  // A latitude without a longitude is refused, and the dialog stays open for the correction.
  await coordinates.fill('12.5');
  await press(page, 'Done');
  await expect(page.locator('ion-toast')).toContainText('Enter latitude and longitude');
  await coordinates.fill('12.5, 77.25');
  await press(page, 'Done');
  await expect(line).toHaveValue('12 Temple Road, "A&B" #3');
  await press(page, 'Save');

  await page.getByRole('button', { name: '12 Temple Road, "A&B" #3' }).click();
  // The route is set on the context, because one set on the page wouldn't catch the first request
  // of a popup. The empty answer keeps the test off the network.
  await context.route('https://www.google.com/maps/**', (route) => route.fulfill({ body: '' }));
  // Waiting starts before the click, since a popup that opens earlier would be missed. The promise
  // is awaited below.
  const directions = page.waitForEvent('popup');
  await press(page, 'Navigate');
  // The space typed after the comma is gone from the destination.
  await expect(await directions).toHaveURL(/api=1&destination=12\.5,77\.25$/);
});
