import type { Page } from '@playwright/test';
import { expect, failNext, openAs, people, test } from './support/test';

const photo = (page: Page, width: number, height: number) =>
  page.evaluate(
    ([width, height]) => Object.assign(document.createElement('canvas'), { width, height }).toDataURL('image/jpeg').split(',')[1]!,
    [width, height] as const,
  );

test('a garage gets its logo, past files that are none and a failing backend', { tag: '@sizes' }, async ({ page, isMobile }) => {
  await openAs(page, people.anita, '/register-garage');
  await page.getByRole('button', { name: 'Additional Info.' }).click();
  const logo = page.getByRole('img', { name: 'Garage logo' });
  const former = (await logo.count()) ? await logo.getAttribute('src') : null;

  const choose = async (name: string, mimeType: string, buffer: Buffer) => {
    const chooser = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: /(Add|Update) Logo/ }).click();
    if (isMobile) await page.getByRole('button', { name: 'Load from Library' }).click();
    await (await chooser).setFiles({ name, mimeType, buffer });
  };

  await choose('logo.gif', 'image/gif', Buffer.from('GIF89a'));
  await expect(page.getByText('Please select file type JPEG/JPG/PNG')).toBeVisible();
  await page.getByRole('button', { name: 'Ok' }).click();

  await choose('logo.png', 'image/png', Buffer.from('no picture'));
  await expect(page.getByText('The image could not be loaded.')).toBeVisible();

  const large = Buffer.from(await photo(page, 4000, 3000), 'base64');
  // a network that wants a sign-in first
  const elsewhere = { contentType: 'text/html', body: '<!doctype html><title>Welcome to our café</title>' };
  await page.route('**/document/image/upload', (route) => route.fulfill(elsewhere), { times: 1 });
  await choose('logo.jpg', 'image/jpeg', large);
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  await failNext(page, { method: 'POST', path: 'document/image/upload', status: 500 });
  await choose('logo.jpg', 'image/jpeg', large);
  await expect(page.getByText('Something went wrong, please contact administrator.')).toBeVisible();
  if (former) await expect(logo).toHaveAttribute('src', former);
  else await expect(logo).toBeHidden();

  await choose('logo.jpg', 'image/jpeg', large);
  await expect(logo).toHaveAttribute('src', /\/files\/\d+\/photo_\d+\.jpeg$/);
  await expect.poll(() => logo.evaluate((img: HTMLImageElement) => [img.naturalWidth, img.naturalHeight])).toEqual([1024, 768]);
});
