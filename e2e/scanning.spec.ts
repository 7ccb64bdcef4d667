/*
 * Reads a VIN and a QR code from one stored picture and follows each to its result: a filled
 * field, then a vehicle that the code is linked to. `VIN` has to match the content of that
 * picture, since it is compared with the page both times.
 */
import type { Page } from '@playwright/test';
import { chooseFile, expect, failNext, field, openAs, people, press, searchField, seen, test } from './support/test';

/** The content of the code in the picture. */
const VIN = 'MA3EYD81S00123456';

/** Scans a code from a picture, because the test browser has neither a camera nor a barcode reader. */
async function scanPicture(page: Page, button: string): Promise<void> {
  await press(page, button);
  await expect(page.getByText('No camera can be used here')).toBeVisible();
  await chooseFile(page, 'Choose picture', 'e2e/support/vin-code.png');
}

test('codes are scanned from a picture: a VIN is entered even if the search fails, and a QR code is linked to a vehicle', async ({
  page,
}) => {
  await openAs(page, people.imran, '/create-customer');
  // Fails one search request, so the scanned VIN must reach the field without a search result.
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
