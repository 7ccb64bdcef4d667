import type { Request } from '@playwright/test';
import type { Order } from '#backend/orders';
import { drawSignature, addPricedPart, rows, fillInIntake } from './support/orders';
import { expect, failNext, loseAnswer, openAs, people, press, searchField, seen, test } from './support/test';

const CREATION = '**/api/oms/order/order?*';

test(
  'a new customer signs an order, which is stored only once although the first response is lost',
  { tag: '@sizes' },
  async ({ page, pageErrors, isMobile }) => {
    test.slow();
    await openAs(page, people.anita, '/create-customer');
    await fillInIntake(page);
    await addPricedPart(page);
    await press(page, 'Continue');
    await expect(page.getByRole('definition').last()).toHaveText('₹ 212.40');

    let stored = {} as Order;
    await loseAnswer<Order>(page, CREATION, (order) => (stored = order));
    await press(page, 'Create repair order');
    if (isMobile) {
      // the user returns to the estimate before the order is created
      await press(page, 'Close');
      await press(page, 'Create repair order');
      await drawSignature(page);
      await failNext(page, { method: 'POST', path: 'document/image/upload', status: 500 });
      await press(page, 'Save');
      await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
      await press(page, 'Save');
    }
    await expect(page.getByText('Check your internet connection')).toBeVisible();
    pageErrors.splice(0);
    expect(stored.total_invoice_amount).toBe(212.4);
    expect(stored.order_properties?.map(({ key }) => key)).toEqual(isMobile ? ['SIGNATURE'] : []);

    // the user changes the quantity after the lost response: the order keeps everything else
    await press(page, 'Back');
    await rows(page).first().getByLabel('Qty').fill('3');
    await press(page, 'Continue');
    const requests: Request[] = [];
    page.on('request', (request) => void (request.url().includes('oms/order/order') && requests.push(request)));
    await page.getByRole('button', { name: 'Create repair order' }).filter({ visible: true }).dblclick();
    if (isMobile) await press(page, 'Without signature');
    await expect(page.getByText('Order created successfully')).toBeVisible();
    expect(requests).toHaveLength(1);
    const card = page.locator('app-order-card').first();
    await expect(card).toContainText(`#${stored.external_order_id}`);
    await expect(card).toContainText('318.60');

    // the next order starts empty
    await page.goto('/create-customer/next');
    await searchField(page).fill('KA01ZZ9999');
    const vehicle = seen(page, 'ion-item').filter({ hasText: 'KA01ZZ9999' });
    await expect(vehicle).toContainText('Hyundai i20');
    await vehicle.click();
    await press(page, 'Next');
    await expect(page.getByRole('button', { name: 'Add part' })).toBeVisible();
    await expect(rows(page)).toHaveCount(0);
  },
);
