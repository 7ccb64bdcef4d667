import type { Locator, Page } from '@playwright/test';
import type { CustomerData } from '#backend/customers';
import type { GarageUser } from '#core/session/records';
import { findOrders } from './support/orders';
import { openWith, storeSession } from './support/session';
import { addFirst, answer, expect, field, openAs, people, press, reload, says, seen, send, test } from './support/test';

async function findCustomer(page: Page): Promise<CustomerData> {
  const { customer_list } = await send<{ customer_list: CustomerData[] }>(page, 'GET', 'customer/customer/search/v2?garage_id=1');
  return customer_list.find(({ reg_number }) => reg_number)!;
}

const TOO_MUCH = 'Discount % cannot be greater than Max Discount of 10 %';
const TOO_LOW = /This is more than 10 % below the catalogue price of/;

/** The pages that set prices for customers: how to open each page, and its fields with a value that is refused and the message. */
const PAGES: [string, open: (page: Page) => Promise<unknown>, fields: [(page: Page) => Locator, typed: string, why: string | RegExp][]][] =
  [
    [
      'counter sale',
      async (page) => {
        await page.goto('/inventory-counter-sale');
        await addFirst(page, 'Add part');
      },
      [
        [(page) => field(page, 'Discount %'), '90', TOO_MUCH],
        [(page) => field(page, 'Rate'), '1', TOO_LOW],
      ],
    ],
    [
      'price list of a customer',
      async (page) => {
        const { user_id: customerId } = await findCustomer(page);
        await openWith(page, '/pricing-list', { customerId });
        await addFirst(page, 'Add service');
      },
      [[(page) => field(page, 'Custom price'), '1', TOO_LOW]],
    ],
    [
      'service package',
      async (page) => {
        await page.goto('/garage-packages');
        await press(page, 'Create package');
        await addFirst(page, 'Add service');
      },
      [
        [(page) => field(page, 'Discount %'), '11', TOO_MUCH],
        [(page) => field(page, 'Rate'), '1.18', TOO_LOW],
        [(page) => field(page, 'Package discount'), '300', TOO_MUCH],
      ],
    ],
    [
      'credit terms',
      async (page) => {
        await openWith(page, '/customer-details', { customer: await findCustomer(page) });
        await press(page, 'Options');
        await press(page, 'Credit setting');
        await page.getByRole('switch', { name: 'Credit' }).click();
        await press(page, 'Agree');
      },
      [
        [(page) => field(page, 'Part discount %'), '90', TOO_MUCH],
        [(page) => field(page, 'Service discount %'), '10.5', TOO_MUCH],
      ],
    ],
  ];

for (const [name, open, fields] of PAGES)
  test(`${name}: discounts can't exceed the user's limit`, async ({ page }) => {
    await openAs(page, people.imran);
    await page.waitForLoadState('networkidle');
    await open(page);
    for (const [find, typed, why] of fields) {
      const input = find(page);
      const before = await input.inputValue();
      await input.fill(typed);
      await input.blur();
      await expect(page.getByRole('alert').filter({ hasText: why }).or(seen(page, 'ion-input').getByText(why)).first()).toBeVisible();
      await input.fill(before);
      await input.blur();
      await expect(page.getByRole('alert').filter({ hasText: why })).toHaveCount(0);
    }
  });

test('lowered rates and the discount of a package are limited together', async ({ page }) => {
  await openAs(page, people.imran, '/garage-packages');
  await press(page, 'Create package');
  await addFirst(page, 'Add service');
  await field(page, 'Package name').fill('Cheap');
  await page.getByRole('button', { name: 'Package type' }).click();
  await page.locator('ion-alert').getByRole('radio').first().click();
  await press(page, 'OK');
  const [rate, discount] = [field(page, 'Rate'), field(page, 'Package discount')];
  const price = Number((await rate.inputValue()).replace(',', ''));
  const TOGETHER = 'Together with the discounts on the items';
  await rate.fill(String(price * 0.91));
  await discount.fill(String(price * 0.05));
  await discount.blur();
  await expect(page.getByRole('alert').filter({ hasText: TOGETHER })).toBeVisible();
  // the rate is lowered after the discount was entered
  await rate.fill(String(price));
  await discount.fill(String(price * 0.05));
  await rate.fill(String(price * 0.91));
  await press(page, 'Save');
  await expect(page.getByText(TOGETHER)).toBeVisible();
  await discount.fill('0');
  await press(page, 'Save');
  await expect(page.getByText('Package created successfully.')).toBeVisible();
});

test("a rate can't be lowered by clearing its field or by changing its tax", async ({ page }) => {
  await openAs(page);
  await send(page, 'POST', 'customer/garage/1/property/v1', { property_name: 'isPartTaxInclusive', property_value: 'false' });
  await openAs(page, people.imran, '/garage-packages');
  await press(page, 'Create package');
  await addFirst(page, 'Add service');
  const rate = field(page, 'Rate');
  const before = await rate.inputValue();
  await rate.fill('');
  await rate.blur();
  await expect(rate).toHaveValue(before);
  for (const inclusive of await page.getByRole('switch', { name: 'Is tax included in the rate?' }).all())
    await expect(inclusive).toBeDisabled();
  await page.goto('/inventory-counter-sale');
  await expect(page.getByRole('switch', { name: 'Tax inclusive in rate?' })).toBeDisabled();
});

/** Signs Imran in after the owner has taken away his right to change prices. */
async function openWithoutPrices(page: Page): Promise<void> {
  await openAs(page, people.anita);
  const users = await send<GarageUser[]>(page, 'GET', 'customer/garage/user?garage_id=1');
  const { user_id } = users.find(({ mobile_number }) => mobile_number === people.imran.mobile_number)!;
  const roles = [...people.imran.roles.split(','), 'PRICE_EDIT_RESTRICTED'];
  await send(page, 'PUT', 'customer/garage/user/update', { user_id, roles, max_discount: null });
  await storeSession(page.context(), people.imran);
  await page.reload();
}

test('users who may not change prices can only read them', async ({ page }) => {
  test.slow();
  await openWithoutPrices(page);

  for (const [name, open, fields] of PAGES.filter(([name]) => name !== 'price list of a customer')) {
    await open(page);
    for (const [find] of fields) await expect(find(page), name).not.toBeEditable();
  }
  const { user_id: customerId } = await findCustomer(page);
  await openWith(page, '/pricing-list', { customerId });
  await says(page, 'Data not found');
  await expect(page.getByRole('button', { name: 'Add service' }).filter({ visible: true })).toHaveCount(0);
});

test("users who may not change prices can't lower them by changing the tax, but can undo a higher tax", async ({ page }) => {
  test.slow();
  await openWithoutPrices(page);
  const order = (await findOrders(page, 'order_type=REPAIR_ORDER&order_status=CREATED')).find(({ services_break_up }) =>
    services_break_up?.some(({ tax_category }) => tax_category?.total_value === 18),
  )!;
  const pages: Record<string, () => Promise<unknown>> = {
    order: () => openWith(page, '/create-repair-order', { mode: 'EDIT', order, userInfo: order.user_info_response }),
    package: () => PAGES.find(([name]) => name === 'service package')![1](page),
    'counter sale': () => PAGES.find(([name]) => name === 'counter sale')![1](page),
  };
  for (const [name, open] of Object.entries(pages)) {
    await open();
    const tax = page.getByRole('button', { name: 'Tax %' }).filter({ visible: true }).first();
    await expect(tax, name).toContainText('18');
    const choose = async (percent: string) => {
      await tax.click();
      await expect(page.getByRole('alertdialog').getByRole('radio'), name).toHaveText([/^18%/, /^28%/]);
      await page.getByRole('radio', { name: percent }).click();
      await answer(page, 'OK');
      await expect(tax).toContainText(percent.slice(0, 2));
    };
    await choose('28%');
    await reload(page, 'came_with_tax');
    await choose('18%');
  }
});
