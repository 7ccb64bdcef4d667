import type { Page } from '@playwright/test';
import { openWith, storeSession } from '../../e2e/support/session';
import { median, slowDown, type Measure } from './measure';

export const ROWS = 100;
const KEYS = 60;

export const tax_category = { tax_category_id: 1, tax_name: 'GST 18%', total_value: 18, tax_component_list: [] };
/** Half of the rows, as they are stored in an order or a package. */
export const lines = (member: 'service' | 'part') =>
  Array.from({ length: ROWS / 2 }, (_, id) => ({
    [`${member}_id`]: id,
    [`${member}_name`]: `Item ${id}`,
    quantity: 1,
    unit_price: 100 + id,
    price: 100 + id,
    discount: 0,
    tax_category,
    tax_inclusive: false,
  }));

interface Form {
  name: string;
  address: string;
  /** The parameters that the form is opened with. */
  params: object;
  /** The selectors of the form's rows and of its total. */
  row: string;
  total: string;
  /** The label of the price in a row. */
  price?: string;
  /** Opens the rows, if they aren't visible at first. */
  openRows?: (page: Page) => Promise<void>;
}

/** Measures the time from a key press in a price field until the new total is visible. */
export const measureNewTotal =
  ({ name, address, params, row, total, price = 'Rate', openRows }: Form): Measure =>
  async ({ browser, app }) => {
    const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
    await storeSession(context);
    const page = await context.newPage();
    await openWith(page, address, params);
    await openRows?.(page);
    const rates = page.locator(row).getByLabel(price, { exact: true });
    await rates.last().waitFor();
    await slowDown(page);

    const times: number[] = [];
    for (let key = 0; key < KEYS; key++) {
      const field = rates.nth((key * 7) % ROWS);
      await field.focus();
      await page.waitForTimeout(100);
      times.push(
        await field.evaluate(
          async (input: HTMLInputElement, { rate, total }) => {
            const sum = document.querySelector(total)!;
            const previous = sum.textContent;
            const start = performance.now();
            input.value = rate;
            input.dispatchEvent(new InputEvent('input', { bubbles: true }));
            while (sum.textContent === previous) await new Promise(requestAnimationFrame);
            // the browser renders the frame before the next timer
            await new Promise((resolve) => setTimeout(resolve));
            return performance.now() - start;
          },
          { rate: String(1000 + key), total },
        ),
      );
    }
    await context.close();
    return [
      { name: `${name} of ${ROWS} rows, new total`, value: median(times), limit: 50, unit: 'ms' },
      { name: 'The same, 95th percentile', value: times.sort((a, b) => a - b)[Math.floor(KEYS * 0.95)]!, limit: 100, unit: 'ms' },
    ];
  };
