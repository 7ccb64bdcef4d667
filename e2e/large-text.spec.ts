import { findChromium } from '../scripts/lib/prepare.mjs';
import { expect, openAs, people, press, seen, test } from './support/test';

test.use({ launchOptions: { executablePath: findChromium(), args: ['--blink-settings=defaultFontSize=32'] } });

test('a user who has chosen text of double size can read all of an order and what he types', async ({ page }) => {
  await openAs(page, people.anita);
  const search = page.getByPlaceholder('Customer name, phone or plate');
  await expect(search).toHaveCSS('font-size', '30px');
  await press(page, 'Payment due');
  const parts = seen(page, 'app-order-card').first().locator('.vm-order > *, .vm-plate');
  await expect(parts).toHaveCount(4);
  const boxes = await parts.evaluateAll((all) =>
    all.map((part) => {
      const range = document.createRange();
      range.selectNodeContents(part);
      const { left, right, top, bottom } = range.getBoundingClientRect();
      return { left, right, top, bottom };
    }),
  );
  for (const [i, a] of boxes.entries()) {
    expect(a.left).toBeGreaterThanOrEqual(0);
    expect(a.right).toBeLessThanOrEqual(390);
    for (const b of boxes.slice(i + 1)) expect(a.right <= b.left || b.right <= a.left || a.bottom <= b.top || b.bottom <= a.top).toBe(true);
  }
});
