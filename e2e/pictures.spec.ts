/*
 * Uploads pictures through the app, first a garage's logo and then a photo with a drawing on it.
 * The pictures are made in the browser, so their size and colour are known and the result can be
 * measured. Failing uploads are put before the successful one, to show that neither the previous
 * logo nor the drawing is lost.
 */
import type { Page } from '@playwright/test';
import type { Inspection } from '#backend/inspections';
import { openWith } from './support/session';
import { chooseFile, expect, failNext, openAs, people, press, send, test } from './support/test';

/**
 * The canvas is left unpainted and turns black as a JPEG, so any red found later was drawn. Only
 * the base64 text after the comma of the data URL is returned.
 */
const photo = (page: Page, width: number, height: number) =>
  page.evaluate(
    ([width, height]) => Object.assign(document.createElement('canvas'), { width, height }).toDataURL('image/jpeg').split(',')[1]!,
    [width, height] as const,
  );

test('a garage uploads its logo, despite invalid files and a failing backend', { tag: '@sizes' }, async ({ page, isMobile }) => {
  await openAs(page, people.anita, '/register-garage');
  await page.getByRole('button', { name: 'Additional info.' }).click();
  const logo = page.getByRole('img', { name: 'Garage logo' });
  // The garage may already have a logo. It is remembered to check that failed uploads leave it
  // alone.
  const previous = (await logo.count()) ? await logo.getAttribute('src') : null;

  const choose = async (name: string, mimeType: string, buffer: Buffer) => {
    // Waiting begins before the click, because the event can fire immediately. On mobile, another
    // button has to be pressed first.
    const chooser = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: /(Add|Update) logo/ }).click();
    if (isMobile) await page.getByRole('button', { name: 'Load from library' }).click();
    await (await chooser).setFiles({ name, mimeType, buffer });
  };

  await choose('logo.gif', 'image/gif', Buffer.from('GIF89a'));
  await expect(page.getByText('Please select file type JPEG/JPG/PNG')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();

  // The type is accepted, but the bytes aren't an image, so this file gets past the first check
  // and fails when it is loaded.
  await choose('logo.png', 'image/png', Buffer.from('no picture'));
  await expect(page.getByText('The image could not be loaded.')).toBeVisible();

  const large = Buffer.from(await photo(page, 4000, 3000), 'base64');
  // a network that responds with its own sign-in page
  const elsewhere = { contentType: 'text/html', body: '<!doctype html><title>Welcome to our café</title>' };
  // The answer has status 200, so the page can't rely on the status alone and must notice that
  // this isn't the backend's response.
  await page.route('**/document/image/upload', (route) => route.fulfill(elsewhere), { times: 1 });
  await choose('logo.jpg', 'image/jpeg', large);
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  await failNext(page, { method: 'POST', path: 'document/image/upload', status: 500 });
  await choose('logo.jpg', 'image/jpeg', large);
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  if (previous) await expect(logo).toHaveAttribute('src', previous);
  else await expect(logo).toBeHidden();

  await choose('logo.jpg', 'image/jpeg', large);
  await expect(logo).toHaveAttribute('src', /\/files\/\d+\/[\w-]+\/photo_\d+\.jpeg$/);
  // 4000 x 3000 is reduced to 360 x 270, which keeps the ratio of 4:3. Until the image has loaded,
  // its natural size is 0, hence the polling.
  await expect.poll(() => logo.evaluate((img: HTMLImageElement) => [img.naturalWidth, img.naturalHeight])).toEqual([360, 270]);
});

test('a drawing on a photo is kept when the upload fails', async ({ page }) => {
  await openAs(page);
  const [inspection] = (await send<{ inspection_list: Inspection[] }>(page, 'GET', 'oms/inspection?garage_id=1&statuses=DRAFT'))
    .inspection_list;
  await openWith(page, '/inspection-sheet', { mode: 'EDIT', inspection, screenStatus: 'DRAFT' });
  await press(page, 'Add photo: Wipers');
  await chooseFile(page, 'Use camera', {
    name: 'w.jpg',
    mimeType: 'image/jpeg',
    buffer: Buffer.from(await photo(page, 2000, 1500), 'base64'),
  });

  const canvas = page.getByRole('img', { name: 'Picture' });
  // The photo of 2000 pixels is scaled to a width of 1024. Measuring the canvas before that could
  // give wrong positions for the mouse.
  await expect.poll(() => canvas.evaluate((surface: HTMLCanvasElement) => surface.width)).toBe(1024);
  const { x, y, width, height } = (await canvas.boundingBox())!;
  // Draws a horizontal line at this fraction of the height. It runs from 20% to 80% of the width
  // and so crosses the middle, where isRed looks.
  const drawAt = async (part: number) => {
    await page.mouse.move(x + width * 0.2, y + height * part);
    await page.mouse.down();
    await page.mouse.move(x + width * 0.8, y + height * part, { steps: 5 });
    await page.mouse.up();
  };
  // nothing is drawn before a colour is selected, and "Clear" removes everything
  await drawAt(0.25);
  await page.getByRole('radio', { name: 'Green' }).click();
  await drawAt(0.75);
  await press(page, 'Clear');
  await page.getByRole('radio', { name: 'Red' }).click();
  await drawAt(0.5);
  await failNext(page, { method: 'POST', path: 'document/image/upload', status: 500 });
  await press(page, 'Save');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  // Nothing is drawn again, so the red line in the stored picture must come from before the failed
  // upload.
  await press(page, 'Save');

  const stored = page.locator('app-checkpoint-row', { hasText: 'Wipers' }).locator('img').last();
  await expect(stored).toHaveAttribute('src', /\/files\//);
  // Reads one pixel in the middle of the width. The margin of 50 allows for the colour changes of
  // JPEG compression.
  const isRed = (part: number) =>
    stored.evaluate((img: HTMLImageElement, part) => {
      const surface = Object.assign(document.createElement('canvas'), { width: img.naturalWidth, height: img.naturalHeight });
      const brush = surface.getContext('2d')!;
      brush.drawImage(img, 0, 0);
      const [red = 0, green = 0] = brush.getImageData(surface.width / 2, surface.height * part, 1, 1).data;
      return red > green + 50;
    }, part);
  // Only the line at half the height remains: the one at 0.25 was drawn without a colour and the
  // green one at 0.75 was cleared.
  await expect.poll(() => Promise.all([0.25, 0.5, 0.75].map(isRed))).toEqual([false, true, false]);
});
