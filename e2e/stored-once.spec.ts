import type { GarageUser } from '#core/session/records';
import type { CurrencyExchange } from '#backend/payments';
import type { StockMaster } from '#backend/stock';
import { findOrders } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, field, loseAnswer, openAs, people, press, seen, send, test } from './support/test';

test('a tag is stored only once if its request is repeated, but can be created twice on purpose', async ({ page, pageErrors }) => {
  await openAs(page, people.anita, '/garage-tags');
  const fill = async () => {
    await page.getByRole('button', { name: 'Create new tag' }).first().click();
    await dialog(page).getByLabel('Tag name').fill('Taxi fleet');
    await dialog(page).locator('ion-select').click();
    await page.getByRole('radio', { name: 'Other' }).click();
  };
  const tags = page.locator('.vm-tag', { hasText: 'Taxi fleet' });
  await fill();
  await loseAnswer(page, '**/api/oms/tags');
  await press(page, 'Save');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await press(page, 'Close');
  await expect(page.getByText('This may have been saved')).toBeVisible();
  await press(page, 'Cancel');
  await page.getByRole('button', { name: 'Save' }).dblclick();
  await expect(page.getByText('Tag created successfully')).toBeVisible();
  await expect(tags).toHaveCount(1);

  await fill();
  // browsers repeat a request automatically when the connection breaks
  await page.route('**/api/oms/tags', async (route) => (await route.fetch(), route.continue()), { times: 1 });
  await press(page, 'Save');
  await expect(tags).toHaveCount(2);
  await page.reload();
  await expect(tags).toHaveCount(2);
});

test('if a note is changed after a lost response, the user is asked whether to save it as another one', async ({ page, pageErrors }) => {
  await openAs(page);
  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const order = orders.find(({ services_break_up }) => services_break_up.length)!;
  const stored = async () =>
    (await send<{ order_note: string }[]>(page, 'GET', `oms/order_internal_notes?order_id=${order.order_id}`)).map(
      (note) => note.order_note,
    );
  await openWith(page, '/order-details', { order });
  await press(page, 'Options');
  await press(page, 'Add/view internal notes');
  await dialog(page).locator('ion-select').click();
  await page.locator('ion-popover').getByText(order.services_break_up[0]!.service_name).click();
  const note = dialog(page).getByRole('textbox');
  await note.fill('Brakes squeal');
  await loseAnswer(page, '**/api/oms/order_internal_notes');
  await press(page, 'Save');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await note.fill('Brakes squeal in the rain');
  await press(page, 'Save');
  await expect(page.getByText('Your first attempt was saved after all')).toBeVisible();
  await press(page, 'Cancel');
  expect(await stored()).toEqual(['Brakes squeal']);
  await expect(note).toHaveValue('Brakes squeal in the rain');
  await press(page, 'Save');
  await press(page, 'Save as another');
  await expect(note).toHaveValue('');
  expect((await stored()).sort()).toEqual(['Brakes squeal', 'Brakes squeal in the rain']);
});

test('after a lost response, a record that can exist only once is opened for editing, with the latest input', async ({
  page,
  pageErrors,
}) => {
  test.slow();
  const correct = async (address: string, [create, update]: [string, string], [name, first, next]: [string, string, string]) => {
    await field(page, name).fill(first);
    await loseAnswer(page, `**/api/${address}`);
    await press(page, create);
    await expect(page.getByText('Check your internet connection')).toBeVisible();
    pageErrors.splice(0);
    await field(page, name).fill(next);
    await press(page, create);
    await press(page, 'Show what was saved');
    await expect(field(page, name)).toHaveValue(next);
    await press(page, update);
    await expect(field(page, name)).toBeHidden();
  };

  await openAs(page, people.anita, '/discount-code-master');
  await field(page, 'Promotion code').fill('AUTUMN');
  await field(page, 'Promotion name').fill('Autumn');
  for (const rule of ['Lifetime', 'Unlimited']) await page.getByRole('checkbox', { name: rule }).click();
  await correct('coupon/discount_code/v1', ['Create coupon code', 'Update coupon code'], ['Discount value', '10', '15']);
  const codes = 'coupon/discount_code/v1?garage_id=1&page_number=0&discount_code=AUTUMN';
  expect(await send(page, 'GET', codes)).toMatchObject({ discount_code_responses: [{ discount_value: 15, status: true }] });

  await page.goto('/register-garage-user');
  await field(page, 'Mobile number').fill('9812312312');
  await seen(page, '[data-field=roles]').click();
  await page.getByRole('checkbox', { name: 'Payments' }).click();
  await press(page, 'Save');
  await correct('users/', ['Create user', 'Update user'], ['First name', 'Mira', 'Meera']);
  const staff = await send<GarageUser[]>(page, 'GET', 'customer/garage/user?garage_id=1');
  expect(staff.filter((garageUser) => garageUser.mobile_number === '9812312312')).toMatchObject([
    { display_name: 'Meera', is_active: true },
  ]);

  await page.goto('/tabs/private/new-add-part');
  await field(page, 'Part name').fill('Cabin lamp');
  await page.getByText('Manage inventory').click();
  await correct('oms/stock', ['Add part', 'Add part'], ['Current stock *', '5', '6']);
  const stock = await send<StockMaster[]>(page, 'GET', 'oms/stock?garage_id=1');
  expect(stock.filter(({ part }) => part.part_name === 'Cabin lamp').map((stockMaster) => stockMaster.running_stock)).toEqual([6]);

  await page.goto('/exchange-master');
  await press(page, 'Add');
  await dialog(page).getByRole('button', { name: 'Currency' }).click();
  await page.getByText('Swiss').click();
  await press(page, 'Apply');
  await correct('oms/currency/exchange/1', ['Save', 'Update'], ['Exchange rate', '80', '95']);
  const rates = await send<CurrencyExchange[]>(page, 'GET', 'oms/currency/exchange?garageId=1');
  expect(rates.filter(({ currency_code }) => currency_code === 'CHF')).toMatchObject([{ exchange_value: 95 }]);
});

test('messages are shown without a connection, even right after the start', async ({ page, context, pageErrors }) => {
  await page.goto('/');
  await press(page, 'Get started');
  const next = page.getByRole('button', { name: 'Next' });
  await next.waitFor();
  await context.setOffline(true);
  for (let time = 0; time < 2; time++) {
    await next.click();
    const message = page.getByText('Please enter mobile number to generate verification code');
    await expect(message).toBeVisible();
    await expect(message).toHaveCount(0);
  }
  pageErrors.splice(0);
});
