import type { Page } from '@playwright/test';
import { chooseFile, expect, failNext, field, openAs, people, press, searchField, seen, test } from './support/test';

/** What the code in the picture says. */
const VIN = 'MA3EYD81S00123456';

/** The browser of the journeys has neither a camera nor a reader of its own. */
async function scanPicture(page: Page, button: string): Promise<void> {
  await press(page, button);
  await expect(page.getByText('No camera can be used here')).toBeVisible();
  await chooseFile(page, 'Choose picture', 'e2e/support/vin-code.png');
}

test('codes are read without a camera: a VIN opens the form though nothing is known of it, a QR code is tied to a vehicle once', async ({
  page,
}) => {
  await openAs(page, people.imran, '/create-customer');
  await failNext(page, { method: 'GET', path: 'customer/customer/user_car/v3', status: 500 });
  await scanPicture(page, 'Scan VIN');
  await expect(page.getByText('Please try again or enter VIN no. manually')).toBeVisible();
  await expect(field(page, 'VIN')).toHaveValue(VIN);

  await searchField(page).fill('KA03');
  await seen(page, 'ion-item').filter({ hasText: 'KA03' }).first().click();
  await press(page, 'Next');
  await scanPicture(page, 'QR code');
  await press(page, 'Link vehicle');
  await expect(page.getByText('Customer attached to barcode')).toBeVisible();
  await press(page, 'QR code');
  await expect(page.locator('ion-item').getByText(VIN)).toBeVisible();
});
