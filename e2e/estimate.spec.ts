import type { Page, Request } from '@playwright/test';
import type { Order } from '../src/backend/orders';
import { expect, failNext, openAs, people, press, test } from './support/test';

const rows = (page: Page) => page.locator('app-cart-row').filter({ visible: true });
const field = (page: Page, label: string) => page.getByRole('textbox', { name: label }).filter({ visible: true });

async function choose(page: Page, what: string, name: string): Promise<void> {
  await page.getByRole('button', { name: what }).filter({ visible: true }).click();
  await page.locator('ion-modal').getByText(name).click();
}

/** Somebody comes for the first time. */
async function takeIn(page: Page): Promise<void> {
  await page.getByRole('searchbox').filter({ visible: true }).fill('KA01ZZ9999');
  await press(page, 'Add new vehicle');
  await field(page, 'Customer name').fill('Ravi Menon');
  await field(page, 'Mobile number').fill('9876543210');
  await choose(page, 'Make', 'Hyundai');
  await choose(page, 'Model', 'i20');
  await press(page, 'Next');
}

/** Two of a part for 118 each with 18 % tax, and 10 % off. */
async function priceOrder(page: Page): Promise<void> {
  await press(page, 'Add part');
  await page.locator('ion-modal').getByRole('checkbox').first().click();
  await press(page, 'Choose');
  const row = rows(page).first();
  await row.getByLabel('Qty').fill('2');
  await row.getByLabel('Rate').fill('118');
  await row.getByLabel('Discount (%)').fill('10');
  await row.getByRole('button', { name: 'TAX%' }).click();
  await page.getByRole('radio', { name: '18%' }).click();
  await press(page, 'OK');
}

async function draw(page: Page): Promise<void> {
  const { x, y, height } = (await page.getByRole('img', { name: 'Customer Signature' }).boundingBox())!;
  await page.mouse.move(x + 40, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + 200, y + height / 3, { steps: 5 });
  await page.mouse.up();
}

const CREATION = '**/api/oms/order/order?*';

test('a new customer signs for an order, which is stored once though its first answer gets lost', async ({ page, faults, isMobile }) => {
  test.slow();
  await openAs(page, people.anita, '/create-customer');
  await takeIn(page);
  await priceOrder(page);
  await press(page, 'Continue');
  await expect(page.getByRole('definition').last()).toHaveText('₹ 212.40');

  let stored = {} as Order;
  await page.route(
    CREATION,
    async (route) => {
      stored = (await (await route.fetch()).json()) as Order;
      await route.abort();
    },
    { times: 1 },
  );
  await press(page, 'Create Repair Order');
  if (isMobile) {
    await draw(page);
    await failNext(page, { method: 'POST', path: 'document/image/upload', status: 500 });
    await press(page, 'SAVE');
    await expect(page.getByText('Something went wrong, Please contact Administrator.')).toBeVisible();
    await press(page, 'SAVE');
  }
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  faults.splice(0);
  expect(stored.total_invoice_amount).toBe(212.4);
  expect(stored.order_properties?.map(({ key }) => key)).toEqual(isMobile ? ['SIGNATURE'] : []);

  // the customer wants a third one: nothing of the order is gone
  await press(page, 'Back');
  await rows(page).first().getByLabel('Qty').fill('3');
  await press(page, 'Continue');
  const requests: Request[] = [];
  page.on('request', (request) => void (request.url().includes('oms/order/order') && requests.push(request)));
  await page.getByRole('button', { name: 'Create Repair Order' }).filter({ visible: true }).dblclick();
  if (isMobile) await press(page, 'Cancel');
  await expect(page.getByText('Order created successfully!')).toBeVisible();
  expect(requests).toHaveLength(1);
  const card = page.locator('app-order-card').first();
  await expect(card).toContainText(`#${stored.external_order_id}`);
  await expect(card).toContainText('318.60');

  // the next order starts empty
  await page.goto('/create-customer/next');
  await page.getByRole('searchbox').filter({ visible: true }).fill('KA01ZZ9999');
  await page.locator('ion-item').filter({ hasText: 'KA01ZZ9999', visible: true }).click();
  await press(page, 'Next');
  await expect(page.getByRole('button', { name: 'Add part' })).toBeVisible();
  await expect(rows(page)).toHaveCount(0);
});
